// A colour in gamma space. Values above 1 multiply first and are clamped when drawn.
#pragma once

#include <cstdint>

struct Color {
  float r = 1, g = 1, b = 1, a = 1;

  // Color::Hex(0xF2DB99), or with its own opacity Color::Hex(0xF2DB99, 0.5f).
  static constexpr Color Hex(uint32_t rgb, float alpha = 1) {
    return {static_cast<float>(rgb >> 16 & 0xFF) / 255, static_cast<float>(rgb >> 8 & 0xFF) / 255,
            static_cast<float>(rgb & 0xFF) / 255, alpha};
  }
  constexpr Color WithAlpha(float alpha) const { return {r, g, b, alpha}; }
  constexpr Color operator*(Color other) const { return {r * other.r, g * other.g, b * other.b, a * other.a}; }
  constexpr Color operator*(float factor) const { return {r * factor, g * factor, b * factor, a}; }
  constexpr bool operator==(const Color&) const = default;
};

constexpr Color Mix(Color from, Color to, float t) {
  return {from.r + (to.r - from.r) * t, from.g + (to.g - from.g) * t, from.b + (to.b - from.b) * t,
          from.a + (to.a - from.a) * t};
}
