// Parts of windows and of the play screen: plates laid into one another, from the outermost to the innermost.
// Borders tell how much of a piece keeps its size when the game stretches it.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "Icon.h"

// Written as a list of four numbers, or left out.
using Sides = std::vector<float>;  // left, bottom, right, top

enum class Wood { None, Along, Around };
ENUM_NAMES(Wood, None, Along, Around)
enum class Corners { Round, Hollow, Brass };
ENUM_NAMES(Corners, Round, Hollow, Brass)

struct Plate {
  std::string paint;
  float width = 0;         // what the next plate leaves of this one, on every side
  Sides more;              // … and beyond that on single ones
  float sunk = 0;          // shade that falls in from above and from the left, 0 to 1
  float hollow = 0;        // the same from all sides
  std::string light;       // along the upper edge of a raised plate, whose lower edge then has shade
  Wood wood = Wood::None;  // its grain runs along the piece, or around it like a frame
  int32_t rivets = 0;
};
JSON_RECORD(Plate, paint, width, more, sunk, hollow, light, wood, rivets)

// A small icon in the middle of a piece.
struct Sign {
  float size = 0;
  std::vector<IconShape> shapes;
};
JSON_RECORD(Sign, size, shapes)

struct Piece {
  Vec2 size;                // as shown, in interface units
  Sides border;             // none for a piece that is never stretched
  float pixelsPerUnit = 2;  // of the picture; fewer for what is shown smaller than its size
  float radius = 0;
  std::optional<float> lowerRadius;
  Corners corners = Corners::Round;
  std::vector<Plate> plates;
  std::optional<Sign> sign;
};
JSON_RECORD(Piece, size, border, pixelsPerUnit, radius, lowerRadius, corners, plates, sign)

class PiecePainter {
 public:
  explicit PiecePainter(const Palette& palette) : palette_(palette), signs_(palette, {}) {}

  // On a context scaled to interface units. Throws std::runtime_error that tells what is wrong with the
  // piece.
  void Draw(cairo_t* cairo, const Piece& piece) const;

 private:
  Palette palette_;
  IconPainter signs_;
};
