// Small pictures that are made by formula instead of painted files.
#pragma once

#include <cmath>
#include <memory>
#include <vector>

#include "base/Color.h"
#include "base/Numbers.h"
#include "render/Texture.h"

// `paint(x, y)` gives the colour in the middle of each pixel, from the lower left corner on.
template <class Paint>
TexturePtr PaintTexture(int width, int height, Paint paint) {
  std::vector<uint8_t> pixels;
  pixels.reserve(static_cast<size_t>(width) * static_cast<size_t>(height) * 4);
  for (int y = 0; y < height; ++y) {
    for (int x = 0; x < width; ++x) {
      const Color color = paint(static_cast<float>(x) + 0.5f, static_cast<float>(y) + 0.5f);
      for (const float part : {color.r, color.g, color.b, color.a}) {
        pixels.push_back(static_cast<uint8_t>(std::lround(Clamp01(part) * 255)));
      }
    }
  }
  return std::make_shared<Texture>(width, height, std::move(pixels));
}
