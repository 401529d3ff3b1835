// Chance. `Random` serves the game's dice; a test replaces it by a fixed sequence, so rules keep the order of
// their draws. `SubtractiveRandom` is itself a rule: client and server must draw the same daily missions from it.
#pragma once

#include <cstdint>
#include <memory>
#include <string_view>

#include "base/Vector.h"

class Random {
 public:
  Random();
  explicit Random(uint64_t seed);
  virtual ~Random();
  static Random& Current();  // of the program that runs on this thread

  // From 0 to 1, both ends possible. Every other draw is made from one or two of these.
  virtual double Draw();

  float Unit() { return static_cast<float>(Draw()); }
  float UnitBelowOne();
  float Range(float least, float most) { return least + (most - least) * Unit(); }
  int32_t Whole(int32_t least, int32_t end);  // without `end`
  int32_t WholeInclusive(int32_t least, int32_t most) { return most == INT32_MAX ? Whole(least, most) : Whole(least, most + 1); }
  bool Chance(float probability) { return UnitBelowOne() < probability; }
  Vec2 InUnitDisc();
  Vec2 Direction();

 private:
  struct Source;  // <random> would be dear for all who only throw dice
  std::unique_ptr<Source> source_;
};

class SubtractiveRandom {
 public:
  explicit SubtractiveRandom(int32_t seed);

  int32_t Sample();  // 0 … 2147483646
  double Unit() { return Sample() * (1.0 / 2147483647); }
  int32_t Below(int32_t end) { return static_cast<int32_t>(Unit() * end); }
  int32_t Range(int32_t least, int32_t end) { return least + static_cast<int32_t>(Unit() * (static_cast<int64_t>(end) - least)); }

 private:
  int32_t state_[56] = {};
  int next_ = 0, behind_ = 21;
};

// The same for the same text on every machine and in every version. Counts UTF-16 units.
int32_t StableHash(std::string_view text);
