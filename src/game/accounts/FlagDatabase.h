// The flags a captain may fly, by their code: "tr". The list and its pictures come from tools/art.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "render/Sprite.h"

struct FlagDatabase {
  static size_t Count();
  static const std::string& CodeAt(size_t index);
  static bool IsValid(std::string_view code);
  // In the player's language; empty for an unknown code.
  static std::string Name(std::string_view code);
  // Null for an unknown code and while there is no picture.
  static SpritePtr Get(std::string_view code);
  // In the order of GameLanguage.
  static std::vector<SpritePtr> OfLanguages();
};
