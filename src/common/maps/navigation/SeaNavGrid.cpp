#include "common/maps/navigation/SeaNavGrid.h"

#include <array>
#include <cmath>
#include <limits>

#include "base/Numbers.h"
#include "common/maps/navigation/Lattice.h"

namespace {

// The order of steps decides between equally good ways.
constexpr std::array<Vec2i, 8> kNeighbours = {Vec2i{1, 0}, {-1, 0}, {0, 1},  {0, -1},
                                              {1, 1},      {1, -1}, {-1, 1}, {-1, -1}};

int PointsAlong(float length) {
  return ToWhole(std::ceil(length / SeaNavGrid::Spacing)) + 1;
}

// Gives each region of usable points its own label from 1 on. Regions beyond the last label stay without.
// `reach(point, visit)` calls `visit` for every usable neighbour that a ship can step to.
template <class Usable, class Reach>
void LabelRegions(std::vector<uint16_t>& labels, size_t count, Usable usable, Reach reach) {
  labels.assign(count, 0);
  std::vector<int32_t> open;
  uint16_t label = 0;
  for (int32_t first = 0; first < static_cast<int32_t>(count); ++first) {
    if (labels[static_cast<size_t>(first)] != 0 || !usable(first)) continue;
    if (label == std::numeric_limits<uint16_t>::max()) return;
    ++label;
    const auto visit = [&](int32_t point) {
      if (labels[static_cast<size_t>(point)] != 0) return;
      labels[static_cast<size_t>(point)] = label;
      open.push_back(point);
    };
    visit(first);
    while (!open.empty()) {
      const int32_t point = open.back();
      open.pop_back();
      reach(point, visit);
    }
  }
}

}  // namespace

bool SeaNavGrid::Fits(const Rect& mapBounds) {
  const int width = PointsAlong(mapBounds.Width()), height = PointsAlong(mapBounds.Height());
  return width > 1 && height > 1 && static_cast<int64_t>(width) * height <= MaxNodes;
}

SeaNavGrid::SeaNavGrid(const Rect& mapBounds, float radius, SeaSearchMemory& memory)
    : origin_(mapBounds.min),
      width_(PointsAlong(mapBounds.Width())),
      height_(PointsAlong(mapBounds.Height())),
      radius_(radius),
      memory_(memory),
      clearance_(static_cast<size_t>(width_) * static_cast<size_t>(height_), 1) {}

void SeaNavGrid::Build(const std::vector<SolidPiece>& land) {
  for (const SolidPiece& piece : land) Block(piece);
  MeasureClearance();
  LabelDiagonal();
  LabelAtLevel(ClearanceSafe, componentSafe8_);
  LabelAtLevel(ClearanceRoomy, componentRoomy8_);
  safeCorners_.Build(clearance_, width_, ClearanceSafe);
  roomyCorners_.Build(clearance_, width_, ClearanceRoomy);
}

// Of each row the points between the first and the last that touch: pieces are convex.
void SeaNavGrid::Block(const SolidPiece& land) {
  const Rect box = land.Bounds().Grown(radius_);
  const auto column = [this](float x) {
    return std::clamp(ToWhole((x - origin_.x) / Spacing), 0, width_ - 1);
  };
  const auto row = [this](float y) { return std::clamp(ToWhole((y - origin_.y) / Spacing), 0, height_ - 1); };
  for (int y = row(box.min.y); y <= std::min(row(box.max.y) + 1, height_ - 1); ++y) {
    int32_t first = Index(column(box.min.x), y), last = Index(std::min(column(box.max.x) + 1, width_ - 1), y);
    const auto touches = [&](int32_t point) { return land.TouchesCircle(NodeToWorld(point), radius_); };
    while (first <= last && !touches(first)) ++first;
    while (last > first && !touches(last)) --last;
    for (; first <= last; ++first) clearance_[static_cast<size_t>(first)] = 0;
  }
}

void SeaNavGrid::MeasureClearance() {
  const auto at = [this](int x, int y) -> uint8_t& { return clearance_[static_cast<size_t>(Index(x, y))]; };
  const auto spread = [&](int x, int y, int side, int most) {
    int least = most;
    const int before = x - side, row = y - side;
    if (before >= 0 && before < width_) least = std::min(least, at(before, y) + 1);
    if (row >= 0 && row < height_) {
      for (int i = std::max(0, x - 1); i <= std::min(width_ - 1, x + 1); ++i)
        least = std::min(least, at(i, row) + 1);
    }
    at(x, y) = static_cast<uint8_t>(least);
  };
  for (int y = 0; y < height_; ++y) {
    for (int x = 0; x < width_; ++x) {
      if (at(x, y) == 0) continue;
      const int edge = std::min(std::min(x, width_ - 1 - x), std::min(y, height_ - 1 - y));
      spread(x, y, 1, std::min(255, edge + 1));
    }
  }
  for (int y = height_ - 1; y >= 0; --y) {
    for (int x = width_ - 1; x >= 0; --x) {
      if (at(x, y) != 0) spread(x, y, -1, at(x, y));
    }
  }
}

// Two blocked points side by side stop a diagonal step between them, one does not.
void SeaNavGrid::LabelDiagonal() {
  LabelRegions(
      component_, clearance_.size(), [this](int32_t point) { return IsFree(point); },
      [this](int32_t point, auto visit) {
        const Vec2i from = PointOf(point);
        for (const Vec2i step : kDiagonals) {
          const Vec2i to = from + step;
          if (!Inside(to.x, to.y) || !IsFree(Index(to.x, to.y))) continue;
          if (IsFree(Index(to.x, from.y)) || IsFree(Index(from.x, to.y))) visit(Index(to.x, to.y));
        }
      });
}

// Points at the map's edge are never ok, so the neighbours of those that are lie inside.
void SeaNavGrid::LabelAtLevel(int level, Labels& labels) const {
  LabelRegions(
      labels, clearance_.size(), [&](int32_t point) { return NodeOk(point, level); },
      [&](int32_t point, auto visit) {
        for (const Vec2i step : kNeighbours) {
          const int32_t to = point + Index(step.x, step.y);
          if (!NodeOk(to, level)) continue;
          if (NodeOk(point + step.x, level) && NodeOk(point + Index(0, step.y), level)) visit(to);
        }
      });
}

Vec2 SeaNavGrid::NodeToWorld(int32_t point) const {
  return origin_ + Vec2(PointOf(point)) * Spacing;
}

Vec2i SeaNavGrid::NearestPoint(Vec2 world) const {
  const Vec2 place = (world - origin_) / Spacing;
  return {RoundHalfEven(place.x), RoundHalfEven(place.y)};
}

bool SeaNavGrid::IsClearWorld(Vec2 world, int level) const {
  const Vec2i point = NearestPoint(world);
  return Inside(point.x, point.y) && NodeOk(Index(point.x, point.y), level);
}

int32_t SeaNavGrid::PickNode(Vec2 world, const SeaTest& isBlocked, int parity) const {
  const Vec2 place = (world - origin_) / Spacing;
  const int baseX = ToWhole(std::floor(place.x)), baseY = ToWhole(std::floor(place.y));
  int32_t best = -1;
  float bestDistance = std::numeric_limits<float>::max();
  for (int ring = 0; ring <= 3 && best < 0; ++ring) {
    for (int x = baseX - ring; x <= baseX + 1 + ring; ++x) {
      for (int y = baseY - ring; y <= baseY + 1 + ring; ++y) {
        if (!Inside(x, y) || !IsFree(Index(x, y)) || (parity >= 0 && ((x + y) & 1) != parity)) continue;
        const Vec2 there = NodeToWorld(Index(x, y));
        const float distance = Distance(world, there);
        if (distance >= bestDistance || !SeaGridNav::IsSegmentClear(world, there, isBlocked)) continue;
        best = Index(x, y);
        bestDistance = distance;
      }
    }
  }
  return best;
}

int32_t SeaNavGrid::PickNodeAt(Vec2 world, const SeaTest& isBlocked, int level, int maxRing) const {
  const Vec2i center = NearestPoint(world);
  for (int ring = 0; ring <= maxRing; ++ring) {
    int32_t best = -1;
    float bestDistance = std::numeric_limits<float>::max();
    VisitRing(center, ring, [&](Vec2i point) {
      const int32_t node = Index(point.x, point.y);
      if (!Inside(point.x, point.y) || !NodeOk(node, level)) return false;
      const float distance = Distance(world, NodeToWorld(node));
      if (distance >= bestDistance || !SeaGridNav::IsSegmentClear(world, NodeToWorld(node), isBlocked)) {
        return false;
      }
      best = node;
      bestDistance = distance;
      return false;
    });
    if (best >= 0) return best;
  }
  return -1;
}

int32_t SeaNavGrid::ClosestReachableNode(Vec2 world, int32_t from) const {
  if (from < 0 || component_[static_cast<size_t>(from)] == 0) return -1;
  const Vec2i center = NearestPoint(world);
  const int last =
      std::max(std::max(center.y, height_ - center.y), std::max(center.x, width_ - center.x)) + 1;
  int32_t best = -1;
  float bestDistance = std::numeric_limits<float>::max();
  const auto visit = [&](int x, int y) {
    if (!Inside(x, y) || !SameComponent(from, Index(x, y))) return;
    const float distance = Distance(world, NodeToWorld(Index(x, y)));
    if (distance >= bestDistance) return;
    best = Index(x, y);
    bestDistance = distance;
  };
  for (int ring = 0; ring <= last; ++ring) {
    if (best >= 0 && bestDistance < static_cast<float>(ring - 1) * Spacing) break;
    if (ring == 0) {
      visit(center.x, center.y);
      continue;
    }
    for (int x = center.x - ring; x <= center.x + ring; ++x) {
      visit(x, center.y - ring);
      visit(x, center.y + ring);
    }
    for (int y = center.y - ring + 1; y < center.y + ring; ++y) {
      visit(center.x - ring, y);
      visit(center.x + ring, y);
    }
  }
  return best;
}

bool SeaNavGrid::FindPath(int32_t start, int32_t goal, int maxExpansions, std::vector<int32_t>& nodes) const {
  nodes.clear();
  if (!SameComponent(start, goal)) return false;
  const Vec2i target = PointOf(goal);
  // Half again as much as the way costs at least: a good way soon, not the best one late.
  const auto estimate = [&](int x, int y) {
    return std::max(std::abs(x - target.x), std::abs(y - target.y)) * 15;
  };

  memory_.Begin(clearance_.size());
  const Vec2i first = PointOf(start);
  memory_.Reach(start, 0, -1, SeaSearchMemory::kNoMove, estimate(first.x, first.y));
  for (int expansions = 0;;) {
    const int32_t current = memory_.CloseNext();
    if (current < 0) return false;
    if (current == goal) break;
    if (++expansions > maxExpansions) return false;
    const Vec2i from = PointOf(current);
    const SeaSearchMemory::Point known = memory_[current];
    for (uint8_t move = 0; move < kDiagonals.size(); ++move) {
      const int x = from.x + kDiagonals[move].x, y = from.y + kDiagonals[move].y;
      if (!Inside(x, y)) continue;
      const int32_t next = Index(x, y);
      if (!IsFree(next) || memory_.IsClosed(next)) continue;
      if (!IsFree(Index(x, from.y)) && !IsFree(Index(from.x, y))) continue;
      const int32_t cost = known.cost + (known.move == move ? 11 : 10);
      if (memory_.Improves(next, cost)) memory_.Reach(next, cost, current, move, cost + estimate(x, y));
    }
  }
  memory_.TracePath(goal, nodes);
  return true;
}

bool SeaNavGrid::FindPathAnyAngle(int32_t start, int32_t goal, std::vector<int32_t>& nodes, int level) const {
  nodes.clear();
  if (!SameComponentAt(start, goal, level)) return false;
  (level > ClearanceSafe ? roomyCorners_ : safeCorners_).FindPath(start, goal, memory_, nodes);
  return !nodes.empty();
}
