// The players' ships of each map, for the server's features that must not look through every object.
#pragma once

#include <cstdint>
#include <vector>

class MapLocationOnline;

class PlayerMapRegistry {
 public:
  // The live list, in the order of arrival: read it at once, and move no ship to another map meanwhile.
  static const std::vector<MapLocationOnline*>& GetPlayersOnMap(int32_t mapNumber, int32_t mapLayer);

  static void Register(MapLocationOnline& player, int32_t mapNumber, int32_t mapLayer);
  static void Unregister(MapLocationOnline& player, int32_t mapNumber, int32_t mapLayer);
};
