// Moves a click to the closest place of the sea's lattice on which a ship can lie: for ships that sail along
// its diagonals only.
#pragma once

#include <optional>
#include <vector>

#include "base/Vector.h"
#include "engine/Physics.h"

class ClickSnapSystem : public Component {
 public:
  float maxSnapDistance = 0;  // never less than SeaGridNav::SnapRadius
  int32_t searchRadius = 1;   // in cells around the one that was clicked
  LayerMask obstacleMask = 0;

  // What blocks for a while, whatever its layer.
  void RegisterObstacles(const std::vector<Collider*>& colliders);
  void ClearObstacles() { obstacles_.clear(); }

  // Nothing beyond the map's edge, or where no free place is close enough.
  std::optional<Vec2> GetSnappedPoint(Vec2 clicked) const;

 private:
  static bool IsInsideMapBounds(Vec2 place);
  bool IsValidNavigationPoint(Vec2 place) const;

  std::vector<Ref<Collider>> obstacles_;
};
