// A chart as a picture: water by its distance from land, the outlines of islands, the coordinates, and
// routes.
#pragma once

#include <cairo.h>

#include <array>

#include "base/Files.h"
#include "common/maps/OnlineSeaMap.h"
#include "common/maps/navigation/SeaNavGrid.h"

class MapPicture {
 public:
  static constexpr double kScale = 8, kMargin = 28;

  explicit MapPicture(const Rect& bounds)
      : bounds_(bounds),
        surface_(cairo_image_surface_create(CAIRO_FORMAT_RGB24,
                                            static_cast<int>(bounds.Width() * kScale + 2 * kMargin),
                                            static_cast<int>(bounds.Height() * kScale + 2 * kMargin))),
        pen_(cairo_create(surface_)) {
    cairo_set_source_rgb(pen_, 0.96, 0.95, 0.9);
    cairo_paint(pen_);
  }
  ~MapPicture() {
    cairo_destroy(pen_);
    cairo_surface_destroy(surface_);
  }
  MapPicture(const MapPicture&) = delete;

  // Darker where a hull cannot be, in steps by the distance from land, and red where no ship can get to.
  void DrawGrid(const SeaNavGrid& grid, int32_t harbour) {
    for (int32_t point = 0; point < grid.Width() * grid.Height(); ++point) {
      const int clearance = grid.Clearance(point);
      const double light = clearance == 0 ? 0.35 : 0.6 + 0.35 * std::min(clearance, 24) / 24;
      const bool isLost = clearance >= SeaNavGrid::ClearanceSafe && !grid.SameComponentAt(point, harbour, 2);
      cairo_set_source_rgb(pen_, isLost ? 1 : light * 0.55, light * 0.85, light);
      const Vec2 at = grid.NodeToWorld(point);
      const double size = SeaNavGrid::Spacing * kScale;
      cairo_rectangle(pen_, X(at) - size / 2, Y(at) - size / 2, size + 0.5, size + 0.5);
      cairo_fill(pen_);
    }
  }

  void DrawIsland(const std::vector<Vec2>& outline, const std::vector<Vec2>& towers) {
    for (const Vec2 point : outline) cairo_line_to(pen_, X(point), Y(point));
    cairo_close_path(pen_);
    cairo_set_source_rgb(pen_, 0.9, 0.8, 0.55);
    cairo_fill(pen_);
    for (size_t i = 0; i < towers.size(); ++i) {
      cairo_set_source_rgb(pen_, i % 2 == 0 ? 0.8 : 0.2, 0.1, 0.15);
      cairo_arc(pen_, X(towers[i]), Y(towers[i]), 4, 0, 7);
      cairo_fill(pen_);
    }
  }

  void DrawRoute(Vec2 from, const std::vector<Vec2>& route, int number) {
    constexpr std::array<std::array<double, 3>, 6> kColors = {{{0.8, 0.1, 0.1},
                                                               {0.1, 0.4, 0.1},
                                                               {0.5, 0.1, 0.6},
                                                               {0.1, 0.1, 0.5},
                                                               {0.6, 0.35, 0},
                                                               {0.1, 0.1, 0.1}}};
    const auto& [red, green, blue] = kColors[static_cast<size_t>(number) % kColors.size()];
    cairo_set_source_rgb(pen_, red, green, blue);
    cairo_set_line_width(pen_, 1.6);
    cairo_move_to(pen_, X(from), Y(from));
    for (const Vec2 point : route) cairo_line_to(pen_, X(point), Y(point));
    cairo_stroke(pen_);
    cairo_arc(pen_, X(from), Y(from), 4, 0, 7);
    cairo_fill(pen_);
  }

  void DrawCoordinates(const OnlineSeaMap& map) {
    cairo_set_line_width(pen_, 0.4);
    cairo_set_font_size(pen_, 11);
    const auto line = [&](Vec2 from, Vec2 to, const std::string& label, double dx, double dy) {
      cairo_set_source_rgba(pen_, 0, 0, 0, 0.5);
      cairo_move_to(pen_, X(from), Y(from));
      cairo_line_to(pen_, X(to), Y(to));
      cairo_stroke(pen_);
      cairo_move_to(pen_, X(from) + dx, Y(from) + dy);
      cairo_show_text(pen_, label.c_str());
    };
    for (int32_t column = map.minColumn; column <= map.maxColumn; column += 5) {
      const float x = map.GetWorldXForColumn(column);
      line({x, bounds_.max.y}, {x, bounds_.min.y}, std::to_string(column), 2, -6);
    }
    for (int32_t row = 0; row < map.GetRowCount(); row += 5) {
      const float y = map.GetWorldYForRowIndex(row);
      if (y <= bounds_.max.y)
        line({bounds_.min.x, y}, {bounds_.max.x, y}, OnlineSeaMap::IndexToRow(row), -22, 12);
    }
  }

  void Save(const Path& file) { cairo_surface_write_to_png(surface_, file.c_str()); }

 private:
  double X(Vec2 point) const { return kMargin + (point.x - bounds_.min.x) * kScale; }
  double Y(Vec2 point) const { return kMargin + (bounds_.max.y - point.y) * kScale; }

  Rect bounds_;
  cairo_surface_t* surface_;
  cairo_t* pen_;
};
