// The kinds of maps. Sea maps are counted from 1, and so are their layers; the hunt map is 0/0; a bonus map's
// layer is the slot of one captain's run.
#pragma once

#include <cstdint>
#include <string_view>

struct MapRulesOnline {
  static constexpr int32_t SeaMapLast = 12, SeaMapLayers = 2;
  static constexpr int32_t BonusMapFirst = 21, BonusMapLast = 23, BonusMapMaxSlots = 999;

  static constexpr bool IsSeaMap(int32_t mapNumber, int32_t mapLayer) {
    return mapNumber >= 1 && mapNumber <= SeaMapLast && mapLayer >= 1 && mapLayer <= SeaMapLayers;
  }
  static constexpr bool IsBonusMap(int32_t mapNumber) {
    return mapNumber >= BonusMapFirst && mapNumber <= BonusMapLast;
  }
  static constexpr bool IsHuntMap(int32_t mapNumber, int32_t mapLayer) {
    return mapNumber == 0 && mapLayer == 0;
  }
  // Off the grid of sea maps: entered and left only by the features that place ships there.
  static constexpr bool IsSpecialMap(int32_t mapNumber, int32_t mapLayer) {
    return IsHuntMap(mapNumber, mapLayer) || IsBonusMap(mapNumber);
  }
  static constexpr bool IsPveMap(int32_t mapNumber, int32_t /*mapLayer*/) {
    return IsBonusMap(mapNumber) || mapNumber == 1 || mapNumber == 2;
  }
  static constexpr bool IsPvpMap(int32_t mapNumber, int32_t mapLayer) {
    return !IsPveMap(mapNumber, mapLayer);
  }
  static constexpr std::string_view GetMapTypeText(int32_t mapNumber, int32_t mapLayer) {
    return IsPvpMap(mapNumber, mapLayer) ? "PVP" : "PVE";
  }
};
