// Working memory of the searches on navigation grids: what is known of each point, and the open points by
// their estimate. All grids of a program share one, so that a search allocates nothing; searches cannot be
// nested.
#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

class SeaSearchMemory {
 public:
  static constexpr uint8_t kNoMove = 255;

  struct Point {
    int32_t cost, parent;
    int32_t stamp;  // of the search that reached it last, negative once that search is done with it
    uint8_t move;   // the one it was reached by
  };

  // Forgets everything.
  void Begin(size_t points);

  const Point& operator[](int32_t index) const { return points_[static_cast<size_t>(index)]; }
  bool IsClosed(int32_t index) const { return (*this)[index].stamp == -search_; }
  // Opens a point that is not closed, unless a way as cheap is known. `estimate` is of the whole way through
  // it.
  bool Improves(int32_t index, int32_t cost) const {
    const Point& point = (*this)[index];
    return point.stamp != search_ || cost < point.cost;
  }
  void Reach(int32_t index, int32_t cost, int32_t parent, uint8_t move, int32_t estimate);
  // The open point with the lowest estimate, which is closed now; -1 when there is none.
  int32_t CloseNext();
  // From the start to `goal`.
  void TracePath(int32_t goal, std::vector<int32_t>& path) const;

 private:
  struct Open {
    int32_t index, estimate;
  };

  std::vector<Point> points_;
  std::vector<Open> heap_;
  int32_t search_ = 0;
};
