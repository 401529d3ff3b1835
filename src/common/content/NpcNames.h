// NPC ships have a name that the data uses and one that players see. Works on client and server.
#pragma once

#include <string>
#include <string_view>

struct NpcNames {
  // The display name of a ship, whatever the case of letters; any other text as it is.
  static std::string Display(std::string_view internalName);
  // Puts display names for the internal names that stand in a text as whole words.
  static std::string DisplayInText(std::string_view text);
};
