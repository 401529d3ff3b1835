#include "game/accounts/FlagDatabase.h"

#include <unicode/uloc.h>
#include <unicode/ustring.h>

#include <array>
#include <unordered_map>

#include "base/Log.h"
#include "base/OrderedMap.h"
#include "base/Text.h"
#include "common/localization/HudUi.h"
#include "engine/Program.h"
#include "engine/ProgramLocal.h"
#include "engine/Resources.h"
#include "game/accounts/FlagSheet.h"

namespace {

constexpr size_t kLongestCode = 8;

struct Flags {
  FlagSheet data;
  std::unordered_map<std::string, size_t, TextHash, std::equal_to<>> places;
  std::unordered_map<size_t, SpritePtr> pictures;

  Flags() {
    const auto text = Program::Current().resources.Read("Flags/flags.json");
    if (!text) return;
    try {
      data = FromJson<FlagSheet>(*text);
      if (data.cols < 1) throw JsonError("cols: at least 1 is needed");
    } catch (const JsonError& error) {
      data = {};
      LogError("[FlagDatabase] Flags/flags.json: {}", error.what());
    }
    for (size_t i = 0; i < data.flags.size(); ++i) places[data.flags[i].code] = i;
  }

  std::optional<size_t> Find(std::string_view code) const {
    const auto found = places.find(code);
    return code.empty() || found == places.end() ? std::nullopt : std::optional(found->second);
  }

  Rect Area(size_t index) const {
    const auto column = static_cast<int32_t>(index) % data.cols,
               row = static_cast<int32_t>(index) / data.cols;
    const int32_t left = data.pad + column * data.cellW;
    const int32_t bottom = data.atlasH - (data.pad + row * data.cellH) - data.flagH;
    return Rect::FromSize({static_cast<float>(left), static_cast<float>(bottom)},
                          {static_cast<float>(data.flagW), static_cast<float>(data.flagH)});
  }
};
const ProgramLocal<Flags> flags;

// Empty for a flag of no country.
std::string CountryIn(const char* language, const std::string& code) {
  constexpr size_t kCountryCode = 2;
  if (code.size() != kCountryCode) return {};
  UErrorCode error = U_ZERO_ERROR;
  std::array<UChar, 100> name{};
  const int32_t length =
      uloc_getDisplayCountry(("und_" + ToUpper(code)).c_str(), language, name.data(), name.size(), &error);
  if (U_FAILURE(error) || error == U_USING_DEFAULT_WARNING) return {};
  std::array<char, 300> text{};
  u_strToUTF8(text.data(), text.size(), nullptr, name.data(), length, &error);
  return U_SUCCESS(error) ? text.data() : std::string();
}

}  // namespace

size_t FlagDatabase::Count() {
  return flags->data.flags.size();
}

const std::string& FlagDatabase::CodeAt(size_t index) {
  return flags->data.flags.at(index).code;
}

bool FlagDatabase::IsValid(std::string_view code) {
  return Utf16Length(code) <= kLongestCode && flags->Find(code).has_value();
}

std::string FlagDatabase::Name(std::string_view code) {
  const auto place = flags->Find(code);
  if (!place) return {};
  const FlagSheet::Flag& flag = flags->data.flags[*place];
  constexpr const char* kLanguages[kGameLanguages] = {"", "", "pt", "de", "it", "fr", "es", "ro"};
  const char* language = kLanguages[static_cast<size_t>(HudUi::Lang())];
  const std::string country = *language ? CountryIn(language, flag.code) : "";
  return country.empty() ? HudUi::L(flag.tr, flag.en) : country;
}

SpritePtr FlagDatabase::Get(std::string_view code) {
  const auto place = flags->Find(code);
  if (!place) return nullptr;
  SpritePtr& picture = flags->pictures[*place];
  if (picture) return picture;
  const SpritePtr atlas = Sprites::Load("Flags/flag_atlas");
  if (!atlas) return nullptr;
  picture = std::make_shared<Sprite>(
      Sprite{.name = "flag_" + std::string(code), .texture = atlas->texture, .area = flags->Area(*place)});
  return picture;
}

std::vector<SpritePtr> FlagDatabase::OfLanguages() {
  return {Get("tr"), Get("gb"), Get("br"), Get("de"), Get("it"), Get("fr"), Get("es"), Get("ro")};
}
