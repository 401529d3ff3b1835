// Words in the title face, as outlines.
#pragma once

#include <map>
#include <string>

#include "Paint.h"

struct Lettering {
  std::string text;
  float size = 0;
  Vec2 middle;                           // of its baseline
  float spacing = 0;                     // between all letters, as a share of the size
  std::map<std::string, float> kerning;  // and so much more between these two
};
JSON_RECORD(Lettering, text, size, middle, spacing, kerning)

void AddLetters(cairo_t* cairo, const Lettering& lettering);
