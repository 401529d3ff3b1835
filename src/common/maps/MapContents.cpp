/*
 * Keeps two lists of plain pointers for each pair of map number and layer: things with a
 * CaptainsShip, and the rest. Add and Remove change the lists, and the queries copy out of them by
 * map, by distance or in full. Near measures from live positions, while CaptainsNear uses
 * positions gathered once in a frame. The lists own nothing, so a thing has to be taken out before
 * it is destroyed.
 */
#include "common/maps/MapContents.h"

#include <algorithm>
#include <map>

#include "common/maps/CaptainsShip.h"
#include "common/maps/MapLocationOnline.h"
#include "engine/Clock.h"
#include "engine/ProgramLocal.h"

namespace {

struct Things {
  std::vector<MapLocationOnline*> captains, others;

  // Side by side in memory, because to look at each of five thousand ships takes long.
  const std::vector<Vec2>& PlacesOfCaptains() {
    const int64_t frame = Clock::Current().FrameNumber();
    // The exchange notes this frame and hands back the one noted before; if they are equal, the
    // places are already gathered. Entry i belongs to captains[i].
    if (std::exchange(gatheredIn_, frame) == frame) return places_;
    places_.clear();
    for (const MapLocationOnline* captain : captains) places_.push_back(captain->object().position().Flat());
    return places_;
  }
  // After a change to the lists.
  void ForgetPlaces() { gatheredIn_ = kNever; }

 private:
  static constexpr int64_t kNever = -1;
  int64_t gatheredIn_ = kNever;
  std::vector<Vec2> places_;
};
// Ordered by number, then layer, so MapByMap yields 1/1, 1/2, 2/1.
const ProgramLocal<std::map<std::pair<int32_t, int32_t>, Things>> byMap;

}  // namespace

std::vector<MapLocationOnline*> MapContents::GetPlayersOnMap(int32_t mapNumber, int32_t mapLayer) {
  // With find, a question about an unknown map leaves no empty entry behind.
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
      // Squares spare the root: a distance of 12 is compared as 144, and a thing exactly at the
      // limit counts.
      if ((thing->object().position().Flat() - place).SquaredLength() <= distance * distance)
        near.push_back(thing);
    }
  }
  return near;
}

std::vector<MapLocationOnline*> MapContents::CaptainsNear(int32_t mapNumber, int32_t mapLayer, Vec2 place,
                                                          float distance) {
  std::vector<MapLocationOnline*> near;
  const auto found = byMap->find({mapNumber, mapLayer});
  if (found == byMap->end()) return near;
  const std::vector<Vec2>& places = found->second.PlacesOfCaptains();
  for (size_t i = 0; i < places.size(); ++i) {
    // The index fits both lists only because Add and Remove call ForgetPlaces. A captain who has
    // moved since the gathering is still measured from the earlier place.
    if ((places[i] - place).SquaredLength() <= distance * distance) near.push_back(found->second.captains[i]);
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
  // The list is chosen once, on arrival, by whether the thing has a CaptainsShip at that moment.
  // Adding it twice to one map changes nothing.
  auto& list = thing.object().Get<CaptainsShip>() ? things.captains : things.others;
  if (std::ranges::find(list, &thing) == list.end()) list.push_back(&thing);
  things.ForgetPlaces();
}

// Takes the map as arguments because ServerSetMap has already given the thing its new numbers.
// Both lists are searched, so the caller need not know which one holds it.
void MapContents::Remove(MapLocationOnline& thing, int32_t mapNumber, int32_t mapLayer) {
  Things& things = (*byMap)[{mapNumber, mapLayer}];
  std::erase(things.captains, &thing);
  std::erase(things.others, &thing);
  things.ForgetPlaces();
}
