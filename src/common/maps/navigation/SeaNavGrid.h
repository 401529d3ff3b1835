// A fine lattice of points over one map, for ships of one hull radius: where such a ship can be, which points
// reach each other, and how far each lies from land. Routes are searched on it.
//
// Points are passed as indices, x + y * Width(), and -1 is no point. A point's clearance is its distance in
// points to the nearest one that is blocked or off the map. Ships keep to points that are ok at a clearance
// level: ClearanceSafe at least, ClearanceRoomy where there is room.
#pragma once

#include <algorithm>
#include <cstdint>
#include <vector>

#include "base/Vector.h"
#include "common/maps/navigation/SeaCorners.h"
#include "common/maps/navigation/SeaGridNav.h"
#include "common/maps/navigation/SeaSearchMemory.h"
#include "engine/Physics.h"

class SeaNavGrid {
 public:
  static constexpr float Spacing = 0.1825f;
  static constexpr int64_t MaxNodes = 1'500'000;
  static constexpr int ClearanceSafe = 2, ClearanceRoomy = 4;

  // Whether such a map can have a grid: neither a line nor too large.
  static bool Fits(const Rect& mapBounds);

  SeaNavGrid(const Rect& mapBounds, float radius, SeaSearchMemory& memory);
  // Marks what is blocked and derives the rest. Takes a while; a worker may do it.
  void Build(const std::vector<SolidPiece>& land);

  int Width() const { return width_; }
  int Height() const { return height_; }
  Vec2 NodeToWorld(int32_t point) const;
  int ParityOf(int32_t point) const { return (point % width_ + point / width_) & 1; }

  int Clearance(int32_t point) const { return clearance_[static_cast<size_t>(point)]; }
  bool IsFree(int32_t point) const { return Clearance(point) > 0; }
  bool NodeOk(int32_t point, int level) const { return Clearance(point) >= level; }
  // Of the nearest point.
  bool IsClearWorld(Vec2 world, int level) const;
  bool IsSafeWorld(Vec2 world) const { return IsClearWorld(world, ClearanceSafe); }

  // Whether one point reaches the other by diagonal steps, and by eight directions at a clearance level.
  bool SameComponent(int32_t a, int32_t b) const { return SameLabel(component_, a, b); }
  bool SameComponentAt(int32_t a, int32_t b, int level) const {
    return SameLabel(level > ClearanceSafe ? componentRoomy8_ : componentSafe8_, a, b);
  }

  // The nearest usable point with a clear straight way from `world`, when there is one close by.
  // A parity below 0 accepts every point.
  int32_t PickNode(Vec2 world, const SeaTest& isBlocked, int parity) const;
  int32_t PickNodeAt(Vec2 world, const SeaTest& isBlocked, int level, int maxRing) const;
  int32_t PickSafeNode(Vec2 world, const SeaTest& isBlocked) const {
    return PickNodeAt(world, isBlocked, ClearanceSafe, 4);
  }
  // The point nearest to `world` that `from` reaches by diagonal steps.
  int32_t ClosestReachableNode(Vec2 world, int32_t from) const;

  // `nodes` gets the way with both its ends, or nothing when the search fails.
  // By diagonal steps, rather turning than going straight on, soon rather than shortest:
  bool FindPath(int32_t start, int32_t goal, int maxExpansions, std::vector<int32_t>& nodes) const;
  // The shortest way by steps in eight directions, at one of the two levels:
  bool FindPathAnyAngle(int32_t start, int32_t goal, std::vector<int32_t>& nodes, int level) const;

 private:
  using Labels = std::vector<uint16_t>;

  bool Inside(int x, int y) const { return x >= 0 && y >= 0 && x < width_ && y < height_; }
  int32_t Index(int x, int y) const { return x + y * width_; }
  Vec2i PointOf(int32_t point) const { return {point % width_, point / width_}; }
  Vec2i NearestPoint(Vec2 world) const;
  static bool SameLabel(const Labels& labels, int32_t a, int32_t b) {
    if (a < 0 || b < 0) return false;
    const uint16_t label = labels[static_cast<size_t>(a)];
    return label != 0 && label == labels[static_cast<size_t>(b)];
  }
  void Block(const SolidPiece& land);
  void MeasureClearance();
  void LabelDiagonal();
  void LabelAtLevel(int level, Labels& labels) const;

  Vec2 origin_;
  int width_, height_;
  float radius_;
  SeaSearchMemory& memory_;
  std::vector<uint8_t> clearance_;
  Labels component_, componentSafe8_, componentRoomy8_;
  SeaCorners safeCorners_, roomyCorners_;
};
