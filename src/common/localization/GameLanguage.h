// The languages of the interface. The numbers are stored on players' devices.
#pragma once

#include <cstdint>
#include <string_view>

#include "base/EnumNames.h"

enum class GameLanguage : int32_t {
  Turkish,
  English,
  Portuguese,
  German,
  Italian,
  French,
  Spanish,
  Romanian
};
ENUM_NAMES(GameLanguage, Turkish, English, Portuguese, German, Italian, French, Spanish, Romanian)

constexpr int kGameLanguages = EnumEntries(GameLanguage{}).size();
// As the web names them.
constexpr std::string_view kLanguageCodes[kGameLanguages] = {"tr", "en", "pt", "de", "it", "fr", "es", "ro"};

// The value may come from a file or a caller's arithmetic.
constexpr bool IsGameLanguage(GameLanguage language) {
  return static_cast<int32_t>(language) >= 0 && static_cast<int32_t>(language) < kGameLanguages;
}
