#include "common/localization/ItemNameLocalizer.h"

#include <algorithm>
#include <cstring>
#include <unordered_map>
#include <vector>

#include "base/Text.h"
#include "common/content/Catalogues.h"
#include "common/localization/HudUi.h"
#include "common/localization/LocalizationManager.h"
#include "common/localization/ShipSkinNames.h"
#include "engine/ProgramLocal.h"

namespace {

// Shorter names are too likely to be part of something else.
constexpr size_t kShortestName = 4;

struct Name {
  std::string turkish, local;
};

bool StandsAlone(std::string_view text, size_t start, size_t end) {
  if (start > 0) {
    size_t before = start - 1;
    while (before > 0 && (text[before] & 0xC0) == 0x80) --before;
    if (IsLetterOrDigit(NextCharacter(text, before))) return false;
  }
  return end == text.size() || !IsLetter(NextCharacter(text, end));
}

std::string ReplaceName(std::string_view text, const Name& name) {
  std::string result;
  size_t copied = 0;
  for (size_t start = text.find(name.turkish); start != text.npos; start = text.find(name.turkish, copied)) {
    const size_t end = start + name.turkish.size();
    result += text.substr(copied, start - copied);
    result += StandsAlone(text, start, end) ? name.local : name.turkish;
    copied = end;
  }
  return result += text.substr(copied);
}

// The names of one language, longest Turkish first.
class NameList {
 public:
  // Goods and skins come and go only with new catalogues, so their number tells whether the list still holds.
  void Update(GameLanguage language) {
    const Catalogues& content = Content();
    const size_t size = content.cannons.Size() + content.ammunition.Size() + content.harpoons.Size() +
                        content.sails.Size() + content.items.Size() + content.pirates.Size() +
                        content.market.Size() + content.blackMarket.Size() + content.vipMarket.Size() +
                        content.chests.Size() + content.skins.Size();
    if (language == language_ && size == size_) return;
    language_ = language;
    size_ = size;
    OrderedMap<std::string, std::string> gathered;
    const auto gather = [&](const auto& records) {
      for (const auto& record : records) {
        const std::string local = LocalizationManager::L(record.nameKey, record.displayName);
        if (local != record.nameKey) Add(gathered, record.displayName, local);
      }
    };
    gather(content.cannons);
    gather(content.ammunition);
    gather(content.harpoons);
    gather(content.sails);
    gather(content.items);
    gather(content.pirates);
    gather(content.market);
    gather(content.blackMarket);
    gather(content.vipMarket);
    for (const ChestDefinition& chest : content.chests) {
      Add(gathered, chest.displayName,
          LocalizationManager::L("CHEST_NAME_" + ToUpper(chest.chestId), chest.displayName));
    }
    for (const ShipSkinDefinition& skin : content.skins) {
      Add(gathered, skin.skinName, ShipSkinNames::Localized(skin.skinName, language));
    }
    Sort(gathered);
  }

  // One name after the other, each in the text as the ones before it left it.
  std::string ReplaceIn(std::string text) const {
    for (size_t next = FirstIn(text, 0); next < names_.size(); next = FirstIn(text, next + 1)) {
      text = ReplaceName(text, names_[next]);
    }
    return text;
  }

  const std::string* Find(std::string_view turkish) const {
    for (const Name& name : names_) {
      if (name.turkish == turkish) return &name.local;
    }
    return nullptr;
  }

 private:
  static void Add(OrderedMap<std::string, std::string>& names, std::string_view turkish,
                  std::string_view local) {
    turkish = Trim(turkish);
    local = Trim(local);
    if (Utf16Length(turkish) >= kShortestName && !local.empty() && local != turkish) {
      names.Set(turkish, std::string(local));
    }
  }

  void Sort(const OrderedMap<std::string, std::string>& gathered) {
    names_.clear();
    for (const auto& [turkish, local] : gathered) names_.push_back({turkish, local});
    std::stable_sort(names_.begin(), names_.end(), [](const Name& a, const Name& b) {
      return Utf16Length(a.turkish) > Utf16Length(b.turkish);
    });
    byBeginning_.clear();
    for (size_t i = 0; i < names_.size(); ++i) byBeginning_[Beginning(names_[i].turkish)].push_back(i);
  }

  static uint32_t Beginning(std::string_view text) {
    static_assert(kShortestName >= sizeof(uint32_t));
    uint32_t beginning;
    std::memcpy(&beginning, text.data(), sizeof beginning);
    return beginning;
  }

  // The first name of the list, from `from` on, that the text has anywhere. Hundreds of searches would take
  // longer than one look at each place of the text.
  size_t FirstIn(std::string_view text, size_t from) const {
    size_t first = names_.size();
    for (size_t at = 0; at + sizeof(uint32_t) <= text.size(); ++at) {
      const auto found = byBeginning_.find(Beginning(text.substr(at)));
      if (found == byBeginning_.end()) continue;
      for (const size_t name : found->second) {
        if (name >= from && name < first && text.substr(at).starts_with(names_[name].turkish)) first = name;
      }
    }
    return first;
  }

  GameLanguage language_ = GameLanguage::Turkish;
  size_t size_ = 0;
  std::vector<Name> names_;
  std::unordered_map<uint32_t, std::vector<size_t>> byBeginning_;
};
const ProgramLocal<NameList> nameList;

}  // namespace

std::string ItemNameLocalizer::Localize(std::string_view text) {
  const GameLanguage language = HudUi::Lang();
  if (text.empty() || language == GameLanguage::Turkish) return std::string(text);
  nameList->Update(language);
  return nameList->ReplaceIn(std::string(text));
}

std::string ItemNameLocalizer::LocalizeName(std::string_view turkish) {
  const GameLanguage language = HudUi::Lang();
  if (turkish.empty() || language == GameLanguage::Turkish) return std::string(turkish);
  nameList->Update(language);
  const std::string* local = nameList->Find(turkish);
  return local ? *local : ShipSkinNames::Localized(turkish, language);
}

void ItemNameLocalizer::Prewarm() {
  const GameLanguage language = HudUi::Lang();
  if (language != GameLanguage::Turkish) nameList->Update(language);
}
