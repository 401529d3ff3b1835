// Chance that is a function of place: the same place always gives the same value.
#pragma once

#include "world/render/Space.h"

// From 0 to 1, a new value for every triple of whole numbers.
inline float Chance(int a, int b = 0, int c = 0) {
  uint32_t x = static_cast<uint32_t>(a) * 73856093u ^ static_cast<uint32_t>(b) * 19349663u ^
               static_cast<uint32_t>(c) * 83492791u ^ 0x9E3779B9u;
  x = (x ^ x >> 16) * 0x7FEB352Du;
  x = (x ^ x >> 15) * 0x846CA68Bu;
  return static_cast<float>((x ^ x >> 16) >> 8) / 16777216;
}

// Smooth hills of size 1, from 0 to 1.
inline float Grain(float x, float y, float z = 0) {
  const int column = Floor(x), row = Floor(y), layer = Floor(z);
  const auto eased = [](float t) { return t * t * (3 - 2 * t); };
  const float fx = eased(x - static_cast<float>(column)), fy = eased(y - static_cast<float>(row)),
              fz = eased(z - static_cast<float>(layer));
  const auto sheet = [&](int k) {
    return Mix(Mix(Chance(column, row, k), Chance(column + 1, row, k), fx),
               Mix(Chance(column, row + 1, k), Chance(column + 1, row + 1, k), fx), fy);
  };
  return fz == 0 ? sheet(layer) : Mix(sheet(layer), sheet(layer + 1), fz);
}
inline float Grain(Vec3 at) {
  return Grain(at.x, at.y, at.z);
}

// Hills with smaller hills on them, from 0 to 1.
inline float RoughGrain(float x, float y, float z = 0, int octaves = 4) {
  float sum = 0, share = 0.5f, all = 0;
  for (int i = 0; i < octaves; ++i) {
    sum += share * Grain(x, y, z);
    all += share;
    share *= 0.5f;
    x = x * 2.03f + 17.1f;
    y = y * 2.03f + 5.3f;
    z *= 2.03f;
  }
  return sum / all;
}
inline float RoughGrain(Vec3 at, int octaves) {
  return RoughGrain(at.x, at.y, at.z, octaves);
}
