// A picture in the making: straight RGBA in display space, 0 to 1, rows from the top.
#pragma once

#include <vector>

#include "Art.h"
#include "base/Color.h"

struct Canvas {
  int width = 0, height = 0;
  std::vector<Color> pixels;

  Canvas() = default;
  Canvas(int width_, int height_)
      : width(width_),
        height(height_),
        pixels(static_cast<size_t>(width_) * static_cast<size_t>(height_), Color{0, 0, 0, 0}) {}
  Color& At(int x, int y) {
    return pixels[static_cast<size_t>(y) * static_cast<size_t>(width) + static_cast<size_t>(x)];
  }
  Color At(int x, int y) const { return const_cast<Canvas*>(this)->At(x, y); }

  void Fade(float opacity);
  // Writes over what the picture has there.
  void CopyTo(Picture& picture, int left, int top) const;
  Picture ToPicture() const;
};

// `top` laid over `below`.
Color Over(Color below, Color top);
