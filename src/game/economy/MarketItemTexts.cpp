#include "game/economy/MarketItemTexts.h"

#include <algorithm>
#include <vector>

#include "base/Format.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "common/content/Catalogue.h"
#include "common/content/Databases.h"
#include "common/content/MarketItemDefinition.h"
#include "common/content/ShipSkinDefinition.h"
#include "common/content/StarterPackDefinition.h"
#include "common/localization/HudUi.h"
#include "common/localization/LocalizationManager.h"
#include "common/localization/ShipSkinNames.h"
#include "game/combat/PlayerShipSkinOnline.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/combat/PlayerTimedBuffOnline.h"
#include "game/economy/PlayerStarterPackOnline.h"
#include "game/hud/OwnShip.h"
#include "game/hud/SlotIcon.h"

namespace {

constexpr std::string_view kSkin = "ship_skin_", kPale = "<color=#9FB4D6>", kGold = "<color=#FFD27A>";

std::string LiveDescription(const MarketItemDefinition& offer) {
  constexpr std::string_view kCodes[kGameLanguages] = {"tr", "en", "pt", "de", "it", "fr", "es", "ro"};
  const auto in = [&offer](std::string_view language) {
    const auto text = std::ranges::find_if(offer.liveDescriptions, [language](const MarketItemText& each) {
      return each.lang == language && !IsBlank(each.text);
    });
    return text == offer.liveDescriptions.end() ? std::string() : text->text;
  };
  const std::string own = in(kCodes[static_cast<size_t>(HudUi::Lang())]), others = in("");
  return !own.empty() ? own : !others.empty() ? others : in("en");
}

std::string Hp(int32_t hp) {
  return "+" + SlotIcon::Grouped(hp);
}

}  // namespace

std::string MarketItemTexts::Name(const MarketItemDefinition& offer) {
  if (!offer.nameKey.empty()) return LocalizationManager::L(offer.nameKey, offer.displayName);
  return offer.itemId.starts_with(kSkin) ? ShipSkinNames::Localized(offer.displayName) : offer.displayName;
}

std::string MarketItemTexts::NameWithAmount(const MarketItemDefinition& offer) {
  if (offer.amountPerPurchase < 2 || offer.itemId.starts_with("premium_")) return Name(offer);
  return Name(offer) + Format(" <color=#FFD27A>×{0}</color>", SlotIcon::Grouped(offer.amountPerPurchase));
}

std::string MarketItemTexts::Description(const MarketItemDefinition& offer) {
  if (std::string live = LiveDescription(offer); !live.empty()) return live;
  const ShipSkinDefinition* skin = SkinOf(offer);
  if (skin && skin->skinCategory == ShipSkinCategory::Special)
    return SkinHp(skin->bonusHp, HpOfEliteDesigns(), EliteLevel());
  std::string own = HudUi::L(offer.description, offer.descriptionEnglish);
  return offer.descriptionKey.empty() ? own : LocalizationManager::L(offer.descriptionKey, own);
}

int32_t MarketItemTexts::EliteLevel() {
  const auto* stats = OfOwnShip<PlayerStatsOnline>();
  return stats ? stats->eliteLevel.Get() : 0;
}

MarketItemTexts::EliteHp MarketItemTexts::HpOfEliteDesigns() {
  EliteHp eliteHp;
  for (const ShipSkinDefinition& skin : ContentOf<Catalogue<ShipSkinDefinition>>()) {
    if (skin.skinCategory == ShipSkinCategory::Elite && skin.requiredEliteLevel > 0)
      eliteHp[skin.requiredEliteLevel] = skin.bonusHp;
  }
  return eliteHp;
}

std::string MarketItemTexts::SkinHp(int32_t bonusHp, const EliteHp& eliteHp, int32_t eliteLevel) {
  if (bonusHp < 1)
    return std::string(kPale) +
           HudUi::L("Sadece görünüm: elit canın aynen korunur", "Cosmetic only: your Elite HP is kept") +
           "</color>";
  const std::string hp = " " + HudUi::L("Can", "HP");
  const std::string text = std::string(kGold) + Hp(bonusHp) + hp + "</color> " + std::string(kPale) +
                           HudUi::L("(elit canının üstüne)", "(on top of Elite HP)") + "</color>";
  if (eliteHp.empty() || eliteLevel < 1) return text;
  const auto above = eliteHp.upper_bound(eliteLevel);
  const int32_t own = above == eliteHp.begin() ? 0 : std::prev(above)->second;
  return text + "\n" +
         Format(HudUi::L("Senin gemin (Elit {0}): {1}", "Your ship (Elite {0}): {1}"), eliteLevel,
                Format("{0}<b>{1}{2}</b></color>", kGold, Hp(own + bonusHp), hp));
}

std::string MarketItemTexts::SkinHpTable(int32_t bonusHp, const EliteHp& eliteHp, int32_t eliteLevel) {
  std::string text = std::string(kPale) +
                     HudUi::L("Elit seviyesine göre toplam ek can", "Total bonus HP by Elite level") +
                     "</color>";
  for (const auto& [level, bonus] : eliteHp) {
    const std::string row = HudUi::L("Elit", "Elite") + Format(" {0}<pos=50%>", level) + Hp(bonus + bonusHp);
    text += "\n" + (level == eliteLevel ? Format("{0}<b>{1}</b></color>", kGold, row) : row);
  }
  return text;
}

const ShipSkinDefinition* MarketItemTexts::SkinOf(const MarketItemDefinition& offer) {
  if (!offer.itemId.starts_with(kSkin)) return nullptr;
  const auto skinId = ParseInt(std::string_view(offer.itemId).substr(kSkin.size()));
  return skinId ? PlayerShipSkinOnline::GetSkin(*skinId) : nullptr;
}

bool MarketItemTexts::IsOwnedOneTimeItem(const MarketItemDefinition& offer) {
  const auto* skins = OfOwnShip<PlayerShipSkinOnline>();
  const auto* packs = OfOwnShip<PlayerStarterPackOnline>();
  const auto* buffs = OfOwnShip<PlayerTimedBuffOnline>();
  const auto hasSkin = [skins](int32_t skinId) {
    return skinId > 0 && skins && skins->HasSpecialSkin(skinId);
  };
  if (packs && std::ranges::find(packs->redeemedPackIds, offer.itemId) != packs->redeemedPackIds.end())
    return true;
  if (offer.itemId == "gunner_support") return buffs && buffs->hasGunnerSupport;
  if (const ShipSkinDefinition* skin = SkinOf(offer)) return hasSkin(skin->skinId);
  const StarterPackDefinition* pack = StarterPackDatabase::GetPack(offer.itemId);
  return pack && pack->oneTimeOnly && hasSkin(pack->specialSkinId);
}
