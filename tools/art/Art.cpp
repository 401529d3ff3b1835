/*
 * Runs a drawing callback on a Cairo surface and copies the result into a Picture, turning Cairo's
 * premultiplied pixels into straight ones.
 */
#include "Art.h"

#include <cmath>

Picture Picture::Paint(int width, int height, const std::function<void(cairo_t*)>& draw) {
  cairo_surface_t* surface = cairo_image_surface_create(CAIRO_FORMAT_ARGB32, width, height);
  cairo_t* context = cairo_create(surface);
  draw(context);
  cairo_destroy(context);
  cairo_surface_flush(surface);

  Picture picture(width, height);
  const uint8_t* data = cairo_image_surface_get_data(surface);
  const int stride = cairo_image_surface_get_stride(surface);
  // Rows are found by the stride, as Cairo may pad them.
  for (int y = 0; y < height; ++y) {
    for (int x = 0; x < width; ++x) {
      const uint32_t pixel = reinterpret_cast<const uint32_t*>(data + static_cast<ptrdiff_t>(y) * stride)[x];
      const uint32_t alpha = pixel >> 24;
      const auto straight = [alpha](uint32_t part) {
        // Adding half of alpha rounds to the nearest value: part 64 at alpha 128 gives (16320 +
        // 64) / 128 = 128.
        return static_cast<uint8_t>(alpha == 0 ? 0 : ((part & 0xFF) * 255 + alpha / 2) / alpha);
      };
      uint8_t* to = picture.At(x, y);
      to[0] = straight(pixel >> 16);
      to[1] = straight(pixel >> 8);
      to[2] = straight(pixel);
      to[3] = static_cast<uint8_t>(alpha);
    }
  }
  cairo_surface_destroy(surface);
  return picture;
}
