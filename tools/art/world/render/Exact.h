// Sine, power and their kin, made of additions and multiplications only. The C library's own differ in the
// last bit from one processor to the next, and the painted set must have the same bytes everywhere. Good to
// about six digits, which is more than a pixel shows.
#pragma once

#include <bit>
#include <cmath>
#include <cstdint>

constexpr float kPi = 3.14159265f;
constexpr float Radians(float degrees) {
  return degrees * (kPi / 180);
}

inline int Floor(float value) {
  const int whole = static_cast<int>(value);
  return whole - (value < static_cast<float>(whole));
}
inline float Fraction(float value) {
  return value - static_cast<float>(Floor(value));
}

namespace exact_detail {

// A quarter turn has its own polynomial; the quarter's number says which one and with which sign.
inline float SineOfQuarter(double angle, int quarterAhead) {
  const double turns = angle * 0.63661977236758134;
  const auto quarter = static_cast<int64_t>(turns + (turns < 0 ? -0.5 : 0.5));
  const double x = angle - static_cast<double>(quarter) * 1.5707963267948966;
  const double xx = x * x;
  const double sine = x * (1 + xx * (-1.0 / 6 + xx * (1.0 / 120 + xx * (-1.0 / 5040 + xx / 362880))));
  const double cosine = 1 + xx * (-0.5 + xx * (1.0 / 24 + xx * (-1.0 / 720 + xx / 40320)));
  const int64_t which = (quarter + quarterAhead) & 3;
  return static_cast<float>(which == 0 ? sine : which == 1 ? cosine : which == 2 ? -sine : -cosine);
}

inline double Log2(float value) {
  const auto bits = std::bit_cast<uint32_t>(value);
  int exponent = static_cast<int>(bits >> 23) - 127;
  double mantissa = std::bit_cast<float>((bits & 0x7FFFFFu) | 0x3F800000u);
  if (mantissa > 1.4142135) {
    mantissa *= 0.5;
    ++exponent;
  }
  const double t = (mantissa - 1) / (mantissa + 1), tt = t * t;
  return exponent + 2.8853900817779268 * t * (1 + tt * (1.0 / 3 + tt * (1.0 / 5 + tt * (1.0 / 7 + tt / 9))));
}

inline float Exp2(double value) {
  if (value < -126) return 0;
  if (value > 127) value = 127;
  const auto whole = static_cast<int>(value + (value < 0 ? -0.5 : 0.5));
  const double x = (value - whole) * 0.69314718055994531;
  const double part = 1 + x * (1 + x * (0.5 + x * (1.0 / 6 + x * (1.0 / 24 + x * (1.0 / 120 + x / 720)))));
  return static_cast<float>(part) * std::bit_cast<float>(static_cast<uint32_t>(whole + 127) << 23);
}

}  // namespace exact_detail

inline float Sin(float angle) {
  return exact_detail::SineOfQuarter(angle, 0);
}
inline float Cos(float angle) {
  return exact_detail::SineOfQuarter(angle, 1);
}
inline float Exp(float value) {
  return exact_detail::Exp2(value * 1.4426950408889634);
}
// 0 for a base of 0 or less.
inline float Power(float base, float exponent) {
  return base <= 0 ? 0 : exact_detail::Exp2(exponent * exact_detail::Log2(base));
}
inline float Length(float x, float y) {
  return std::sqrt(x * x + y * y);
}

// The angle of the direction (x, y), from -pi to pi.
inline float Angle(float y, float x) {
  const float high = std::fabs(y), wide = std::fabs(x);
  if (high == 0 && wide == 0) return 0;
  const float t = high < wide ? high / wide : wide / high, tt = t * t;
  float angle = t * (0.99997726f +
                     tt * (-0.33262347f +
                           tt * (0.19354346f + tt * (-0.11643287f + tt * (0.05265332f - tt * 0.01172120f)))));
  if (high > wide) angle = kPi / 2 - angle;
  if (x < 0) angle = kPi - angle;
  return y < 0 ? -angle : angle;
}
