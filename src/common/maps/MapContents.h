// What is on each map, for the server's rules: captains' ships, pirates, monsters, towers, chests.
//
//   for (auto* ship : MapContents::Near<PlayerStatsOnline>(*location, 12)) ship->ServerTakeDamage(…);
//
// Answers are copies in the order of arrival: whoever reads one may sink, destroy and send away what it
// finds.
#pragma once

#include <cstdint>
#include <vector>

#include "engine/Object.h"

class MapLocationOnline;

class MapContents {
 public:
  static std::vector<MapLocationOnline*> GetPlayersOnMap(int32_t mapNumber, int32_t mapLayer);
  // Everything on all maps, one map after the other.
  static std::vector<MapLocationOnline*> MapByMap();
  // Within a distance, as it is at this moment.
  static std::vector<MapLocationOnline*> Near(int32_t mapNumber, int32_t mapLayer, Vec2 place,
                                              float distance);
  // Captains' ships alone, where the frame's first question found them: all loot in a battle asks for them.
  static std::vector<MapLocationOnline*> CaptainsNear(int32_t mapNumber, int32_t mapLayer, Vec2 place,
                                                      float distance);
  // Those that have such a component, around a thing and without it.
  template <class Part>
  static std::vector<Part*> Near(const MapLocationOnline& middle, float distance) {
    std::vector<Part*> parts;
    for (const Object* object : Neighbours(middle, distance)) {
      if (Part* part = object->Get<Part>()) parts.push_back(part);
    }
    return parts;
  }

  // MapLocationOnline keeps the lists.
  static void Add(MapLocationOnline& thing);
  static void Remove(MapLocationOnline& thing, int32_t mapNumber, int32_t mapLayer);

 private:
  static std::vector<const Object*> Neighbours(const MapLocationOnline& middle, float distance);
};
