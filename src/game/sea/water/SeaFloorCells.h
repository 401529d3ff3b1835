// The floor of the sea lies in cells. What a cell holds follows from its place alone, so it looks the same
// for everybody and every time. Whatever lies there takes on the colour of the water over it.
#pragma once

#include <cmath>
#include <optional>
#include <vector>

#include "base/Color.h"
#include "base/Vector.h"
#include "render/SpriteRenderer.h"

class SeaFloorCells {
 public:
  // Calls `visit(x, y)` for all cells of that size which touch an area.
  template <class Visit>
  static void Within(const Rect& area, float size, const Visit& visit) {
    const auto cell = [size](float place) { return static_cast<int32_t>(std::floor(place / size)); };
    for (int32_t y = cell(area.min.y); y <= cell(area.max.y); ++y)
      for (int32_t x = cell(area.min.x); x <= cell(area.max.x); ++x) visit(x, y);
  }

  // Whenever there may be other seas.
  void FindSeas();
  // Each frame: maps are laid out after they were made.
  void Refresh();
  // Around all of it.
  Rect Bounds() const;
  // None where there is no sea, and before its colour is known.
  std::optional<Color> WaterAt(Vec2 place) const;

 private:
  struct Sea {
    Ref<SpriteRenderer> picture;
    Rect area;
  };
  std::vector<Sea> seas_;
};
