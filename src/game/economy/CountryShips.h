// The ships of the countries. Skins 300 to 349 are kept for them.
#pragma once

#include <cstdint>
#include <span>
#include <string_view>

struct CountryShip {
  int32_t skinId;
  std::string_view code;  // of the flag
  std::string_view name;  // Turkish
};

struct CountryShips {
  static constexpr int32_t FirstSkinId = 300;
  static constexpr int32_t LastSkinId = 349;
  static std::span<const CountryShip> All();

  static bool IsCountrySkin(int32_t skinId) { return skinId >= FirstSkinId && skinId <= LastSkinId; }
  // Empty for a skin without a country.
  static std::string_view CodeOf(int32_t skinId);
  static bool IsCountryItem(std::string_view marketItemId);
};
