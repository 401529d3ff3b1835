/*
 * Number helpers without shared state: a discount in whole units, comparison and blending of
 * floats, repeatable pseudo-random values from coordinates, and strict parsing of text.
 */
#include "base/Numbers.h"

#include <algorithm>
#include <charconv>

#include "base/Text.h"

namespace {

template <class Number>
std::optional<Number> Parse(std::string_view text) {
  text = Trim(text);
  // from_chars takes no plus sign, so it is dropped here. Without the second check "+-5" would
  // then read as -5.
  if (!text.empty() && text.front() == '+') {
    text.remove_prefix(1);
    if (!text.empty() && text.front() == '-') return std::nullopt;
  }
  Number value{};
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
  // The whole text must be used up: "12a" fails, as do an empty text and a number too large for
  // the type.
  if (error != std::errc() || end != text.data() + text.size()) return std::nullopt;
  if constexpr (std::is_floating_point_v<Number>) {
    // from_chars also reads "inf" and "nan".
    if (!std::isfinite(value)) return std::nullopt;
  }
  return value;
}

float LatticeValue(int32_t x, int32_t y) {
  uint32_t hash = static_cast<uint32_t>(x) * 0x9E3779B1u ^ static_cast<uint32_t>(y) * 0x85EBCA77u;
  hash = (hash ^ (hash >> 15)) * 0x2C1B3C6Du;
  hash = (hash ^ (hash >> 12)) * 0x297A2D39u;
  // Keeps the upper 24 bits, which a float holds exactly, and divides by their maximum: 0 to 1,
  // both included.
  return static_cast<float>((hash ^ (hash >> 15)) >> 8) / 16777215.0f;
}

}  // namespace

// Makes the ratio a whole number of ten-millionths, so that its binary error cannot tip the
// rounding, then rounds the price up for totals from zero: 999 at 0.1 is 899.1 and gives 900. The
// product needs 128 bits, as totals near a trillion would overflow 64.
int64_t Discounted(int64_t total, double ratio) {
  constexpr int64_t kUnit = 10'000'000;
  const int64_t reduction = RoundHalfEven<int64_t>(ratio * kUnit);
  const __int128 scaled = static_cast<__int128>(total) * (kUnit - reduction) + (kUnit - 1);
  return static_cast<int64_t>(scaled / kUnit);
}

bool NearlyEqual(float a, float b) {
  // Lets two zeros count as equal, where the relative limit is 0 and the strict comparison would
  // fail.
  constexpr float kTiny = 8 * std::numeric_limits<float>::denorm_min();
  return std::fabs(a - b) < std::max(1e-6f * std::max(std::fabs(a), std::fabs(b)), kTiny);
}

float Lerp(float from, float to, float t) {
  return from + (to - from) * Clamp01(t);
}

// The share of the remaining way to go in this time. Two short steps leave as much as one of
// double length, so the frame rate does not matter; rate 10 over 0.1 s gives about 0.63.
float Approach(float rate, float seconds) {
  return 1 - std::exp(-rate * seconds);
}

float Noise(float x, float y) {
  // floor, not truncation, so that cells below zero are as wide as the others.
  const float left = std::floor(x), low = std::floor(y);
  const auto column = ToWhole(left), row = ToWhole(low);
  const float u = SmoothStep(0, 1, x - left), v = SmoothStep(0, 1, y - low);
  const float below = Lerp(LatticeValue(column, row), LatticeValue(column + 1, row), u);
  const float above = Lerp(LatticeValue(column, row + 1), LatticeValue(column + 1, row + 1), u);
  return Lerp(below, above, v);
}

float FixedChance(int32_t x, int32_t y, int32_t seed) {
  const uint32_t sum = static_cast<uint32_t>(x) * 374761393u + static_cast<uint32_t>(y) * 668265263u +
                       static_cast<uint32_t>(seed) * 144269504u;
  // Unsigned sums wrap by rule; the signed shift copies the sign bit down and is part of the
  // pattern. The result can be exactly 1.
  const uint32_t mixed = (sum ^ static_cast<uint32_t>(static_cast<int32_t>(sum) >> 13)) * 1274126177u;
  return static_cast<float>((mixed & 0xFFFF) ^ (mixed >> 16)) / 65535;
}

std::optional<int32_t> ParseInt(std::string_view text) {
  return Parse<int32_t>(text);
}
std::optional<int64_t> ParseInt64(std::string_view text) {
  return Parse<int64_t>(text);
}
std::optional<float> ParseFloat(std::string_view text) {
  return Parse<float>(text);
}
std::optional<double> ParseDouble(std::string_view text) {
  return Parse<double>(text);
}
