/*
 * Fades float pixels, lays one colour over another, and rounds a canvas to bytes for a Picture;
 * ToPicture is CopyTo into a new picture of the same size.
 */
#include "world/render/Canvas.h"

#include "base/Numbers.h"

void Canvas::Fade(float opacity) {
  for (Color& pixel : pixels) pixel.a *= opacity;
}

void Canvas::CopyTo(Picture& picture, int left, int top) const {
  // Rounds to the nearest byte: 0.5 gives 128.
  const auto byte = [](float part) { return static_cast<uint8_t>(Clamp01(part) * 255 + 0.5f); };
  for (int y = 0; y < height; ++y) {
    for (int x = 0; x < width; ++x) {
      const Color from = At(x, y);
      uint8_t* to = picture.At(left + x, top + y);
      to[3] = byte(from.a);
      // What cannot be seen must not cost bytes either.
      to[0] = to[3] ? byte(from.r) : 0;
      to[1] = to[3] ? byte(from.g) : 0;
      to[2] = to[3] ? byte(from.b) : 0;
    }
  }
}

Picture Canvas::ToPicture() const {
  Picture picture(width, height);
  CopyTo(picture, 0, 0);
  return picture;
}

Color Over(Color below, Color top) {
  const float rest = below.a * (1 - top.a), alpha = top.a + rest;
  // Two clear layers would divide by almost 0. Otherwise the division keeps the colour straight,
  // not multiplied by alpha.
  if (alpha <= 1e-6f) return below;
  return {(top.r * top.a + below.r * rest) / alpha, (top.g * top.a + below.g * rest) / alpha,
          (top.b * top.a + below.b * rest) / alpha, alpha};
}
