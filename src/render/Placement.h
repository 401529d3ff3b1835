// Where the points of one space lie in another: moved, turned, scaled, mirrored.
#pragma once

#include "base/Vector.h"

struct Placement {
  Vec2 origin;
  Vec2 right = {1, 0}, up = {0, 1};  // where one step along x and y leads

  constexpr Vec2 operator()(Vec2 point) const { return origin + right * point.x + up * point.y; }
  // First the inner one, then this.
  constexpr Placement operator*(const Placement& inner) const {
    return {(*this)(inner.origin), right * inner.right.x + up * inner.right.y,
            right * inner.up.x + up * inner.up.y};
  }
  // Everything at the origin if the placement is flat.
  constexpr Placement Inverse() const {
    const float area = Cross(right, up);
    if (area == 0) return {{}, {}, {}};
    const Placement turned = {{}, Vec2{up.y, -right.y} / area, Vec2{-up.x, right.x} / area};
    return {-turned(origin), turned.right, turned.up};
  }
  // The upright rectangle around a placed one.
  Rect Around(Rect area) const {
    const Vec2 a = (*this)(area.min), b = (*this)({area.max.x, area.min.y});
    const Vec2 c = (*this)(area.max), d = (*this)({area.min.x, area.max.y});
    return {{std::fmin(std::fmin(a.x, b.x), std::fmin(c.x, d.x)),
             std::fmin(std::fmin(a.y, b.y), std::fmin(c.y, d.y))},
            {std::fmax(std::fmax(a.x, b.x), std::fmax(c.x, d.x)),
             std::fmax(std::fmax(a.y, b.y), std::fmax(c.y, d.y))}};
  }
};
