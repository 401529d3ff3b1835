#include <array>
#include <cmath>
#include <limits>

#include "base/Numbers.h"
#include "common/maps/navigation/Gallop.h"
#include "common/maps/navigation/SeaGridNav.h"

namespace {

constexpr float kSegmentSampleStep = 0.12f;
constexpr float kSolidSampleStep = 0.05f;
constexpr float kMostDeviation = 1.0f;  // of a corner from the straight line

bool StepIsBlocked(const SeaTest& isBlocked, Vec2 from, Vec2 to) {
  return Blocked(isBlocked, (from + to) * 0.5f) || Blocked(isBlocked, to);
}

float StepLength(int32_t zigzagTightness) {
  return SeaGridNav::HalfCell / static_cast<float>(std::max(1, zigzagTightness));
}

float Sign(float value) {
  return value < 0 ? -1.0f : 1.0f;
}

// Some sample at k / n of the way, k from 1 to n, passes the test.
bool AnySample(Vec2 a, Vec2 b, int n, const SeaTest& test) {
  const Vec2 way = b - a;
  for (int k = 1; k <= n; ++k) {
    if (test(a + way * (static_cast<float>(k) / static_cast<float>(n)))) return true;
  }
  return false;
}

}  // namespace

Vec2i SeaGridNav::WorldToCell(Vec2 world) {
  return {RoundHalfEven(world.x / CellSize), RoundHalfEven(world.y / CellSize)};
}

Vec2i SeaGridNav::WorldToNode(Vec2 world) {
  return {RoundHalfEven(world.x / HalfCell), RoundHalfEven(world.y / HalfCell)};
}

Vec2 SeaGridNav::NearestAxisDir(Vec2 direction) {
  constexpr float kHalfRoot = 0.70710678f;
  static constexpr std::array<Vec2, 4> kAxes = {
      Vec2{kHalfRoot, kHalfRoot}, {kHalfRoot, -kHalfRoot}, {-kHalfRoot, kHalfRoot}, {-kHalfRoot, -kHalfRoot}};
  Vec2 best = kAxes[0];
  float bestDot = std::numeric_limits<float>::lowest();
  for (const Vec2 axis : kAxes) {
    const float dot = Dot(direction, axis);
    if (dot <= bestDot) continue;
    bestDot = dot;
    best = axis;
  }
  return best;
}

bool SeaGridNav::IsSegmentClear(Vec2 a, Vec2 b, const SeaTest& isBlocked) {
  if (!isBlocked) return true;
  const int n = std::max(1, ToWhole(std::ceil(Distance(a, b) / kSegmentSampleStep)));
  return !AnySample(a, b, n, isBlocked);
}

bool SeaGridNav::SegmentHitsSolid(Vec2 a, Vec2 b, const SeaTest& isSolid) {
  if (!isSolid) return false;
  const int n = std::max(2, ToWhole(std::ceil(Distance(a, b) / kSolidSampleStep)));
  return AnySample(a, b, n, isSolid);
}

bool SeaGridNav::IsSameDirection(Vec2 a, Vec2 b) {
  if (a.SquaredLength() < 1e-8f || b.SquaredLength() < 1e-8f) return false;
  return Dot(a.Normalized(), b.Normalized()) > 0.99999f;
}

bool SeaGridNav::TryAppendExact45(Vec2 from, Vec2 to, Legs& legs, const SeaTest& isBlocked, Vec2 align,
                                  bool alignFirstLeg) {
  const Vec2 way = to - from;
  if (way.SquaredLength() < 1e-6f) return true;
  const float along = (way.x + way.y) / 2, across = (way.x - way.y) / 2;
  if (std::abs(along) <= 0.001f || std::abs(across) <= 0.001f) {
    if (!IsSegmentClear(from, to, isBlocked)) return false;
    legs.push_back(to);
    return true;
  }
  if (Blocked(isBlocked, to)) return false;

  Vec2 first = Vec2{1, 1} * along, second = Vec2{1, -1} * across;
  if (align.SquaredLength() >= 1e-6f) {
    const Vec2 wanted = align.Normalized();
    const float dotFirst = Dot(wanted, first.Normalized()), dotSecond = Dot(wanted, second.Normalized());
    if (alignFirstLeg ? dotFirst < dotSecond : dotSecond < dotFirst) std::swap(first, second);
  }
  for (const Vec2 corner : {from + first, from + second}) {
    if (!IsSegmentClear(from, corner, isBlocked) || !IsSegmentClear(corner, to, isBlocked)) continue;
    legs.push_back(corner);
    legs.push_back(to);
    return true;
  }
  return false;
}

bool SeaGridNav::BuildGridPath(Vec2 from, Vec2 to, const SeaTest& isBlocked, Legs& legs,
                               int32_t zigzagTightness) {
  legs.clear();
  const Vec2 way = to - from;
  if (way.Length() < 0.511f) {
    if (TryAppendExact45(from, to, legs, isBlocked, way, true)) return true;
    if (!IsSegmentClear(from, to, isBlocked)) return false;
    legs.push_back(to);
    return true;
  }

  Vec2 current = from;
  const auto go = [&](Vec2 step) {
    const Vec2 next = current + step;
    if (StepIsBlocked(isBlocked, current, next)) {
      legs.clear();
      return false;
    }
    legs.push_back(next);
    current = next;
    return true;
  };

  const Vec2 size = {std::abs(way.x), std::abs(way.y)}, sign = {Sign(way.x), Sign(way.y)};
  const float run = std::min(size.x, size.y);
  if (run > 1e-4f) {
    const int steps = std::max(1, ToWhole(std::ceil(run / HalfCell)));
    const Vec2 step = sign * (run / static_cast<float>(steps));
    for (int i = 0; i < steps; ++i) {
      if (!go(step)) return false;
    }
  }
  const float rest = std::abs(size.x - size.y);
  if (rest > 1e-4f) {
    const int count = std::max(2, 2 * RoundHalfEven(rest / (2 * StepLength(zigzagTightness))));
    const float leg = rest / static_cast<float>(count);
    for (int i = 0; i < count; ++i) {
      const float turn = i % 2 == 0 ? 1.0f : -1.0f;
      if (!go(size.y < size.x ? Vec2{leg * sign.x, leg * turn} : Vec2{leg * turn, leg * sign.y}))
        return false;
    }
  }
  if (legs.empty()) legs.push_back(to);
  legs.back() = to;
  return true;
}

bool SeaGridNav::BuildLinePath(Vec2 from, Vec2 to, const SeaTest& isBlocked, Legs& legs,
                               int32_t zigzagTightness) {
  legs.clear();
  const Vec2 way = to - from;
  if (way.SquaredLength() < 1e-8f) {
    legs.push_back(to);
    return true;
  }
  const float length = StepLength(zigzagTightness);
  const auto stepsFor = [&](float part) {
    return std::abs(part) < 1e-4f ? 0 : std::max(1, RoundHalfEven(std::abs(part) / length));
  };
  const float u = (way.x + way.y) / 2, v = (way.x - way.y) / 2;
  int leftU = stepsFor(u), leftV = stepsFor(v);
  const Vec2 stepU = leftU == 0 ? Vec2{} : Vec2{1, 1} * (u / static_cast<float>(leftU));
  const Vec2 stepV = leftV == 0 ? Vec2{} : Vec2{1, -1} * (v / static_cast<float>(leftV));
  const Vec2 normal = Vec2{-way.y, way.x}.Normalized();

  Vec2 current = from, previous;
  while (leftU + leftV > 0) {
    bool takeU = leftV == 0;
    if (leftU > 0 && leftV > 0) {
      const float offU = std::abs(Dot(normal, current + stepU - from));
      const float offV = std::abs(Dot(normal, current + stepV - from));
      takeU = offU < offV - 1e-5f || (std::abs(offU - offV) <= 1e-5f && previous != stepU);
    }
    const Vec2 step = takeU ? stepU : stepV;
    --(takeU ? leftU : leftV);
    const Vec2 next = current + step;
    if (StepIsBlocked(isBlocked, current, next)) {
      legs.clear();
      return false;
    }
    if (step == previous && !legs.empty())
      legs.back() = next;
    else
      legs.push_back(next);
    current = next;
    previous = step;
  }
  if (legs.empty()) legs.push_back(to);
  legs.back() = to;
  return true;
}

bool SeaGridNav::TryConnect(Vec2 from, Vec2 to, const SeaTest& isBlocked, int32_t zigzagTightness,
                            Legs& legs) {
  if (BuildLinePath(from, to, isBlocked, legs, zigzagTightness)) return true;
  if (BuildGridPath(from, to, isBlocked, legs, zigzagTightness)) return true;
  legs.clear();
  const Vec2 way = to - from;
  if (!TryAppendExact45(from, to, legs, isBlocked, way, true)) return false;
  const float length = way.Length();
  if (legs.size() <= 1 || length <= 1e-4f) return true;
  if (std::abs(Cross(way, legs.front() - from)) / length <= kMostDeviation) return true;
  legs.clear();
  return false;
}

void SeaGridNav::SmoothPolyline(Vec2 start, const Legs& points, const SeaTest& isBlocked,
                                int32_t zigzagTightness, Legs& legs) {
  GallopAlong(
      start, static_cast<int>(points.size()), [&](int i) { return points[static_cast<size_t>(i)]; },
      [&](Vec2 from, Vec2 to, Legs& joined) {
        return TryConnect(from, to, isBlocked, zigzagTightness, joined);
      },
      [](Vec2, Vec2 to, Legs& joined) { joined = {to}; }, legs);
}
