#include "common/maps/navigation/SeaCorners.h"

#include <algorithm>
#include <bit>

#include "common/maps/navigation/Lattice.h"

namespace {

Vec2i StepTowards(Vec2i way) {
  return {(way.x > 0) - (way.x < 0), (way.y > 0) - (way.y < 0)};
}

}  // namespace

void SeaCorners::Lines::Reset(int count, int length) {
  wordsPerLine_ = (length + 63) / 64;
  words_.assign(static_cast<size_t>(count * wordsPerLine_), 0);
}

int SeaCorners::Lines::Next(int line, int place, int step) const {
  place += step;
  size_t word = Word(line, place);
  if (step > 0) {
    uint64_t bits = words_[word] >> (place & 63) << (place & 63);
    int first = place & ~63;
    for (; bits == 0; first += 64) bits = words_[++word];
    return first + std::countr_zero(bits);
  }
  uint64_t bits = words_[word] << (63 - (place & 63)) >> (63 - (place & 63));
  int first = place & ~63;
  for (; bits == 0; first -= 64) bits = words_[--word];
  return first + 63 - std::countl_zero(bits);
}

void SeaCorners::Build(const std::vector<uint8_t>& clearance, int width, int level) {
  width_ = width;
  const int height = static_cast<int>(clearance.size()) / width;
  open_.Reset(height, width);
  rows_.Reset(height, width);
  columns_.Reset(width, height);
  const auto stop = [this](int x, int y) {
    rows_.Set(y, x);
    columns_.Set(x, y);
  };
  for (int32_t point = 0; point < static_cast<int32_t>(clearance.size()); ++point) {
    const auto [x, y] = PointOf(point);
    if (clearance[static_cast<size_t>(point)] >= level)
      open_.Set(y, x);
    else
      stop(x, y);
  }
  corners_.clear();
  for (int y = 1; y < height - 1; ++y) {
    for (int x = 1; x < width - 1; ++x) {
      if (!IsOpen(x, y)) continue;
      const bool isCorner = std::any_of(std::begin(kDiagonals), std::end(kDiagonals), [&](Vec2i step) {
        return !IsOpen(x + step.x, y + step.y) && IsOpen(x + step.x, y) && IsOpen(x, y + step.y);
      });
      if (!isCorner) continue;
      corners_.push_back(x + y * width);
      stop(x, y);
    }
  }
  firstNeighbour_ = {0};
  neighbours_.clear();
  for (const int32_t corner : corners_) {
    VisitReachable(PointOf(corner), [&](Vec2i other) { neighbours_.push_back(CornerAt(other)); });
    firstNeighbour_.push_back(static_cast<int32_t>(neighbours_.size()));
  }
}

int32_t SeaCorners::CornerAt(Vec2i point) const {
  const auto found = std::lower_bound(corners_.begin(), corners_.end(), point.x + point.y * width_);
  return static_cast<int32_t>(found - corners_.begin());
}

// Visits the corners that a shortest way can reach next: along each diagonal, and from there to either side
// no farther than was free from the points before.
template <class Visit>
void SeaCorners::VisitReachable(Vec2i from, Visit visit) const {
  // Walks up to `most` points along a row or column and returns how far is free.
  const auto look = [&](Vec2i at, Vec2i step, int most) {
    const int end = step.x != 0 ? std::abs(rows_.Next(at.y, at.x, step.x) - at.x)
                                : std::abs(columns_.Next(at.x, at.y, step.y) - at.y);
    if (end > most) return most;
    const Vec2i stop = {at.x + step.x * end, at.y + step.y * end};
    if (IsOpen(stop.x, stop.y)) visit(stop);
    return end - 1;
  };
  constexpr int kFar = INT32_MAX;
  const int right = look(from, {1, 0}, kFar), left = look(from, {-1, 0}, kFar);
  const int up = look(from, {0, 1}, kFar), down = look(from, {0, -1}, kFar);
  for (const Vec2i step : kDiagonals) {
    int freeX = step.x > 0 ? right : left, freeY = step.y > 0 ? up : down;
    for (Vec2i at = from; CanStep(at, step);) {
      at = at + step;
      if (rows_.Has(at.y, at.x)) {
        visit(at);
        break;
      }
      freeX = look(at, {step.x, 0}, freeX);
      freeY = look(at, {0, step.y}, freeY);
    }
  }
}

// First diagonally, then straight.
bool SeaCorners::IsDirect(Vec2i from, Vec2i to) const {
  while (from != to) {
    const Vec2i step = StepTowards(to - from);
    if (!CanStep(from, step)) return false;
    from = from + step;
  }
  return true;
}

void SeaCorners::AppendDirect(Vec2i from, Vec2i to, std::vector<int32_t>& path) const {
  while (from != to) {
    from = from + StepTowards(to - from);
    path.push_back(from.x + from.y * width_);
  }
}

void SeaCorners::FindPath(int32_t start, int32_t goal, SeaSearchMemory& memory,
                          std::vector<int32_t>& path) const {
  const Vec2i from = PointOf(start), to = PointOf(goal);
  path = {start};
  if (IsDirect(from, to)) return AppendDirect(from, to, path);

  const auto goalIndex = static_cast<int32_t>(corners_.size());
  const auto placeOf = [&](int32_t corner) {
    return corner == goalIndex ? to : PointOf(corners_[static_cast<size_t>(corner)]);
  };
  std::vector<bool> reachesGoal(corners_.size());
  VisitReachable(to, [&](Vec2i corner) { reachesGoal[static_cast<size_t>(CornerAt(corner))] = true; });
  if (const int32_t own = CornerAt(to); own < goalIndex && corners_[static_cast<size_t>(own)] == goal) {
    reachesGoal[static_cast<size_t>(own)] = true;
  }

  memory.Begin(corners_.size() + 1);
  const auto reach = [&](int32_t corner, int32_t parent, int32_t cost) {
    if (memory.IsClosed(corner) || !memory.Improves(corner, cost)) return;
    memory.Reach(corner, cost, parent, SeaSearchMemory::kNoMove, cost + LengthOf(to - placeOf(corner)));
  };
  VisitReachable(from, [&](Vec2i corner) { reach(CornerAt(corner), -1, LengthOf(corner - from)); });
  for (int32_t current = memory.CloseNext(); current != goalIndex; current = memory.CloseNext()) {
    if (current < 0) return path.clear();
    const Vec2i place = placeOf(current);
    const int32_t cost = memory[current].cost;
    const auto index = static_cast<size_t>(current);
    if (reachesGoal[index]) reach(goalIndex, current, cost + LengthOf(to - place));
    for (int32_t i = firstNeighbour_[index]; i < firstNeighbour_[index + 1]; ++i) {
      const int32_t next = neighbours_[static_cast<size_t>(i)];
      reach(next, current, cost + LengthOf(placeOf(next) - place));
    }
  }
  std::vector<int32_t> bends;
  memory.TracePath(goalIndex, bends);
  Vec2i at = from;
  for (const int32_t bend : bends) {
    AppendDirect(at, placeOf(bend), path);
    at = placeOf(bend);
  }
}
