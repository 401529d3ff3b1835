// The space that models live in: x to the right of the screen, y away from the viewer, z up.
#pragma once

#include <algorithm>

#include "base/Color.h"
#include "base/Numbers.h"
#include "base/Vector.h"
#include "world/render/Exact.h"

// Light: red, green and blue in linear measure, so that sums and products of it are true.
using Rgb = Vec3;

constexpr Vec3& operator+=(Vec3& a, Vec3 b) {
  return a = a + b;
}
constexpr Vec3 operator-(Vec3 a) {
  return a * -1;
}
constexpr Vec3 operator*(Vec3 a, Vec3 b) {
  return {a.x * b.x, a.y * b.y, a.z * b.z};
}
constexpr float Dot(Vec3 a, Vec3 b) {
  return a.x * b.x + a.y * b.y + a.z * b.z;
}
constexpr Vec3 Cross(Vec3 a, Vec3 b) {
  return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}
inline Vec3 Normalized(Vec3 a) {
  const float length = a.Length();
  return length > 1e-9f ? a * (1 / length) : Vec3{0, 0, 1};
}
inline Vec3 TurnedAboutZ(Vec3 a, float angle) {
  const float c = Cos(angle), s = Sin(angle);
  return {a.x * c - a.y * s, a.x * s + a.y * c, a.z};
}
inline Vec3 Heading(float angle) {
  return {Cos(angle), Sin(angle), 0};
}

constexpr float Mix(float a, float b, float t) {
  return a + (b - a) * t;
}
constexpr Vec3 Mix(Vec3 a, Vec3 b, float t) {
  return a + (b - a) * t;
}
// How far it is to the nearest multiple of `spacing`: seams, planks, courses of stone.
inline float ToLine(float value, float spacing) {
  return spacing / 2 - std::fabs(Fraction(value / spacing) * spacing - spacing / 2);
}

inline float ToLight(float display) {
  return display <= 0.04045f ? display / 12.92f : Power((display + 0.055f) / 1.055f, 2.4f);
}
inline Rgb ToLight(Color colour) {
  return {ToLight(colour.r), ToLight(colour.g), ToLight(colour.b)};
}
inline Rgb Light(uint32_t hex) {
  return ToLight(Color::Hex(hex));
}
