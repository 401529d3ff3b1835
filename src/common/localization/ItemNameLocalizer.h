// The server names goods and ship skins in Turkish. This puts the player's names for them into its texts.
#pragma once

#include <string>
#include <string_view>

struct ItemNameLocalizer {
  // Every name that stands in the text as a word of its own; of two that overlap the longer one.
  static std::string Localize(std::string_view text);
  static std::string LocalizeName(std::string_view turkish);
  // Gathers the names now instead of at the first text.
  static void Prewarm();
};
