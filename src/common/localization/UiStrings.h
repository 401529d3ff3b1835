// The phrase table: interface texts that stand in the code as a Turkish and an English text have their other
// six languages here, found by the exact Turkish. Most code asks HudUi::L instead.
#pragma once

#include <string>
#include <string_view>

#include "common/localization/GameLanguage.h"

struct UiStrings {
  // Null for Turkish and English, which the caller has itself, and for a phrase that has no row.
  static const std::string* Get(std::string_view turkish, GameLanguage language);
  // Whether that place of the phrase holds a name, which stays as it is.
  static bool HoldsName(std::string_view turkish, size_t place);
};
