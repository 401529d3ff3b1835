// What staff type for goods, as one entry of the game's catalogues: "GULLE2" and "Gülle 2" are both found,
// and a slip of the finger too while only one entry is near. Nothing is guessed between two.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/EnumNames.h"

enum class InventoryKind : int32_t { None, Cannon, Ammo, Sail, Harpoon, Item };
ENUM_NAMES(InventoryKind, None, Cannon, Ammo, Sail, Harpoon, Item)

class InventoryIdResolver {
 public:
  struct Entry {
    InventoryKind kind = InventoryKind::None;
    std::string_view id, displayName;  // of the catalogue
  };

  static std::optional<Entry> Resolve(std::string_view typed);
  // Cannons first, then ammunition, sails, harpoons and items, each in the designers' order.
  static std::vector<Entry> All();
  // Turkish, as players know it; empty for none.
  static std::string_view KindName(InventoryKind kind);

  // Plain letters a to z and digits; all else goes.
  static std::string Norm(std::string_view text);
  // How many letters to insert, drop or replace. 99 for texts of quite different length.
  static int32_t Distance(std::string_view a, std::string_view b);
};
