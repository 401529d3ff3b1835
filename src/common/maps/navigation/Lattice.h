// Searches over the points of a lattice that know nothing of what the points are.
#pragma once

#include <algorithm>
#include <array>
#include <cstddef>
#include <cstdlib>
#include <optional>
#include <span>
#include <tuple>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "base/Vector.h"

// The ways of ships. Their order decides between equally good ones.
constexpr std::array<Vec2i, 4> kDiagonals = {Vec2i{1, 1}, {1, -1}, {-1, 1}, {-1, -1}};

struct CellHash {
  size_t operator()(Vec2i at) const {
    return static_cast<size_t>(at.x) * 0x9E3779B97F4A7C15u ^ static_cast<size_t>(at.y) * 0xC2B2AE3D27D4EB4Fu;
  }
};

// The length of a way by steps in eight directions: ten for a straight one, fourteen for a diagonal.
inline int32_t LengthOf(Vec2i way) {
  const int32_t dx = std::abs(way.x), dy = std::abs(way.y);
  return 10 * std::max(dx, dy) + 4 * std::min(dx, dy);
}

struct PathNode {
  Vec2i position, parent, cameFrom;  // cameFrom is the step that led here
  int32_t cost = 0, toGoal = 0;      // the way so far, and what is left at least
  ptrdiff_t heapIndex = -1;          // outside the heap -1

  bool IsOpen() const { return heapIndex >= 0; }
  bool ComesBefore(const PathNode& other) const {
    return std::tuple(cost + toGoal, toGoal) < std::tuple(other.cost + other.toGoal, other.toGoal);
  }
};

// The open nodes of a search, cheapest first; of two as cheap, the one nearer to the goal. Nodes stay where
// they are; the heap points at them.
class PathHeap {
 public:
  bool IsEmpty() const { return nodes_.empty(); }

  // Also for an open node that became cheaper.
  void Add(PathNode& node) {
    if (!node.IsOpen()) {
      node.heapIndex = static_cast<ptrdiff_t>(nodes_.size());
      nodes_.push_back(&node);
    }
    for (ptrdiff_t at = node.heapIndex; at > 0;) {
      const ptrdiff_t above = (at - 1) / 2;
      if (!node.ComesBefore(At(above))) break;
      Swap(at, above);
      at = above;
    }
  }

  PathNode& RemoveFirst() {
    PathNode& first = *nodes_.front();
    const auto count = static_cast<ptrdiff_t>(nodes_.size()) - 1;
    Swap(0, count);
    nodes_.pop_back();
    for (ptrdiff_t at = 0; 2 * at + 1 < count;) {
      ptrdiff_t below = 2 * at + 1;
      if (below + 1 < count && At(below + 1).ComesBefore(At(below))) ++below;
      if (!At(below).ComesBefore(At(at))) break;
      Swap(at, below);
      at = below;
    }
    first.heapIndex = -1;
    return first;
  }

 private:
  PathNode& At(ptrdiff_t index) { return *nodes_[static_cast<size_t>(index)]; }
  void Swap(ptrdiff_t a, ptrdiff_t b) {
    std::swap(nodes_[static_cast<size_t>(a)], nodes_[static_cast<size_t>(b)]);
    At(a).heapIndex = a;
    At(b).heapIndex = b;
  }

  std::vector<PathNode*> nodes_;
};

// The cheapest way from `start` to `goal`, without `start` and with `goal`; nothing when there is none within
// `budget` nodes. `estimate(point)` is the least that is left to pay from there, `priceOf(node, step)` what a
// step costs. `canGo(from, to)` is asked only when the step would be worth it.
template <class Estimate, class PriceOf, class CanGo>
std::vector<Vec2i> FindLatticePath(Vec2i start, Vec2i goal, std::span<const Vec2i> steps, int budget,
                                   Estimate estimate, PriceOf priceOf, CanGo canGo) {
  std::unordered_map<Vec2i, PathNode, CellHash> nodes;
  std::unordered_set<Vec2i, CellHash> closed;
  PathHeap open;
  open.Add(nodes[start] = {start, start, {}, 0, estimate(start)});
  for (int i = 0; i < budget && !open.IsEmpty(); ++i) {
    const PathNode& current = open.RemoveFirst();
    if (current.position == goal) {
      std::vector<Vec2i> path;
      for (Vec2i at = goal; at != start; at = nodes.at(at).parent) path.push_back(at);
      std::reverse(path.begin(), path.end());
      return path;
    }
    closed.insert(current.position);
    for (const Vec2i step : steps) {
      const Vec2i at = current.position + step;
      if (closed.contains(at)) continue;
      const int32_t cost = current.cost + priceOf(current, step);
      const auto known = nodes.find(at);
      if (known != nodes.end() && known->second.cost <= cost) continue;
      if (!canGo(current.position, at)) continue;
      PathNode& node = nodes[at];
      node = {at, current.position, step, cost, estimate(at), node.heapIndex};
      open.Add(node);
    }
  }
  return {};
}

// Calls `visit(point)` for the points at chessboard distance `ring`, column by column, until it answers true.
template <class Visit>
bool VisitRing(Vec2i center, int ring, Visit visit) {
  for (int x = -ring; x <= ring; ++x) {
    const int step = x == -ring || x == ring ? 1 : 2 * ring;
    for (int y = -ring; y <= ring; y += step) {
      if (visit(center + Vec2i{x, y})) return true;
    }
  }
  return false;
}

// The first point on the rings round `center` that passes; `center` itself when it does.
template <class Test>
std::optional<Vec2i> FirstOnSquares(Vec2i center, int rings, Test passes) {
  std::optional<Vec2i> found;
  const auto visit = [&](Vec2i point) {
    if (passes(point)) found = point;
    return found.has_value();
  };
  if (visit(center)) return found;
  for (int ring = 1; ring <= rings && !VisitRing(center, ring, visit); ++ring) {
  }
  return found;
}
