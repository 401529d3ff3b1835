// A line through several points, such as a rope, a ring or a course on the sea.
#pragma once

#include <vector>

#include "render/Drawable.h"

class LineRenderer : public Drawable {
 public:
  std::vector<Vec2> points;
  bool isClosed = false;
  // The points are places in the world, wherever the object is.
  bool isInWorld = true;
  // In units, from the first point to the last.
  float startWidth = 0.1f, endWidth = 0.1f;
  Color startColor, endColor;
  TexturePtr texture;  // its height lies across the line; none: plain colour
  Material material;

  Rect Bounds() const override;
  void Draw(WorldPainter& painter) const override;
};
