// What a captain gets when the hunt for the Kraken is over, by his place among all.
#pragma once

#include <cstdint>
#include <string_view>

struct KrakenReward {
  static constexpr int32_t ShipSkinId = 277;
  static constexpr std::string_view AmmoId = "bloodyammo";
  static constexpr int64_t LeastDamage = 50'000;
  static constexpr int64_t PearlsInsteadOfShip = 150'000;  // for who has it already, and nothing else

  int32_t ranksUntil;
  int64_t pearls;
  bool hasShip = false;
  int32_t ammo = 0;
};
inline constexpr KrakenReward kKrakenRewards[] = {
    {5, 50'000, true}, {10, 50'000, false, 1000}, {20, 25'000}, {INT32_MAX, 10'000}};
