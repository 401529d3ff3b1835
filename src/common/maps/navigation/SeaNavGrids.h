// The navigation grids of a program, by map and hull. A grid is built when it is first asked for, which costs
// a few frames, or ahead of time by a worker. Game thread only.
#pragma once

#include <compare>
#include <functional>
#include <map>
#include <memory>
#include <optional>

#include "common/maps/navigation/SeaNavGrid.h"
#include "engine/Physics.h"
#include "engine/Workers.h"

class SeaNavGrids {
 public:
  static constexpr int MaxCachedGrids = 28;  // besides those built ahead, which stay

  static SeaNavGrids& Current();
  SeaNavGrids();

  // Null for a map without an extent and one too large. Good until the next call. Obstacles that appear after
  // the grid was built are not in it.
  const SeaNavGrid* Get(const Rect& mapBounds, float radius, LayerMask obstacles);
  // Whether Get answers at once. Where it does not, a worker builds the grid: ask again in a later frame.
  bool IsReady(const Rect& mapBounds, float radius, LayerMask obstacles);

  // Has a worker build the grid. False when there is nothing to build.
  bool PrewarmAsync(const Rect& mapBounds, float radius, LayerMask obstacles);
  // For a client, which sails on one map at a time.
  void DropAllBut(const Rect& mapBounds);
  // Grids that workers are still building.
  int PendingCount() const;

 private:
  using Grid = std::shared_ptr<SeaNavGrid>;
  // Bounds in hundredths of a unit, the radius in thousandths.
  struct GridKey {
    int32_t x0, y0, x1, y1, radius;
    LayerMask obstacles;
    auto operator<=>(const GridKey&) const = default;
  };
  struct Entry {
    Grid grid;
    std::optional<Later<Grid>> build;  // until someone has taken its result
    bool pinned = false;
    uint64_t lastUse = 0;
  };

  static GridKey MakeKey(const Rect& mapBounds, float radius, LayerMask obstacles);
  // What builds a grid, for any thread.
  std::function<Grid()> Builder(const Rect& mapBounds, float radius, LayerMask obstacles);
  void DropLeastRecentlyUsed();

  Physics& physics_;
  Workers& workers_;
  SeaSearchMemory memory_;
  std::map<GridKey, Entry> cache_;
  uint64_t uses_ = 0;
};
