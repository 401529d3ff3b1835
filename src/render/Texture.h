// Pixels that can be drawn. They stay in memory, so code that reads or paints them needs no graphics device.
// Rows count from the bottom, like every y of the game. Alpha is not multiplied in.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

#include "base/Files.h"
#include "base/Vector.h"

class Texture {
 public:
  // One byte a pixel is for glyphs: the distance to their outline, 128 on it and more inside.
  enum class Kind { Color, Distance };
  struct Look {
    bool smooth = true;    // else every pixel shows as a square
    bool repeats = false;  // beyond its edges, else the edge goes on
    Kind kind = Kind::Color;
  };
  struct Area {
    int x = 0, y = 0, width = 0, height = 0;
  };

  // All zero: transparent, or far outside any glyph.
  Texture(int width, int height) : Texture(width, height, Look{}) {}
  Texture(int width, int height, Look look);
  // `pixels` has exactly the bytes that the size needs, else std::invalid_argument.
  Texture(int width, int height, std::vector<uint8_t> pixels)
      : Texture(width, height, std::move(pixels), Look{}) {}
  Texture(int width, int height, std::vector<uint8_t> pixels, Look look);
  // A PNG or JPEG. Its pixels are read when somebody first asks for them. Null when there is no such picture.
  static std::shared_ptr<Texture> Open(const Path& file);
  // One that came over the line, with its pixels. Look at its size first: a small file can be a huge picture.
  // Callable on a worker thread. Null when it is none.
  static std::shared_ptr<Texture> Decode(std::string_view picture);
  // As a PNG or JPEG states it. Nothing for anything else.
  static std::optional<Vec2i> SizeOf(std::string_view picture);

  int width() const { return width_; }
  int height() const { return height_; }
  // One pixel as a share of the texture.
  Vec2 PixelSize() const { return {1.0f / static_cast<float>(width_), 1.0f / static_cast<float>(height_)}; }
  Look look() const { return look_; }
  int BytesPerPixel() const { return look_.kind == Kind::Color ? 4 : 1; }

  std::span<const uint8_t> Pixels() const;
  // Nobody has asked for its pixels yet.
  bool IsInFile() const { return pixels_.empty(); }
  // Its pixels as the file has them; grey where it cannot be read. Callable on a worker thread.
  std::vector<uint8_t> ReadFile() const;
  // Replaces a part; `pixels` are its rows, one after the other.
  void Write(Area area, std::span<const uint8_t> pixels);

  // For the graphics device: what has changed since it last asked; everything at first.
  std::optional<Area> TakeChange() const;

 private:
  int width_, height_;
  Look look_;
  Path file_;  // until its pixels are read
  mutable std::vector<uint8_t> pixels_;
  mutable std::optional<Area> change_;
};

using TexturePtr = std::shared_ptr<const Texture>;
