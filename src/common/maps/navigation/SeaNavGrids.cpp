/*
 * Keeps grids in a map keyed by rounded bounds, radius and obstacles, and hands out raw pointers
 * to them. IsReady and PrewarmAsync put in an entry whose build runs on a worker; Get collects
 * that result, or builds on the spot when there is no entry. A use counter decides which unpinned
 * entry goes first.
 */
#include "common/maps/navigation/SeaNavGrids.h"

#include "base/Log.h"
#include "base/Numbers.h"
#include "engine/Clock.h"
#include "engine/Physics.h"
#include "engine/Program.h"
#include "engine/ProgramLocal.h"
#include "engine/Workers.h"

SeaNavGrids& SeaNavGrids::Current() {
  static const ProgramLocal<SeaNavGrids> grids;
  return *grids;
}

SeaNavGrids::SeaNavGrids() : physics_(Program::Current().physics), workers_(Program::Current().workers) {}

SeaNavGrids::GridKey SeaNavGrids::MakeKey(const Rect& mapBounds, float radius, LayerMask obstacles) {
  // Rounding lets bounds and radii that differ only by float noise share a key: a radius of 0.935
  // becomes 935.
  const auto hundredths = [](float value) { return RoundHalfEven(value * 100); };
  return {hundredths(mapBounds.min.x), hundredths(mapBounds.min.y),  hundredths(mapBounds.max.x),
          hundredths(mapBounds.max.y), RoundHalfEven(radius * 1000), obstacles};
}

std::function<SeaNavGrids::Grid()> SeaNavGrids::Builder(const Rect& mapBounds, float radius,
                                                        LayerMask obstacles) {
  // The land is gathered here, in the calling thread, so that the job itself does not query the
  // physics. The box is grown by the radius because land just outside the map still blocks a hull
  // inside it.
  return [this, mapBounds, radius, land = physics_.PiecesInBox(mapBounds.Grown(radius), obstacles)] {
    auto grid = std::make_shared<SeaNavGrid>(mapBounds, radius, memory_);
    grid->Build(land);
    return grid;
  };
}

const SeaNavGrid* SeaNavGrids::Get(const Rect& mapBounds, float radius, LayerMask obstacles) {
  const GridKey key = MakeKey(mapBounds, radius, obstacles);
  if (const auto found = cache_.find(key); found != cache_.end()) {
    Entry& entry = found->second;
    try {
      // Blocks while the worker is still at it. A failure thrown here drops the entry, and the
      // grid is built below instead.
      if (entry.build) entry.grid = entry.build->Wait();
      entry.build.reset();
      entry.lastUse = ++uses_;
      return entry.grid.get();
    } catch (const std::exception& error) {
      LogError("[SeaNavGrid] Building a grid ahead failed and is done again: {}", error.what());
      cache_.erase(found);
    }
  }
  if (!SeaNavGrid::Fits(mapBounds)) return nullptr;
  const Grid grid = Builder(mapBounds, radius, obstacles)();
  cache_[key] = {grid, {}, false, ++uses_};
  // The new entry has the highest lastUse, so it is not the one dropped and the returned pointer
  // stays good.
  DropLeastRecentlyUsed();
  return grid.get();
}

bool SeaNavGrids::IsReady(const Rect& mapBounds, float radius, LayerMask obstacles) {
  // Get waits then, so that tests see the same each time.
  if (Clock::Current().IsTurnedByHand() || !SeaNavGrid::Fits(mapBounds)) return true;
  const auto [place, isNew] = cache_.try_emplace(MakeKey(mapBounds, radius, obstacles));
  Entry& entry = place->second;
  if (isNew) {
    entry.build = workers_.Run(Builder(mapBounds, radius, obstacles));
    entry.lastUse = ++uses_;
    DropLeastRecentlyUsed();
  }
  return !entry.build || entry.build->IsDone();
}

void SeaNavGrids::DropLeastRecentlyUsed() {
  int unpinned = 0;
  auto oldest = cache_.end();
  for (auto entry = cache_.begin(); entry != cache_.end(); ++entry) {
    if (entry->second.pinned) continue;
    ++unpinned;
    if (oldest == cache_.end() || entry->second.lastUse < oldest->second.lastUse) oldest = entry;
  }
  // Unpinned entries come in one at a time, so dropping one is enough: the 29th pushes out the
  // oldest.
  if (unpinned > MaxCachedGrids) cache_.erase(oldest);
}

bool SeaNavGrids::PrewarmAsync(const Rect& mapBounds, float radius, LayerMask obstacles) {
  const GridKey key = MakeKey(mapBounds, radius, obstacles);
  if (const auto found = cache_.find(key); found != cache_.end()) {
    found->second.pinned = true;
    return false;
  }
  if (!SeaNavGrid::Fits(mapBounds)) return false;
  Entry& entry = cache_[key];
  entry.pinned = true;
  entry.build = workers_.Run(Builder(mapBounds, radius, obstacles));
  return true;
}

void SeaNavGrids::DropAllBut(const Rect& mapBounds) {
  // Only the bounds decide: the grids of this map stay for every radius and obstacle mask, while
  // those of other maps go even when pinned.
  const GridKey kept = MakeKey(mapBounds, 0, 0);
  std::erase_if(cache_, [&kept](const auto& entry) {
    const GridKey& key = entry.first;
    return kept != GridKey{key.x0, key.y0, key.x1, key.y1, kept.radius, kept.obstacles};
  });
}

int SeaNavGrids::PendingCount() const {
  int pending = 0;
  for (const auto& [key, entry] : cache_) pending += entry.build && !entry.build->IsDone();
  return pending;
}
