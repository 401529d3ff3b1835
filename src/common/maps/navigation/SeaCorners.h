// The shortest ways by steps in eight directions over the points of a navigation grid that keep some distance
// from land. A shortest way bends only at corners of land, so a search looks at some hundred corners and at
// which of them reach each other without a third between, instead of at all points of the water.
#pragma once

#include <cstdint>
#include <vector>

#include "base/Vector.h"
#include "common/maps/navigation/SeaSearchMemory.h"

class SeaCorners {
 public:
  // `clearance` of all points, row by row; those below `level` are closed, among them all at the edge.
  void Build(const std::vector<uint8_t>& clearance, int width, int level);

  // All points from `start` to `goal`, both included. The two must be open and connected.
  void FindPath(int32_t start, int32_t goal, SeaSearchMemory& memory, std::vector<int32_t>& path) const;

 private:
  // Rows or columns of the grid, a bit for each point that ends a straight run: a closed one or a corner.
  class Lines {
   public:
    void Reset(int count, int length);
    void Set(int line, int place) { words_[Word(line, place)] |= uint64_t{1} << (place & 63); }
    bool Has(int line, int place) const { return words_[Word(line, place)] >> (place & 63) & 1; }
    // The next such point after `place`, or before it when `step` is -1. There always is one.
    int Next(int line, int place, int step) const;

   private:
    size_t Word(int line, int place) const {
      return static_cast<size_t>(line * wordsPerLine_ + (place >> 6));
    }
    std::vector<uint64_t> words_;
    int wordsPerLine_ = 0;
  };

  bool IsOpen(int x, int y) const { return open_.Has(y, x); }
  bool CanStep(Vec2i from, Vec2i step) const {
    return IsOpen(from.x + step.x, from.y + step.y) && IsOpen(from.x + step.x, from.y) &&
           IsOpen(from.x, from.y + step.y);
  }
  Vec2i PointOf(int32_t point) const { return {point % width_, point / width_}; }
  int32_t CornerAt(Vec2i point) const;
  template <class Visit>
  void VisitReachable(Vec2i from, Visit visit) const;
  bool IsDirect(Vec2i from, Vec2i to) const;
  void AppendDirect(Vec2i from, Vec2i to, std::vector<int32_t>& path) const;

  int width_ = 0;
  Lines open_, rows_, columns_;
  std::vector<int32_t> corners_;  // their points, in rising order
  std::vector<int32_t> neighbours_, firstNeighbour_;
};
