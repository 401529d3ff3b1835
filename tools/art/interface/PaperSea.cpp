#include "PaperSea.h"

#include <cmath>
#include <numbers>

namespace {

using std::numbers::pi;

// Sharp crests and round troughs, no two alike, because three slower waves bend, raise and lift the row.
double SurfaceAt(const WaveRow& row, double x, double time) {
  const double turn = 2 * pi * time, length = row.length, shift = row.shift;
  const double bent = x + 0.28 * length * std::sin(x / (2.3 * length) + 1.7 * shift + turn);
  const double height = row.height * (0.7 + 0.3 * std::sin(x / (1.55 * length) + 3 * shift + turn));
  const double crest = 1 - 2 * std::pow(std::abs(std::sin(pi * bent / length + shift + turn / 2)), 0.75);
  return -height * crest + 0.5 * row.height * std::sin(x / (3.7 * length) + shift + turn);
}

void TraceWaves(cairo_t* cairo, const WaveRow& row, Box sea, double time, double lower, double flatter) {
  cairo_new_path(cairo);
  for (double x = sea.x; x < sea.x + sea.width + 2; x += 2) {
    cairo_line_to(cairo, x, row.y + lower + flatter * SurfaceAt(row, x, time));
  }
  cairo_line_to(cairo, sea.x + sea.width + 2, sea.y + sea.height);
  cairo_line_to(cairo, sea.x, sea.y + sea.height);
  cairo_close_path(cairo);
}

class ShipPainter {
 public:
  ShipPainter(cairo_t* cairo, const ShipColors& colors, const Palette& palette)
      : cairo_(cairo), colors_(colors), palette_(palette) {}

  void Spar(double x1, double y1, double x2, double y2, double width) {
    cairo_new_path(cairo_);
    cairo_move_to(cairo_, x1, y1);
    cairo_line_to(cairo_, x2, y2);
    SetColor(cairo_, palette_.Find(colors_.spars));
    cairo_set_line_width(cairo_, width);
    cairo_stroke(cairo_);
  }

  void Rigging(const std::string& lines) {
    AddOutline(cairo_, lines);
    SetColor(cairo_, palette_.Find(colors_.spars).WithAlpha(0.7f));
    cairo_set_line_width(cairo_, 1);
    cairo_stroke(cairo_);
  }

  // The wind blows every sail to the left.
  void SquareSail(double x, const ProfileSail& sail) {
    constexpr double belly = 11;
    const double head = sail.head / 2, foot = sail.foot / 2, top = sail.y, bottom = sail.y + sail.height;
    const double upper = top + 0.3 * sail.height, lower = top + 0.7 * sail.height;
    cairo_new_path(cairo_);
    cairo_move_to(cairo_, x + head, top);
    cairo_line_to(cairo_, x - head, top);
    cairo_curve_to(cairo_, x - head - belly, upper, x - foot - belly, lower, x - foot, bottom);
    cairo_curve_to(cairo_, x - 0.4 * foot, bottom - 0.7 * belly, x + 0.4 * foot, bottom - 0.7 * belly,
                   x + foot, bottom);
    cairo_curve_to(cairo_, x + foot - 0.9 * belly, lower, x + head - 0.9 * belly, upper, x + head, top);
    cairo_close_path(cairo_);
    Cloth();
    Spar(x - head - 6, top, x + head + 6, top, 3.2);
  }

  void Staysail(const std::string& outline) {
    cairo_new_path(cairo_);
    AddOutline(cairo_, outline);
    Cloth();
  }

  void Flag(double x, double top, double length) {
    Spar(x, top - 14, x, top, 2.5);
    cairo_new_path(cairo_);
    cairo_move_to(cairo_, x, top - 15);
    cairo_curve_to(cairo_, x - 0.4 * length, top - 21, x - 0.6 * length, top - 9, x - length, top - 14);
    cairo_curve_to(cairo_, x - 0.6 * length, top - 3, x - 0.4 * length, top - 9, x, top - 4);
    cairo_close_path(cairo_);
    palette_.Mix(colors_.flag).Fill(cairo_);
  }

  void Hull(const ShipProfile& ship) {
    cairo_new_path(cairo_);
    AddOutline(cairo_, ship.hull);
    palette_.Mix(colors_.hull).Fill(cairo_);
    AddOutline(cairo_, ship.stripe);
    SetColor(cairo_, palette_.Find(colors_.stripe));
    cairo_set_line_width(cairo_, 2.6);
    cairo_stroke(cairo_);
    AddOutline(cairo_, ship.windows);
    palette_.Mix(colors_.windows).Fill(cairo_);
  }

 private:
  // The current path, with light along its inner edge.
  void Cloth() {
    cairo_path_t* outline = cairo_copy_path(cairo_);
    palette_.Mix(colors_.sails).Fill(cairo_);
    cairo_save(cairo_);
    cairo_append_path(cairo_, outline);
    cairo_clip_preserve(cairo_);
    palette_.Mix(colors_.light).Stroke(cairo_, 2.6);
    cairo_restore(cairo_);
    cairo_path_destroy(outline);
  }

  cairo_t* cairo_;
  const ShipColors& colors_;
  const Palette& palette_;
};

}  // namespace

void DrawWaves(cairo_t* cairo, const WaveRow& row, Box sea, const Palette& palette, double time) {
  // Every row lies on the one behind it and throws its shadow there.
  const Color shadow = palette.Find("shade").WithAlpha(0.05f);
  for (const double above : {0.9, 0.6, 0.35, 0.15}) {
    TraceWaves(cairo, row, sea, time, -above * row.height, 1);
    SetColor(cairo, shadow);
    cairo_fill(cairo);
  }
  TraceWaves(cairo, row, sea, time, 0, 1);
  palette.Mix(row.edge).Fill(cairo);
  TraceWaves(cairo, row, sea, time, row.lip, 0.86);
  palette.Mix(row.water).Fill(cairo);
}

void DrawShip(cairo_t* cairo, const ShipProfile& ship, const ShipColors& colors, const Palette& palette) {
  ShipPainter painter(cairo, colors, palette);
  cairo_save(cairo);
  cairo_set_line_cap(cairo, CAIRO_LINE_CAP_ROUND);
  for (const ProfileMast& mast : ship.masts) painter.Spar(mast.x, mast.top, mast.x, mast.foot, 5);
  painter.Rigging(ship.rigging);
  for (const ProfileMast& mast : ship.masts) {
    for (const ProfileSail& sail : mast.sails) painter.SquareSail(mast.x, sail);
    painter.Flag(mast.x, mast.top, mast.flag);
  }
  for (const std::string& sail : ship.staysails) painter.Staysail(sail);
  painter.Hull(ship);
  cairo_restore(cairo);
}
