// Where each map lies in the one world that they share. Sea maps fill a grid: two map numbers to a row, two
// layers to a number, map 1 at the bottom. The hunt map and the bonus maps lie beside it.
#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <utility>

#include "base/Vector.h"
#include "engine/Component.h"

class Object;
class OnlineSeaMap;

class MapGridLayout : public Component {
 public:
  int32_t gridCols = 4, gridRows = 6;
  float mapWorldWidth = 132, mapWorldHeight = 132;
  float gapX = 0, gapY = 0;
  float originX = 0, originY = 0;

  static MapGridLayout* Instance();

  struct GridCell {
    int32_t col, row;
  };
  struct MapId {
    int32_t mapNumber, mapLayer;
    bool operator==(const MapId&) const = default;
  };
  // Out of range, both take the nearest that there is.
  static GridCell MapToGrid(int32_t mapNumber, int32_t mapLayer);
  MapId GridToMap(int32_t col, int32_t row) const;

  Vec2 GetMapOrigin(int32_t mapNumber, int32_t mapLayer) const;
  // The world box of a map, the one source of it on server and client.
  Rect GetMapBounds(int32_t mapNumber, int32_t mapLayer) const;
  // Anywhere on the map but for its rim; there may be land.
  Vec2 RandomPlace(int32_t mapNumber, int32_t mapLayer) const;
  // The box of the map that a thing is on, else of the map that is shown; empty without either.
  static Rect BoundsAround(const Object* thing);
  // Null for a map that the scene does not have. All runs of a bonus map share its sea.
  OnlineSeaMap* GetMap(int32_t mapNumber, int32_t mapLayer) const;

  // The map on that side; nothing at the rim of the grid and for maps off it.
  std::optional<MapId> Neighbor(int32_t mapNumber, int32_t mapLayer, int32_t dCol, int32_t dRow) const;

  // Client: shows the sea of the local player's map and what is on it, and hides the others.
  void OnLocalPlayerMapChanged(int32_t mapNumber, int32_t mapLayer);

  void OnCreate() override;

 private:
  using SceneKey = std::pair<int32_t, int32_t>;
  static SceneKey KeyOf(int32_t mapNumber, int32_t mapLayer);
  void ShowThingsOf(int32_t mapNumber, int32_t mapLayer);

  std::map<SceneKey, Ref<OnlineSeaMap>> maps_;
};
