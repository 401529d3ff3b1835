// How the chart of the world map is drawn: the sea maps as cells, two numbers to a row, from the lower left.
#pragma once

#include "ui/UiRect.h"

struct WorldMapRestyle {
  static constexpr int kRows = 6, kColumns = 4;

  // Where a cell lies on the chart: (0, 0) is the chart's lower left corner, (1, 1) its upper right.
  static Rect Cell(int row, int column);
  // Lays an element over a part of its parent, a little smaller on each side.
  static UiRect& Place(UiRect& rect, const Rect& part, float inset = 0);
  // The chart without anything that changes.
  static void Apply(UiRect& mapPanel);
};
