#include "Piece.h"

#include <cmath>
#include <numbers>
#include <stdexcept>

#include "base/Random.h"

namespace {

using std::numbers::pi;

// A plate's outline. Corners stay parallel from plate to plate.
struct Outline {
  Box box;
  double radius = 0, lowerRadius = 0;
  Corners corners = Corners::Round;

  Outline Inside(const Plate& plate) const {
    Outline inner = *this;
    inner.box = box.Inside(plate.width);
    if (!plate.more.empty()) {
      const float left = plate.more[0], bottom = plate.more[1], right = plate.more[2], top = plate.more[3];
      inner.box = {inner.box.x + left, inner.box.y + top, inner.box.width - left - right,
                   inner.box.height - top - bottom};
    }
    // A hollow corner is a circle around the outer corner, so it keeps its radius.
    if (corners == Corners::Hollow) return inner;
    inner.radius = std::max(0.0, radius - plate.width);
    inner.lowerRadius = std::max(0.0, lowerRadius - plate.width);
    return inner;
  }

  Outline Moved(double right, double down) const {
    Outline moved = *this;
    moved.box = box.Moved(right, down);
    return moved;
  }

  void Trace(cairo_t* cairo) const {
    const auto [x, y, width, height] = box;
    cairo_new_path(cairo);
    if (corners != Corners::Hollow) return AddRoundedBox(cairo, x, y, width, height, radius, lowerRadius);
    cairo_arc_negative(cairo, x + width, y, radius, pi, pi / 2);
    cairo_arc_negative(cairo, x + width, y + height, radius, 1.5 * pi, pi);
    cairo_arc_negative(cairo, x, y + height, radius, 0, -pi / 2);
    cairo_arc_negative(cairo, x, y, radius, pi / 2, 0);
    cairo_close_path(cairo);
  }
};

class PlatePainter {
 public:
  PlatePainter(cairo_t* cairo, const Palette& palette) : cairo_(cairo), palette_(palette) {}

  void Lay(const Plate& plate, const Outline& outline) {
    palette_.Mix(plate.paint).Use(cairo_, outline.box);
    outline.Trace(cairo_);
    cairo_fill(cairo_);

    cairo_save(cairo_);
    outline.Trace(cairo_);
    cairo_clip(cairo_);
    if (plate.wood == Wood::Along) DrawGrain(outline.box);
    if (plate.wood == Wood::Around) DrawFrameGrain(outline.box, plate.width);
    if (!plate.light.empty()) Raise(outline, plate.light);
    if (plate.sunk > 0) Sink(outline, plate.sunk);
    if (plate.hollow > 0) Hollow(outline, plate.hollow);
    cairo_restore(cairo_);
    if (plate.rivets > 0) Rivets(outline.box, plate);
  }

 private:
  // Tints what of the current clip lies outside the outline.
  void Outside(const Outline& outline) {
    outline.Trace(cairo_);
    cairo_rectangle(cairo_, outline.box.x - 500, outline.box.y - 500, 2000, 2000);
    cairo_set_fill_rule(cairo_, CAIRO_FILL_RULE_EVEN_ODD);
    cairo_fill(cairo_);
    cairo_set_fill_rule(cairo_, CAIRO_FILL_RULE_WINDING);
  }

  Outline Grown(const Outline& outline, double sides, double below) {
    Outline grown = outline;
    grown.box = {outline.box.x - sides, outline.box.y, outline.box.width + 2 * sides,
                 outline.box.height + below};
    return grown;
  }

  void Raise(const Outline& outline, const std::string& light) {
    SetColor(cairo_, palette_.Find(light));
    Outside(Grown(outline, 2, 10).Moved(0, 1));
    SetColor(cairo_, Color::Hex(0x000000, 0.28f));
    Outside(Grown(outline, 2, 0).Moved(0, -1.6));
  }

  void Sink(const Outline& outline, float strength) {
    constexpr int steps = 5;
    SetColor(cairo_, palette_.Find("shade").WithAlpha(strength));
    for (int i = 0; i < steps; ++i) {
      Outline inner = outline.Moved(i * 0.7, i * 1.1 + 0.6);
      inner.box.width += 20;
      inner.box.height += 20;
      Outside(inner);
    }
  }

  void Hollow(const Outline& outline, float strength) {
    constexpr int steps = 6;
    for (int i = 0; i < steps; ++i) {
      const Plate rim = {.paint = {}, .width = static_cast<float>(i + 1)};
      SetColor(cairo_, palette_.Find("shade").WithAlpha(strength / steps));
      Outside(outline.Inside(rim));
    }
  }

  // Lines as long as the box, so that stretching the piece never shows.
  void DrawGrain(Box box) {
    Random chance(7);
    const Color light = palette_.Find("grainLight"), dark = palette_.Find("grainDark");
    for (double y = 0; y < box.height;) {
      const float thickness = chance.Range(0.5f, 1.6f);
      const Color color = chance.Chance(0.42f) ? light : dark;
      SetColor(cairo_, color.WithAlpha(color.a * chance.Unit()));
      cairo_rectangle(cairo_, box.x, box.y + y, box.width, std::min<double>(thickness, box.height - y));
      cairo_fill(cairo_);
      y += thickness + chance.Range(0, 1.2f);
    }
  }

  // Four boards, mitred at the corners; the lower and right ones lie in the shade.
  void DrawFrameGrain(Box box, double thickness) {
    const double middleX = box.x + box.width / 2, middleY = box.y + box.height / 2;
    for (int side = 0; side < 4; ++side) {
      const bool upright = side % 2 == 1;
      const double length = upright ? box.height : box.width, across = upright ? box.width : box.height;
      cairo_save(cairo_);
      cairo_translate(cairo_, middleX, middleY);
      cairo_rotate(cairo_, side * pi / 2);
      cairo_translate(cairo_, -length / 2, -across / 2);
      cairo_move_to(cairo_, 0, 0);
      cairo_line_to(cairo_, length, 0);
      cairo_line_to(cairo_, length - thickness, thickness);
      cairo_line_to(cairo_, thickness, thickness);
      cairo_clip(cairo_);
      if (side == 1 || side == 2) {
        SetColor(cairo_, palette_.Find("shade").WithAlpha(0.22f));
        cairo_paint(cairo_);
      }
      DrawGrain({0, 0, length, thickness});
      cairo_restore(cairo_);
    }
  }

  void Rivets(Box box, const Plate& plate) {
    const double distance = box.width / 2 - plate.width / 2, size = plate.width * 0.24;
    for (int i = 0; i < plate.rivets; ++i) {
      const double angle = 2 * pi * (i + 0.5) / plate.rivets;
      const double x = box.x + box.width / 2 + distance * std::cos(angle);
      const double y = box.y + box.height / 2 + distance * std::sin(angle);
      Dot(x + 0.25, y + 0.35, size * 1.15, palette_.Find("brass0@0.75"));
      Dot(x, y, size, palette_.Find("brass5"));
    }
  }

  void Dot(double x, double y, double radius, Color color) {
    SetColor(cairo_, color);
    cairo_new_path(cairo_);
    cairo_arc(cairo_, x, y, radius, 0, 2 * pi);
    cairo_fill(cairo_);
  }

  cairo_t* cairo_;
  const Palette& palette_;
};

// The flush corner of a sea chest, 18 long, with its screw; drawn in the upper left.
void DrawBrassCorner(cairo_t* cairo, const Palette& palette, const std::string& brass) {
  const char* plate = "M1 18 V5.5 A4.5 4.5 0 0 1 5.5 1 H18 V6.2 C11.2 6.2 6.2 11.2 6.2 18 Z";
  AddOutline(cairo, plate);
  palette.Mix("ink@0.9").Stroke(cairo, 1.6);
  Fill(cairo, {plate, brass}, palette);
  Fill(cairo, {"circle 5.5 5.5 2.1", "brass0@0.8"}, palette);
  Fill(cairo, {"circle 5.5 5.5 1.6", "screw"}, palette);
  AddOutline(cairo, "M4.6 4.8 L6.4 6.2");
  palette.Mix("brass0").Stroke(cairo, 0.55);
}

void DrawBrassCorners(cairo_t* cairo, Vec2 size, const Palette& palette) {
  for (const bool right : {false, true}) {
    for (const bool below : {false, true}) {
      cairo_save(cairo);
      cairo_translate(cairo, right ? size.x : 0, below ? size.y : 0);
      cairo_scale(cairo, right ? -1 : 1, below ? -1 : 1);
      DrawBrassCorner(cairo, palette,
                      right && below   ? "cornerFar"
                      : right || below ? "cornerSide"
                                       : "cornerLit");
      cairo_restore(cairo);
    }
  }
}

void Check(const Sides& sides, const char* name) {
  if (!sides.empty() && sides.size() != 4) {
    throw std::runtime_error(std::string(name) + ": expected left, bottom, right and top");
  }
}

}  // namespace

void PiecePainter::Draw(cairo_t* cairo, const Piece& piece) const {
  Check(piece.border, "border");
  PlatePainter painter(cairo, palette_);
  Outline outline = {{0, 0, piece.size.x, piece.size.y},
                     piece.radius,
                     piece.lowerRadius.value_or(piece.radius),
                     piece.corners};
  for (const Plate& plate : piece.plates) {
    Check(plate.more, "more");
    painter.Lay(plate, outline);
    outline = outline.Inside(plate);
  }
  if (piece.corners == Corners::Brass) DrawBrassCorners(cairo, piece.size, palette_);
  if (piece.sign) {
    const double size = piece.sign->size;
    cairo_translate(cairo, (piece.size.x - size) / 2, (piece.size.y - size) / 2);
    cairo_scale(cairo, size / 48, size / 48);
    signs_.Draw(cairo, {.shapes = piece.sign->shapes});
  }
}
