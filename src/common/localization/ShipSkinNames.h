// Ship skins have Turkish names. Other languages know some of them whole ("Kara Kraken") and put the rest
// together from words: a title and a ship class, or a colour and a noun.
#pragma once

#include <string>
#include <string_view>

#include "common/localization/GameLanguage.h"

struct ShipSkinNames {
  // The name as it is when no rule covers it. Without a language: in the player's.
  static std::string Localized(std::string_view turkish);
  static std::string Localized(std::string_view turkish, GameLanguage language);
};
