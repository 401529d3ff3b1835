// A lattice of points half a unit apart, from the world's origin. Ships whose template does without the sea
// grid find their ways on it.
#pragma once

#include <optional>

#include "common/maps/navigation/SeaGridNav.h"

class MicroGrid {
 public:
  MicroGrid(float cell, SeaTest isBlocked) : cell_(cell), isBlocked_(std::move(isBlocked)) {}

  // To the middle of the tile where the scene has tiles, else to the nearest point.
  static Vec2 SnapToMicro(Vec2 place, float cell);

  // Round all obstacles. Nothing when there is no way; no legs when the ship is there already. On land the
  // way begins and ends at the nearest free point, the end only when `mayMoveGoal`.
  std::optional<Legs> FindPath(Vec2 from, Vec2 to, const Rect& map, int32_t maxNodes, bool mayMoveGoal) const;
  // Diagonally and then straight, whatever lies between.
  Legs BuildStaircase(Vec2 from, Vec2 to) const;

 private:
  Vec2i WorldToMicroCell(Vec2 world) const;
  Vec2 MicroCellToWorld(Vec2i point) const { return Vec2(point) * cell_; }
  bool IsBlocked(Vec2i point) const { return isBlocked_(MicroCellToWorld(point)); }

  float cell_;
  SeaTest isBlocked_;
};
