/*
 * Keeps search state in a reused array and a binary heap. A point's stamp tells whether the
 * current search has it open, closed or untouched, so old data need not be wiped each time. A
 * point reached again is in the heap twice, and CloseNext skips the copy that comes out later.
 */
#include "common/maps/navigation/SeaSearchMemory.h"

#include <algorithm>

void SeaSearchMemory::Begin(size_t points) {
  constexpr int32_t kLastSearch = 2'147'483'645;
  heap_.clear();
  // Numbering starts over only together with wiped stamps, or stamps of old searches would match
  // new ones.
  if (points_.size() < points || search_ == kLastSearch) {
    points_.assign(std::max(points, points_.size()), Point{});
    search_ = 0;
  }
  ++search_;
}

// Points with equal estimates leave in an order that shapes routes, so the heap's moves are part of the
// rules.
void SeaSearchMemory::Reach(int32_t index, int32_t cost, int32_t parent, uint8_t move, int32_t estimate) {
  points_[static_cast<size_t>(index)] = {cost, parent, search_, move};
  size_t slot = heap_.size();
  heap_.push_back({});
  while (slot > 0) {
    const size_t above = (slot - 1) / 2;
    // On a tie the newcomer stays below the entry that was there.
    if (estimate >= heap_[above].estimate) break;
    heap_[slot] = heap_[above];
    slot = above;
  }
  heap_[slot] = {index, estimate};
}

int32_t SeaSearchMemory::CloseNext() {
  while (!heap_.empty()) {
    const int32_t index = heap_.front().index;
    const Open last = heap_.back();
    heap_.pop_back();
    const size_t count = heap_.size();
    for (size_t slot = 0; count > 0;) {
      size_t below = 2 * slot + 1;
      if (below + 1 < count && heap_[below + 1].estimate < heap_[below].estimate) ++below;
      if (below >= count || heap_[below].estimate >= last.estimate) {
        heap_[slot] = last;
        break;
      }
      heap_[slot] = heap_[below];
      slot = below;
    }
    Point& point = points_[static_cast<size_t>(index)];
    if (point.stamp == -search_) continue;  // a dearer way to it that was left in the heap
    point.stamp = -search_;
    return index;
  }
  return -1;
}

void SeaSearchMemory::TracePath(int32_t goal, std::vector<int32_t>& path) const {
  // Stops at a negative parent, which the start must have. `path` has to come in empty, since all
  // of it is reversed.
  for (int32_t at = goal; at >= 0; at = (*this)[at].parent) path.push_back(at);
  std::reverse(path.begin(), path.end());
}
