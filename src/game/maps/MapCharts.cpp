/*
 * Scales a shape's points by the radius, then turns them.
 */
#include "game/maps/MapCharts.h"

std::vector<Vec2> IslandPlacement::Placed(std::vector<Vec2> ofShape) const {
  for (Vec2& point : ofShape) point = Rotate(point * radius, turn);
  return ofShape;
}
