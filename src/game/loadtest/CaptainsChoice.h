// What captains choose on their way to the last level, whatever it costs then. Bots do so, and the designers'
// tables are measured with it (tools/balance).
#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <string_view>

struct CaptainsChoice {
  static constexpr int32_t kFirstDeckLevel =
      4;  // one gold deck in each level from here on; cannons come first
  // For pearls: a skill in each castle, then another.
  static constexpr std::array<std::string_view, 4> kCastleSkills = {"cannon_loader", "gunpowder_flask",
                                                                    "cannon_storage", "reinforced_hull"};

  // For gold, from such a level on; 0 for none.
  static int32_t ShipSkin(int32_t level) {
    return level < 5 ? 0 : level < 7 ? 101 : level < 9 ? 102 : level < 11 ? 106 : 107;
  }

  // Hollow shot earns beginners the most; later iron shot earns as much, and a fifth more experience.
  static std::string_view Shot(int32_t level) { return level < 5 ? "hollow_shot" : "iron_shot"; }
  static std::string_view Harpoon(int32_t level) {
    constexpr std::array<std::string_view, 4> kByLevel = {"hunting_harpoon", "corsairharpoon",
                                                          "barbed_harpoon", "leviathan_harpoon"};
    return kByLevel[static_cast<size_t>(std::min(level / 3, 3))];
  }
};
