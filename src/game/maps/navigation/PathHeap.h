// The open nodes of a search over a lattice, cheapest first; of two as cheap, the one nearer to the goal.
#pragma once

#include <cstddef>
#include <tuple>
#include <unordered_map>
#include <vector>

#include "base/Vector.h"

struct PathNode {
  Vec2i position, parent, cameFrom;  // cameFrom is the step that led here
  int32_t cost = 0, toGoal = 0;      // the way so far, and what is left at least
  ptrdiff_t heapIndex = -1;          // outside the heap -1

  bool IsOpen() const { return heapIndex >= 0; }
  bool ComesBefore(const PathNode& other) const {
    return std::tuple(cost + toGoal, toGoal) < std::tuple(other.cost + other.toGoal, other.toGoal);
  }
};

struct PathNodeHash {
  size_t operator()(Vec2i at) const {
    return static_cast<size_t>(at.x) * 0x9E3779B97F4A7C15u ^ static_cast<size_t>(at.y) * 0xC2B2AE3D27D4EB4Fu;
  }
};
using PathNodes = std::unordered_map<Vec2i, PathNode, PathNodeHash>;

// Nodes stay where they are; the heap points at them.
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
