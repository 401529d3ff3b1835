// Points and directions. x is right, y is up (north on a map), z is away from the viewer.
#pragma once

#include <cmath>
#include <cstdint>
#include <numbers>

struct Vec2 {
  float x = 0, y = 0;

  constexpr Vec2 operator+(Vec2 other) const { return {x + other.x, y + other.y}; }
  constexpr Vec2 operator-(Vec2 other) const { return {x - other.x, y - other.y}; }
  constexpr Vec2 operator-() const { return {-x, -y}; }
  constexpr Vec2 operator*(float factor) const { return {x * factor, y * factor}; }
  constexpr Vec2 operator*(Vec2 other) const { return {x * other.x, y * other.y}; }
  constexpr Vec2 operator/(float divisor) const { return {x / divisor, y / divisor}; }
  constexpr Vec2& operator+=(Vec2 other) { return *this = *this + other; }
  constexpr Vec2& operator-=(Vec2 other) { return *this = *this - other; }
  constexpr Vec2& operator*=(float factor) { return *this = *this * factor; }

  constexpr float SquaredLength() const { return x * x + y * y; }
  float Length() const { return std::sqrt(SquaredLength()); }
  // Zero for a vector too short to have a direction.
  Vec2 Normalized() const {
    const float length = Length();
    return length > 1e-5f ? *this / length : Vec2{};
  }

  // Points closer together than 0.00001 are the same point.
  constexpr bool operator==(Vec2 other) const { return (*this - other).SquaredLength() < 1e-10f; }
};

constexpr float Dot(Vec2 a, Vec2 b) { return a.x * b.x + a.y * b.y; }
constexpr float Cross(Vec2 a, Vec2 b) { return a.x * b.y - a.y * b.x; }
inline float Distance(Vec2 a, Vec2 b) { return (a - b).Length(); }
// Counter-clockwise.
inline Vec2 Rotate(Vec2 vector, float degrees) {
  if (degrees == 0) return vector;
  const float angle = degrees * std::numbers::pi_v<float> / 180;
  const float sine = std::sin(angle), cosine = std::cos(angle);
  return {vector.x * cosine - vector.y * sine, vector.x * sine + vector.y * cosine};
}
inline Vec2 MoveTowards(Vec2 from, Vec2 to, float step) {
  const Vec2 way = to - from;
  const float length = way.Length();
  return length <= step || length == 0 ? to : from + way / length * step;
}

// A cell of some lattice.
struct Vec2i {
  int32_t x = 0, y = 0;

  constexpr Vec2i operator+(Vec2i other) const { return {x + other.x, y + other.y}; }
  constexpr Vec2i operator-(Vec2i other) const { return {x - other.x, y - other.y}; }
  constexpr bool operator==(const Vec2i&) const = default;
  explicit constexpr operator Vec2() const { return {static_cast<float>(x), static_cast<float>(y)}; }
};

struct Vec3 {
  float x = 0, y = 0, z = 0;

  constexpr Vec3() = default;
  constexpr Vec3(float x_, float y_, float z_ = 0) : x(x_), y(y_), z(z_) {}
  constexpr Vec3(Vec2 flat, float z_ = 0) : x(flat.x), y(flat.y), z(z_) {}
  constexpr Vec2 Flat() const { return {x, y}; }

  constexpr Vec3 operator+(Vec3 other) const { return {x + other.x, y + other.y, z + other.z}; }
  constexpr Vec3 operator-(Vec3 other) const { return {x - other.x, y - other.y, z - other.z}; }
  constexpr Vec3 operator*(float factor) const { return {x * factor, y * factor, z * factor}; }
  constexpr float SquaredLength() const { return x * x + y * y + z * z; }
  float Length() const { return std::sqrt(SquaredLength()); }
  constexpr bool operator==(Vec3 other) const { return (*this - other).SquaredLength() < 1e-10f; }
};

// An upright rectangle by its lower left and upper right corners.
struct Rect {
  Vec2 min, max;

  static constexpr Rect FromSize(Vec2 lowerLeft, Vec2 size) { return {lowerLeft, lowerLeft + size}; }
  static constexpr Rect FromCenter(Vec2 center, Vec2 size) { return {center - size * 0.5f, center + size * 0.5f}; }

  constexpr float Width() const { return max.x - min.x; }
  constexpr float Height() const { return max.y - min.y; }
  constexpr Vec2 Size() const { return max - min; }
  constexpr Vec2 Center() const { return (min + max) * 0.5f; }
  constexpr bool Contains(Vec2 point) const {
    return point.x >= min.x && point.x < max.x && point.y >= min.y && point.y < max.y;
  }
  constexpr bool Overlaps(const Rect& other) const {
    return min.x < other.max.x && other.min.x < max.x && min.y < other.max.y && other.min.y < max.y;
  }
  constexpr Rect Grown(float margin) const { return {min - Vec2{margin, margin}, max + Vec2{margin, margin}}; }
  constexpr Rect Intersection(const Rect& other) const {
    return {{min.x > other.min.x ? min.x : other.min.x, min.y > other.min.y ? min.y : other.min.y},
            {max.x < other.max.x ? max.x : other.max.x, max.y < other.max.y ? max.y : other.max.y}};
  }
  constexpr Rect Including(Vec2 point) const {
    return {{min.x < point.x ? min.x : point.x, min.y < point.y ? min.y : point.y},
            {max.x > point.x ? max.x : point.x, max.y > point.y ? max.y : point.y}};
  }
  constexpr Vec2 Clamp(Vec2 point) const {
    return {point.x < min.x ? min.x : point.x > max.x ? max.x : point.x,
            point.y < min.y ? min.y : point.y > max.y ? max.y : point.y};
  }
  constexpr bool operator==(const Rect& other) const { return min == other.min && max == other.max; }
};
