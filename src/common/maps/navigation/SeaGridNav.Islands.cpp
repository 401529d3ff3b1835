// Routes of players' ships: they keep to the straight line and go round the islands on it.
#include <array>
#include <cmath>
#include <limits>
#include <optional>

#include "base/Numbers.h"
#include "common/maps/navigation/Gallop.h"
#include "common/maps/navigation/SeaNavGrid.h"

namespace {

constexpr int kMostIslands = 16;
constexpr int kPickRings = 6;
constexpr float kApproachMargin = 0.75f;  // from an island, where a route leaves and rejoins the line
constexpr float kLineStep = SeaNavGrid::Spacing / 2;
constexpr float kRoomyPreference = 1.2f;  // how much longer a way may be for having more room
constexpr float kLinePreference = 1.1f;   // how many times as long for keeping to the line

float PolylineLength(const Legs& polyline) {
  float length = 0;
  for (size_t i = 1; i < polyline.size(); ++i) length += Distance(polyline[i - 1], polyline[i]);
  return length;
}

void Append(Legs& legs, const Legs& more) {
  legs.insert(legs.end(), more.begin(), more.end());
}

// Samples of the straight line from a ship to its destination; sample 0 is the ship.
class LineSamples {
 public:
  LineSamples(Vec2 from, Vec2 to)
      : from_(from), way_(to - from), count_(std::max(2, ToWhole(std::ceil(way_.Length() / kLineStep)))) {}

  int Last() const { return count_; }
  Vec2 operator[](int sample) const {
    return from_ + way_ * (static_cast<float>(sample) / static_cast<float>(count_));
  }
  // How many samples a stretch of the line takes, rounded up.
  int Spanning(float length) const {
    return ToWhole(std::ceil(length / (way_.Length() / static_cast<float>(count_))));
  }
  // The first sample from `sample` on for which the test answers so; one after the last when there is none.
  int Next(int sample, bool answer, const SeaTest& test) const {
    while (sample <= count_ && test((*this)[sample]) != answer) ++sample;
    return sample;
  }

 private:
  Vec2 from_, way_;
  int count_;
};

struct Exit {
  Vec2 place;
  int32_t node;
};

// Where the line can be rejoined behind the land that begins at sample `land`: the first stretch of water
// whose point can be reached.
template <class PickNode, class Reaches>
std::optional<Exit> FindExit(const LineSamples& line, int land, int margin, const SeaTest& isLand,
                             PickNode pickNode, Reaches reaches) {
  while (true) {
    const int water = line.Next(land, false, isLand);
    if (water > line.Last()) return std::nullopt;
    land = line.Next(water, true, isLand);
    const Vec2 place = line[std::min(land - 1, water + margin)];
    const int32_t node = pickNode(place);
    if (node >= 0 && reaches(node)) return Exit{place, node};
  }
}

struct Voyage {
  const SeaNavGrid& grid;
  const SeaTest& isBlocked;
  int32_t tightness;
  SeaTest unsafe = [this](Vec2 point) { return !grid.IsSafeWorld(point); };
  // What the grid calls safe needs no asking.
  SeaTest isLand = [this](Vec2 point) { return !grid.IsSafeWorld(point) && isBlocked && isBlocked(point); };
  std::vector<int32_t> nodes = {};

  // A grid path with as few diagonal staircases as it takes.
  void PullTaut(Vec2 start, Legs& legs) const {
    GallopAlong(
        start, static_cast<int>(nodes.size()),
        [&](int i) { return grid.NodeToWorld(nodes[static_cast<size_t>(i)]); },
        [&](Vec2 from, Vec2 to, Legs& joined) {
          return SeaGridNav::BuildLinePath(from, to, unsafe, joined, tightness);
        },
        [&](Vec2 from, Vec2 to, Legs& joined) {
          if (SeaGridNav::BuildLinePath(from, to, isBlocked, joined, tightness)) return;
          if (!SeaGridNav::TryAppendExact45(from, to, joined, isBlocked, to - from, true)) joined = {to};
        },
        legs);
  }

  // Appends a grid path without the points that can be passed by at the level's distance from land.
  void AppendShortened(Vec2 start, int level, Legs& polyline) const {
    const SeaTest tooClose = [&](Vec2 point) { return !grid.IsClearWorld(point, level); };
    Legs shortened;
    GallopAlong(
        start, static_cast<int>(nodes.size()),
        [&](int i) { return grid.NodeToWorld(nodes[static_cast<size_t>(i)]); },
        [&](Vec2 a, Vec2 b, Legs& joined) {
          joined = {b};
          return SeaGridNav::IsSegmentClear(a, b, tooClose);
        },
        [](Vec2, Vec2 b, Legs& joined) { joined = {b}; }, shortened);
    Append(polyline, shortened);
  }

  // The shortest way, wherever the straight line may be.
  bool BuildShortPolyline(Vec2 from, Vec2 destination, int32_t start, int32_t goal, Legs& polyline) {
    if (!grid.FindPathAnyAngle(start, goal, nodes, SeaNavGrid::ClearanceSafe)) return false;
    polyline = {from};
    AppendShortened(from, SeaNavGrid::ClearanceSafe, polyline);
    polyline.push_back(destination);
    return true;
  }

  // The straight line, with detours by the grid that keep the level's distance from land.
  bool BuildIslandPolyline(Vec2 from, Vec2 destination, int level, Legs& polyline) {
    polyline = {from};
    Vec2 current = from;
    for (int island = 0; island < kMostIslands; ++island) {
      const LineSamples line(current, destination);
      const bool isClear = SeaGridNav::IsSegmentClear(current, destination, isLand);
      if (!isClear && Distance(current, destination) < 0.01f) return false;
      const int land = isClear ? line.Last() + 1 : line.Next(1, true, isLand);
      if (land > line.Last()) {
        polyline.push_back(destination);
        return true;
      }

      const float room = static_cast<float>(level - SeaNavGrid::ClearanceSafe) * SeaNavGrid::Spacing;
      const int margin = line.Spanning(room + kApproachMargin);
      const auto pick = [&](Vec2 place) { return grid.PickNodeAt(place, isBlocked, level, kPickRings); };
      const Vec2 entry = line[std::max(0, land - margin)];
      const int32_t entryNode = pick(entry);
      if (entryNode < 0) return false;
      const auto exit = FindExit(line, land, margin, isLand, pick,
                                 [&](int32_t node) { return grid.SameComponentAt(entryNode, node, level); });
      if (!exit || !grid.FindPathAnyAngle(entryNode, exit->node, nodes, level)) return false;

      if (land > margin) polyline.push_back(entry);
      const Vec2 start = grid.NodeToWorld(entryNode);
      polyline.push_back(start);
      AppendShortened(start, level, polyline);
      polyline.push_back(exit->place);
      current = exit->place;
    }
    return false;
  }

  bool FollowLineAroundIslands(Vec2 from, Vec2 destination, Legs& legs) {
    Vec2 current = from;
    Legs part;
    for (int island = 0; island < kMostIslands; ++island) {
      if (SeaGridNav::BuildLinePath(current, destination, isBlocked, part, tightness)) {
        Append(legs, part);
        return true;
      }
      if (Distance(current, destination) < 0.01f) return false;
      const LineSamples line(current, destination);
      const int water = line.Next(0, false, unsafe);
      const int land = line.Next(water, true, unsafe);
      if (land > line.Last()) return false;

      const int margin = line.Spanning(kApproachMargin);
      const auto pick = [&](Vec2 place) { return grid.PickSafeNode(place, isBlocked); };
      const int entrySample = std::max(water, land - margin);
      const Vec2 entry = line[entrySample];
      const int32_t entryNode = pick(entry);
      if (entryNode < 0) return false;
      const auto exit = FindExit(line, land, margin, unsafe, pick, [&](int32_t node) {
        return grid.SameComponentAt(entryNode, node, SeaNavGrid::ClearanceSafe);
      });
      if (!exit) return false;
      if (entrySample > water || Distance(current, entry) > 0.05f) {
        if (!SeaGridNav::BuildLinePath(current, entry, isBlocked, part, tightness)) return false;
        Append(legs, part);
      }
      if (!grid.FindPathAnyAngle(entryNode, exit->node, nodes, SeaNavGrid::ClearanceSafe)) return false;
      PullTaut(entry, part);
      if (part.empty()) return false;
      Append(legs, part);
      current = legs.back();
    }
    return false;
  }
};

// A point that moves along a polyline as the ship does, and never back.
class Progress {
 public:
  explicit Progress(const Legs& polyline) : line_(polyline), lengths_(polyline.size()) {
    for (size_t i = 1; i < line_.size(); ++i)
      lengths_[i] = lengths_[i - 1] + Distance(line_[i - 1], line_[i]);
  }
  float Total() const { return lengths_.back(); }

  // To the point of the next four segments that is closest to the ship.
  void Follow(Vec2 ship) {
    float closest = std::numeric_limits<float>::max(), reached = done_;
    size_t segment = segment_;
    for (size_t i = segment_; i < std::min(segment_ + 4, line_.size()); ++i) {
      const Vec2 a = line_[i - 1], way = line_[i] - a;
      const float square = way.SquaredLength();
      const float t = square < 1e-9f ? 0 : Clamp01(Dot(ship - a, way) / square);
      const float distance = (ship - (a + way * t)).SquaredLength();
      const float along = lengths_[i - 1] + t * (lengths_[i] - lengths_[i - 1]);
      if (distance >= closest || along < done_ - 1e-4f) continue;
      closest = distance;
      reached = std::max(done_, along);
      segment = i;
    }
    done_ = reached;
    segment_ = segment;
  }

  Vec2 Ahead(float distance) const {
    const float wanted = done_ + distance;
    if (wanted >= Total()) return line_.back();
    size_t i = segment_;
    while (lengths_[i] < wanted) ++i;
    const float length = lengths_[i] - lengths_[i - 1];
    if (length < 1e-6f) return line_[i];
    return line_[i - 1] + (line_[i] - line_[i - 1]) * ((wanted - lengths_[i - 1]) / length);
  }

 private:
  const Legs& line_;
  std::vector<float> lengths_;  // from the start to each point
  float done_ = 0;
  size_t segment_ = 1;  // ends at this point
};

}  // namespace

bool SeaGridNav::TrackPolyline(const SeaNavGrid& grid, const Legs& polyline, const SeaTest& isBlocked,
                               int32_t zigzagTightness, Legs& legs) {
  static constexpr std::array<Vec2, 4> kDirections = {Vec2{1, 1}, {1, -1}, {-1, 1}, {-1, -1}};
  const SeaTest isLand = [&](Vec2 point) {
    return !grid.IsSafeWorld(point) && isBlocked && isBlocked(point);
  };
  legs.clear();
  if (polyline.size() < 2) return false;
  const auto fail = [&] {
    legs.clear();
    return false;
  };

  Progress progress(polyline);
  const float step = HalfCell / static_cast<float>(std::max(1, zigzagTightness));
  const int mostSteps = ToWhole(std::ceil(progress.Total() / step * 3)) + 50;
  const Vec2 end = polyline.back();
  Vec2 current = polyline.front(), previous;
  for (int i = 0; i < mostSteps && Distance(end, current) > 2.2f * step; ++i) {
    progress.Follow(current);
    const Vec2 aim = progress.Ahead(2 * step) - current;
    Vec2 best, second;
    float bestDot = std::numeric_limits<float>::lowest(), secondDot = bestDot;
    for (const Vec2 direction : kDirections) {
      const float dot = Dot(aim, direction);
      if (dot > bestDot) {
        second = best;
        secondDot = bestDot;
        best = direction;
        bestDot = dot;
      } else if (dot > secondDot) {
        second = direction;
        secondDot = dot;
      }
    }
    // Between two that are as good the ship alternates: that is its zigzag.
    if (aim.Length() * 0.02f >= bestDot - secondDot && best == previous) std::swap(best, second);

    const auto isOpen = [&](Vec2 direction) {
      const Vec2 next = current + direction * step;
      return !isLand((current + next) * 0.5f) && !isLand(next);
    };
    if (!isOpen(best)) {
      if (!isOpen(second)) return fail();
      best = second;
    }
    current += best * step;
    if (best == previous && !legs.empty())
      legs.back() = current;
    else
      legs.push_back(current);
    previous = best;
  }

  Legs approach;
  if (Distance(end, current) > 2.2f * step + 0.01f) return fail();
  if (!TryAppendExact45(current, end, approach, isLand, end - current, true)) return fail();
  for (const Vec2 point : approach) {
    const Vec2 last = legs.empty() ? polyline.front() : legs.back();
    const Vec2 before = legs.size() < 2 ? polyline.front() : legs[legs.size() - 2];
    if (!legs.empty() && IsSameDirection(last - before, point - last))
      legs.back() = point;
    else
      legs.push_back(point);
  }
  return !legs.empty();
}

bool SeaGridNav::TryAnyAngleRoute(const SeaNavGrid& grid, Vec2 from, Vec2 destination,
                                  const SeaTest& isBlocked, int32_t zigzagTightness, Legs& legs) {
  legs.clear();
  const int32_t start = grid.PickSafeNode(from, isBlocked), goal = grid.PickSafeNode(destination, isBlocked);
  if (!grid.SameComponentAt(start, goal, SeaNavGrid::ClearanceSafe)) return false;

  Voyage voyage{grid, isBlocked, zigzagTightness};
  std::vector<Legs> ways;  // the best first
  Legs way;
  if (voyage.BuildIslandPolyline(from, destination, SeaNavGrid::ClearanceRoomy, way)) ways.push_back(way);
  if (voyage.BuildIslandPolyline(from, destination, SeaNavGrid::ClearanceSafe, way)) {
    const bool isBetter = ways.empty() || PolylineLength(ways[0]) > PolylineLength(way) + kRoomyPreference;
    ways.insert(isBetter ? ways.begin() : ways.end(), way);
  }
  // The line may lead into a bay and out again.
  if (voyage.BuildShortPolyline(from, destination, start, goal, way) &&
      (ways.empty() || PolylineLength(ways[0]) > PolylineLength(way) * kLinePreference)) {
    ways.insert(ways.begin(), way);
  }
  for (const Legs& polyline : ways) {
    if (TrackPolyline(grid, polyline, isBlocked, zigzagTightness, legs)) return true;
  }

  if (voyage.FollowLineAroundIslands(from, destination, legs)) return true;
  legs.clear();
  if (!grid.FindPathAnyAngle(start, goal, voyage.nodes, SeaNavGrid::ClearanceSafe)) return false;
  voyage.PullTaut(from, legs);
  return !legs.empty();
}
