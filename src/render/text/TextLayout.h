// Where every glyph of a text lies, for labels of the interface and names on the sea. Needs no device.
//
// Tags, nested as one likes; what is no tag prints as it stands:
//   <b> <s> <nobr>                        bold, struck through, not broken into lines
//   <size=80%> <size=14>                  of the text's size, or in units
//   <color=#RRGGBB> <color=yellow>        also with alpha: #RRGGBBAA
//   <mark=#RRGGBBAA>                      a bar behind the text
//   <link="id">                           see LinkAt
//   <mspace=0.6em> <pos=40%>              every character that wide; go on at this place of the line
//   <noparse>                             prints everything up to </noparse> as it stands
// Text that a player wrote goes through WithoutTags first.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/Color.h"
#include "base/Vector.h"
#include "render/DrawList.h"
#include "render/Placement.h"
#include "render/text/TextStyle.h"

struct TextLayout {
  // Characters in the order of the text, without tags and line breaks. Places count from the box's lower left
  // corner.
  struct Character {
    char32_t code;
    uint32_t source;  // where it begins in the source text, in bytes
    const Glyph* glyph;
    Vec2 pen;
    float size;
    float advance;
    uint32_t line;
    std::optional<Color> color;
  };
  struct Line {
    uint32_t first, count;  // characters
    float top, bottom, left, right;
  };
  struct Bar {
    Rect area;
    Color color;
    bool isBehind;  // a mark, else a stroke through the text
    bool hasTextColor;
  };
  struct Link {
    std::string id;
    uint32_t first, count;  // characters
  };

  std::vector<Character> characters;
  std::vector<Line> lines;
  std::vector<Bar> bars;
  std::vector<Link> links;
  Vec2 size;           // of the whole text
  float textSize = 0;  // the one that was used
  bool isShortened = false;

  // What is drawn, without the room around it.
  Rect Ink() const;
  // The id under a point; null when there is none.
  const std::string* LinkAt(Vec2 point) const;
  // The character nearest to a point, −1 without any.
  int CharacterNear(Vec2 point) const;
  // The place between two characters that is nearest: 0 to the number of characters.
  int CaretNear(Vec2 point) const;
  // A line as high as the text there, before character `index`.
  Rect CaretPlace(int index) const;
};

TextLayout LayOutText(std::string_view text, const TextStyle& style, Vec2 box);

// The room that a text wants, in one line or wrapped at a width. A minimum size is ignored.
Vec2 MeasureText(std::string_view text, const TextStyle& style, std::optional<float> width = {});

// How a text is painted, beside its layout.
struct TextPaint {
  Color color;
  std::optional<Color> lowerColor;  // for a gradient from top to bottom
  float outlineWidth = 0;           // in units
  Color outline = {0, 0, 0, 1};
  Vec2 shadowOffset;  // in units; y is up
  Color shadow = {0, 0, 0, 0};
  // Each line stands on a whole pixel, which makes small texts crisp. Not for texts that glide.
  bool standsOnPixels = false;
};

// Adds the text to the picture; `tint` is multiplied into all colours.
void DrawText(DrawList& list, const DrawOrder& order, const TextLayout& layout, const TextPaint& paint,
              const Placement& toPixels, Color tint = {}, const std::optional<Rect>& clip = {},
              std::string_view label = {});

// Prints as the player wrote it, whatever tags it holds.
std::string WithoutTags(std::string_view text);
