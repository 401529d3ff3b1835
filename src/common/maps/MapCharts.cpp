#include "common/maps/MapCharts.h"

#include "base/Format.h"
#include "base/Numbers.h"

std::vector<Vec2> Pier::Outline() const {
  const Vec2 along = (to - from).Normalized(), aside = Vec2{-along.y, along.x} * (Width / 2);
  return {from - aside, to - aside, to + aside, from + aside};
}

std::vector<Vec2> IslandPlacement::Placed(std::vector<Vec2> ofShape) const {
  for (Vec2& point : ofShape) point = Rotate(point * radius, turn);
  return ofShape;
}

std::string IslandPlacement::PicturePath() const {
  return Format("Islands/{0}_{1}_{2}_{3}", mapNumber, mapLayer, RoundHalfEven(at.x), RoundHalfEven(at.y));
}
