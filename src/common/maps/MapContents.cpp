#include "common/maps/MapContents.h"

#include <algorithm>
#include <map>

#include "common/maps/CaptainsShip.h"
#include "common/maps/MapLocationOnline.h"
#include "engine/ProgramLocal.h"

namespace {

struct Things {
  std::vector<MapLocationOnline*> captains, others;
};
const ProgramLocal<std::map<std::pair<int32_t, int32_t>, Things>> byMap;

}  // namespace

std::vector<MapLocationOnline*> MapContents::GetPlayersOnMap(int32_t mapNumber, int32_t mapLayer) {
  const auto found = byMap->find({mapNumber, mapLayer});
  return found == byMap->end() ? std::vector<MapLocationOnline*>() : found->second.captains;
}

std::vector<MapLocationOnline*> MapContents::MapByMap() {
  std::vector<MapLocationOnline*> all;
  for (const auto& [map, things] : *byMap) {
    all.insert(all.end(), things.captains.begin(), things.captains.end());
    all.insert(all.end(), things.others.begin(), things.others.end());
  }
  return all;
}

std::vector<MapLocationOnline*> MapContents::Near(int32_t mapNumber, int32_t mapLayer, Vec2 place,
                                                  float distance) {
  std::vector<MapLocationOnline*> near;
  const auto found = byMap->find({mapNumber, mapLayer});
  if (found == byMap->end()) return near;
  for (const auto* things : {&found->second.captains, &found->second.others}) {
    for (MapLocationOnline* thing : *things) {
      if ((thing->object().position().Flat() - place).SquaredLength() <= distance * distance)
        near.push_back(thing);
    }
  }
  return near;
}

std::vector<const Object*> MapContents::Neighbours(const MapLocationOnline& middle, float distance) {
  std::vector<const Object*> objects;
  for (const MapLocationOnline* thing :
       Near(middle.mapNumber, middle.mapLayer, middle.object().position().Flat(), distance)) {
    if (thing != &middle) objects.push_back(&thing->object());
  }
  return objects;
}

void MapContents::Add(MapLocationOnline& thing) {
  Things& things = (*byMap)[{thing.mapNumber, thing.mapLayer}];
  auto& list = thing.object().Get<CaptainsShip>() ? things.captains : things.others;
  if (std::ranges::find(list, &thing) == list.end()) list.push_back(&thing);
}

void MapContents::Remove(MapLocationOnline& thing, int32_t mapNumber, int32_t mapLayer) {
  Things& things = (*byMap)[{mapNumber, mapLayer}];
  std::erase(things.captains, &thing);
  std::erase(things.others, &thing);
}
