// What every flat picture is drawn with: colours, gradients, outlines from text. Points are in whatever grid
// the caller has scaled the context to; x is right, y is down.
#pragma once

#include <cairo.h>

#include <string_view>
#include <vector>

#include "base/Color.h"
#include "base/Vector.h"

struct ColorStop {
  double at;  // 0 … 1
  Color color;
};

void SetColor(cairo_t* cairo, Color color);
void SetLinearGradient(cairo_t* cairo, Vec2 from, Vec2 to, const std::vector<ColorStop>& stops);
// Brightest at `focus`, which may lie off the centre.
void SetRadialGradient(cairo_t* cairo, Vec2 focus, Vec2 center, double radius,
                       const std::vector<ColorStop>& stops);

void AddRoundedBox(cairo_t* cairo, double x, double y, double width, double height, double radius);
void AddRoundedBox(cairo_t* cairo, double x, double y, double width, double height, double upperRadius,
                   double lowerRadius);

// Adds an outline written as in SVG (M L H V C S Q A Z, small letters relative), mixed with whole figures:
//   circle x y radius            ellipse x y radiusX radiusY        box x y width height cornerRadius
//   star x y outer inner points  polygon x y radius corners         gear x y outer inner teeth
//   rays x y inner outer count
//   number x y height digits     (x, y is its middle; lines for a pen, not areas to fill)
// Stars and polygons have a point at the top. Throws std::runtime_error with the word that it cannot read.
void AddOutline(cairo_t* cairo, std::string_view outline);
