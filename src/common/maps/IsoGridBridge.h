// The tiles of the sea: rhombi that stand on a corner, for what snaps to them, and a remembered answer for
// each whether something solid lies on it.
#pragma once

#include <unordered_map>

#include "base/Vector.h"
#include "common/maps/navigation/Lattice.h"
#include "engine/Physics.h"

// How the tiles lie: tile (0, 0) stands with its lowest corner on the world's origin, x goes up to the right
// and y up to the left.
class IsoTileGrid : public Component {
 public:
  Vec2 cellSize = {1, 1};  // from corner to corner

  Vec2i WorldToCell(Vec2 world) const;
  Vec2 GetCellCenterWorld(Vec2i cell) const;
};

class IsoGridBridge : public Component {
 public:
  LayerMask obstacleMask = 0;
  float checkRadius = 0.5f;

  // Null in a scene without tiles.
  static IsoGridBridge* Instance();

  Vec2i WorldToCell(Vec2 world) const { return grid_ ? grid_->WorldToCell(world) : Vec2i{}; }
  Vec2 CellToWorldCenter(Vec2i cell) const { return grid_ ? grid_->GetCellCenterWorld(cell) : Vec2{}; }
  Vec2 SnapWorldToTileCenter(Vec2 world) const { return CellToWorldCenter(WorldToCell(world)); }

  // The first answer for a cell stays until the cache is emptied, also when obstacles move.
  bool IsBlocked(Vec2i cell);
  void InvalidateCache() { blocked_.clear(); }

  void OnCreate() override;

 private:
  const IsoTileGrid* grid_ = nullptr;  // of the same object
  std::unordered_map<Vec2i, bool, CellHash> blocked_;
};
