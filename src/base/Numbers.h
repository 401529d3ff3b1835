// The arithmetic of the game's rules. Client and server must get the same whole numbers, so roundings and
// saturations have one home. Percent factors are single precision: 855 × 0.9f rounds to 770, in double to 769.
#pragma once

#include <cmath>
#include <cstdint>
#include <limits>
#include <optional>
#include <string_view>
#include <type_traits>

// Float to whole number by cutting the fraction. Out of range saturates, not-a-number gives 0.
template <class Whole = int32_t, class Real>
constexpr Whole ToWhole(Real value) {
  static_assert(std::is_floating_point_v<Real> && std::is_integral_v<Whole>);
  if (value != value) return 0;
  // A float holds 2^31, but not 2^31 - 1: so this is one more than the largest whole number.
  constexpr Real above = static_cast<Real>(Whole{1} << (std::numeric_limits<Whole>::digits - 1)) * 2;
  if (value >= above) return std::numeric_limits<Whole>::max();
  if (value <= static_cast<Real>(std::numeric_limits<Whole>::min())) return std::numeric_limits<Whole>::min();
  return static_cast<Whole>(value);
}

// To the nearest whole number, halves to the even one. The game's rounding wherever no rule says otherwise.
template <class Whole = int32_t, class Real>
Whole RoundHalfEven(Real value) {
  return ToWhole<Whole>(std::nearbyint(value));
}

// amount × factor, rounded to single precision and then half to even. Chains of factors call it once for each.
template <class Whole>
Whole ScaleHalfEven(Whole amount, float factor) {
  return RoundHalfEven<Whole>(static_cast<float>(amount) * factor);
}

template <class Whole>
constexpr Whole SaturatingAdd(Whole a, Whole b) {
  Whole sum;
  if (!__builtin_add_overflow(a, b, &sum)) return sum;
  return b < 0 ? std::numeric_limits<Whole>::min() : std::numeric_limits<Whole>::max();
}

template <class Whole>
constexpr Whole SaturatingMultiply(Whole a, Whole b) {
  Whole product;
  if (!__builtin_mul_overflow(a, b, &product)) return product;
  return (a < 0) != (b < 0) ? std::numeric_limits<Whole>::min() : std::numeric_limits<Whole>::max();
}

// Nothing when the product does not fit: a price that overflows is refused, not capped.
template <class Whole>
constexpr std::optional<Whole> CheckedMultiply(Whole a, Whole b) {
  Whole product;
  if (__builtin_mul_overflow(a, b, &product)) return std::nullopt;
  return product;
}

// `total` less `ratio` (0.1 for 10 %), rounded up: 999 at 0.1 is 900, 1 at 0.5 is 1.
int64_t Discounted(int64_t total, double ratio);

bool NearlyEqual(float a, float b);

constexpr float Clamp01(float value) { return value < 0 ? 0 : value > 1 ? 1 : value; }
float Lerp(float from, float to, float t);
// 0 below `from`, 1 above `to`, without an edge at either end.
constexpr float SmoothStep(float from, float to, float value) {
  const float t = Clamp01((value - from) / (to - from));
  return t * t * (3 - 2 * t);
}
// The share of the remaining way to go in `seconds` when `rate` is the speed of approach: 1 − e^(−rate · seconds).
float Approach(float rate, float seconds);
// By at most `step`, and then exactly there.
inline float MoveTowards(float from, float to, float step) {
  return std::fabs(to - from) <= step ? to : from + std::copysign(step, to - from);
}
// Smooth 2D noise from 0 to 1.
float Noise(float x, float y);
// A throw of the dice that is always the same for the same numbers, from 0 to 1.
float FixedChance(int32_t x, int32_t y, int32_t seed);

// The whole text is one number, outer white space and a sign allowed. Out of range fails.
std::optional<int32_t> ParseInt(std::string_view text);
std::optional<int64_t> ParseInt64(std::string_view text);
// With "." only; "NaN" and "Infinity" fail.
std::optional<float> ParseFloat(std::string_view text);
std::optional<double> ParseDouble(std::string_view text);
