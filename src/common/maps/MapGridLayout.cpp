/*
 * Translates between map numbers, grid cells and world boxes, and switches the client's view from
 * one sea to another. OnCreate registers the scene's sea maps under number and layer, and GetMap
 * looks them up there. Boxes of sea maps are computed from the grid's settings, whereas hunt and
 * bonus maps take theirs from the registered object. OnLocalPlayerMapChanged builds on both: it
 * activates one sea, places it and hides the others.
 */
#include "common/maps/MapGridLayout.h"

#include <algorithm>

#include "base/Log.h"
#include "base/Random.h"
#include "common/maps/CaptainsShip.h"
#include "common/maps/MapLocationOnline.h"
#include "common/maps/MapRulesOnline.h"
#include "common/maps/OnlineSeaMap.h"
#include "engine/Scene.h"
#include "net/Network.h"

MapGridLayout* MapGridLayout::Instance() {
  return Scene::Current().First<MapGridLayout>();
}

void MapGridLayout::OnCreate() {
  for (OnlineSeaMap* map : scene().All<OnlineSeaMap>(Object::Which::All)) {
    // The first map with a key stays and a later one is only logged. The key is the raw pair, so a
    // bonus map needs layer 1 in the scene for GetMap to find it.
    if (!maps_.emplace(SceneKey(map->mapNumber, map->mapLayer), map).second) {
      LogWarning("[MapGridLayout] Duplicate: {}/{}", map->mapNumber, map->mapLayer);
    }
  }
}

MapGridLayout::GridCell MapGridLayout::MapToGrid(int32_t mapNumber, int32_t mapLayer) {
  // Map 4/2 has place 3, which gives column 2 * 1 + 1 = 3 and row 1. GridToMap turns that back
  // into 2 * 1 + 1 + 1 = 4 and layer 2.
  const int32_t place = std::clamp(mapNumber, 1, MapRulesOnline::SeaMapLast) - 1;
  return {2 * (place % 2) + (mapLayer > 1 ? 1 : 0), place / 2};
}

MapGridLayout::MapId MapGridLayout::GridToMap(int32_t col, int32_t row) const {
  col = std::clamp(col, 0, gridCols - 1);
  row = std::clamp(row, 0, gridRows - 1);
  return {2 * row + col / 2 + 1, col % 2 + 1};
}

Vec2 MapGridLayout::GetMapOrigin(int32_t mapNumber, int32_t mapLayer) const {
  // The corner with the smallest x and y, not the centre. With the default sizes map 4/2 starts at
  // 396, 132.
  const auto [col, row] = MapToGrid(mapNumber, mapLayer);
  return {originX + (mapWorldWidth + gapX) * static_cast<float>(col),
          originY + (mapWorldHeight + gapY) * static_cast<float>(row)};
}

Rect MapGridLayout::GetMapBounds(int32_t mapNumber, int32_t mapLayer) const {
  const Rect fallback = Rect::FromCenter({}, {50, 50});
  // Bonus and hunt maps come first: 0/0 would otherwise end in the empty box below, and a bonus
  // number would be clamped to map 12.
  if (MapRulesOnline::IsBonusMap(mapNumber)) {
    if (const OnlineSeaMap* map = GetMap(mapNumber, 1)) return map->MapBounds();
    LogError("[MapGridLayout] Bonus harita {} sahnede yok — Corvane > Bonus Maps > Setup çalıştır.",
             mapNumber);
    return fallback;
  }
  if (MapRulesOnline::IsHuntMap(mapNumber, mapLayer)) {
    if (const OnlineSeaMap* map = GetMap(0, 0)) return map->MapBounds();
    LogError(
        "[MapGridLayout] Av haritası (0/0) sahnede bulunamadı — bir OnlineSeaMap objesinin "
        "mapNumber/mapLayer alanları 0/0 olarak ayarlanmalı.");
    return fallback;
  }
  // A half-valid pair such as 3/0 gets an empty box. A number past the last sea map, such as 15,
  // gets the box of map 12.
  if (mapNumber < 1 || mapLayer < 1) return {};
  return Rect::FromSize(GetMapOrigin(mapNumber, mapLayer), {mapWorldWidth, mapWorldHeight});
}

Vec2 MapGridLayout::RandomPlace(int32_t mapNumber, int32_t mapLayer) const {
  constexpr float kRim = 5;
  const Rect open = GetMapBounds(mapNumber, mapLayer).Grown(-kRim);
  Random& random = Random::Current();
  const float x = random.Range(open.min.x, open.max.x);
  return {x, random.Range(open.min.y, open.max.y)};
}

Rect MapGridLayout::BoundsAround(const Object* thing) {
  const auto* location = thing ? thing->Get<MapLocationOnline>() : nullptr;
  if (const MapGridLayout* grid = Instance(); location && grid) {
    return grid->GetMapBounds(location->mapNumber, location->mapLayer);
  }
  const OnlineSeaMap* map = OnlineSeaMap::Instance();
  return map ? map->MapBounds() : Rect{};
}

MapGridLayout::SceneKey MapGridLayout::KeyOf(int32_t mapNumber, int32_t mapLayer) {
  // A captain's run 22/57 looks up the sea 22/1.
  return {mapNumber, MapRulesOnline::IsBonusMap(mapNumber) ? 1 : mapLayer};
}

OnlineSeaMap* MapGridLayout::GetMap(int32_t mapNumber, int32_t mapLayer) const {
  const auto found = maps_.find(KeyOf(mapNumber, mapLayer));
  return found == maps_.end() ? nullptr : found->second.Get();
}

std::optional<MapGridLayout::MapId> MapGridLayout::Neighbor(int32_t mapNumber, int32_t mapLayer, int32_t dCol,
                                                            int32_t dRow) const {
  if (!MapRulesOnline::IsSeaMap(mapNumber, mapLayer)) return std::nullopt;
  auto [col, row] = MapToGrid(mapNumber, mapLayer);
  col += dCol;
  row += dRow;
  // Has to be tested before GridToMap, which clamps and would answer a step over the rim with a
  // map inside the grid. One column right of 1/2 is 2/1; one row up adds two to the number.
  if (col < 0 || col >= gridCols || row < 0 || row >= gridRows) return std::nullopt;
  return GridToMap(col, row);
}

void MapGridLayout::OnLocalPlayerMapChanged(int32_t mapNumber, int32_t mapLayer) {
  // Number and layer arrive one after the other: a move from 0/0 to 3/1 shows up as 3/0 first, and
  // that half step is dropped here. A map that is not found leaves the old sea showing.
  if (!MapRulesOnline::IsSpecialMap(mapNumber, mapLayer) && (mapNumber < 1 || mapLayer < 1)) return;
  OnlineSeaMap* current = GetMap(mapNumber, mapLayer);
  if (!current) {
    LogError("[MapGridLayout] Harita bulunamadı: {}/{}", mapNumber, mapLayer);
    return;
  }
  OnlineSeaMap::SetActiveInstance(*current);
  current->PositionSelf();
  for (const auto& [key, map] : maps_) {
    if (map) map->object().SetActive(map.Get() == current);
  }
  ShowThingsOf(mapNumber, mapLayer);
}

// The server takes a while to call back what the player no longer sees, and some of it lies just across the
// edge. On a host the same things live for others; there MapLocationOnline hides only their pictures.
void MapGridLayout::ShowThingsOf(int32_t mapNumber, int32_t mapLayer) {
  if (Network::Current().IsServer()) return;
  for (const MapLocationOnline* location : scene().All<MapLocationOnline>(Object::Which::All)) {
    Object& thing = location->object();
    // Left as they are: things whose number is 0, which includes those not placed yet, the
    // player's own things and captains' ships.
    if (location->mapNumber <= 0 || location->IsOwner() || thing.Get<CaptainsShip>()) continue;
    thing.SetActive(location->IsOn(mapNumber, mapLayer));
  }
}
