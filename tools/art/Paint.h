// Colours and gradients for everything flat, written as texts that a designer can read and change:
//
//   "ink"                                  a colour of the palette, or a paint that it names
//   "#5C86C0"  "ink@0.9"                   any colour, and one that covers nine tenths
//   "down #14274A, #10203D 40%, #0C1931"   a gradient over the painted thing, with places where they matter
//
// Gradients run down, right, diagonal (to the far corner), slanting (down, and half as far to the right) or
// rising (from the lower left to the upper right); a glow runs from the middle outwards, a ball from its lit
// upper left to its rim.
#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "Drawing.h"
#include "base/Json.h"

struct Box {
  double x = 0, y = 0, width = 0, height = 0;

  Box Inside(double by) const { return {x + by, y + by, width - 2 * by, height - 2 * by}; }
  Box Moved(double right, double down) const { return {x + right, y + down, width, height}; }
};

enum class Gradient { Plain, Down, Right, Diagonal, Slanting, Rising, Glow, Ball };

struct Paint {
  Gradient gradient = Gradient::Plain;
  std::vector<ColorStop> stops;

  // What the context draws next has this paint, spread over the box.
  void Use(cairo_t* cairo, Box over) const;
  // The current path, with the paint spread over its own extents.
  void Fill(cairo_t* cairo) const;
  void Stroke(cairo_t* cairo, double width) const;
};

// content/art/palette.json
struct Palette {
  std::map<std::string, Color> colors;
  std::map<std::string, std::string> paints;
  // What the shapes of icons are made of: four tones from the light of the upper left to the shade.
  std::map<std::string, std::vector<Color>> materials;

  // Both throw std::runtime_error for a text that is no paint or no colour.
  Paint Mix(std::string_view paint) const;
  Color Find(std::string_view color) const;
};
JSON_RECORD(Palette, colors, paints, materials)

struct PaintedOutline {
  std::string path;  // see AddOutline
  std::string paint;
};
JSON_RECORD(PaintedOutline, path, paint)

void Fill(cairo_t* cairo, const PaintedOutline& outline, const Palette& palette);
