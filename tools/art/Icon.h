// Icons, goods and badges: closed shapes on a grid of 48, each of one material, all lit from the upper left,
// with ink around the whole and between the shapes. The recipes name materials and parts, so one barrel
// serves ten cannons.
#pragma once

#include <cairo.h>

#include <map>
#include <string>
#include <vector>

#include "Art.h"
#include "Paint.h"
#include "base/Color.h"
#include "base/Json.h"
#include "base/Vector.h"

struct IconShape {
  std::string part;  // a named list of shapes drawn in its place, or …
  std::string path;  // … an outline, see AddOutline
  std::string material = "engraving";
  float width = 0;      // of the line along the outline; 0 fills it
  bool blunt = false;   // the line's ends are cut, not round
  bool round = false;   // a bulging body with a highlight instead of a flat one with edges
  bool mark = false;    // engraved or painted on what lies below: no ink, no edges
  bool inlaid = false;  // edges but no ink
  float gap = 1.5f;     // ink between this shape and those below it
  float opacity = 1;
  // Where it stands: its grid's centre is moved here, after scaling, mirroring and turning (in degrees,
  // clockwise).
  Vec2 at = {24, 24};
  float scale = 1;
  float turn = 0;
  bool mirror = false;
  bool both = false;  // drawn as it is and mirrored across the upright middle line of the whole icon
  std::map<std::string, std::string> materials;  // inside the part: material → the one to use instead
};
JSON_RECORD(IconShape, part, path, material, width, blunt, round, mark, inlaid, gap, opacity, at, scale, turn,
            mirror, both, materials)

struct Icon {
  Color glow = {1, 1, 1, 0};  // a soft light behind it
  float scale = 1;
  std::vector<IconShape> shapes;
};
JSON_RECORD(Icon, glow, scale, shapes)

using IconParts = std::map<std::string, std::vector<IconShape>>;

class IconPainter {
 public:
  IconPainter(Palette palette, IconParts parts) : palette_(std::move(palette)), parts_(std::move(parts)) {}

  // On a context scaled so that 48 units are the icon's side. Throws std::runtime_error for a wrong recipe.
  void Draw(cairo_t* cairo, const Icon& icon) const;

 private:
  const std::vector<Color>& Material(const std::string& name) const;

  Palette palette_;
  IconParts parts_;
};

// A file of icons that are all painted into one folder at one size.
struct IconSheet {
  std::string folder;
  int32_t size = 256;  // of the picture, in pixels
  int32_t shown = 64;  // … on the screen
  std::map<std::string, Icon> icons;
  std::map<std::string, std::string> copies;  // further paths: each shows one of these icons too
};
JSON_RECORD(IconSheet, folder, size, shown, icons, copies)

// Paints content/art/icons/<name>.json. The parts of its icons are in content/art/icon-parts.json.
Subject IconSheetSubject(const std::string& name);
