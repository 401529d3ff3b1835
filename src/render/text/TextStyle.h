// How a text is set: its font, size and place in its box.
#pragma once

#include "render/text/Font.h"

enum class TextSide { Left, Center, Right };
// Glyphs: the middle of what is drawn, whatever room the line has for accents and descenders.
enum class TextHeight { Top, Middle, Bottom, Glyphs };
enum class TextOverflow { Shown, Cut, Ellipsis };

struct TextAlign {
  TextSide side = TextSide::Left;
  TextHeight height = TextHeight::Middle;
  bool operator==(const TextAlign&) const = default;
};
constexpr TextAlign kCentred = {TextSide::Center, TextHeight::Middle};

struct TextStyle {
  FontPtr font;  // none: the play screen's
  float size = 14;
  float minSize = 0;  // above 0: the largest size from here to `size` that fits
  bool bold = false;
  bool wraps = true;
  bool readsTags = true;
  // Digits of equal width, so that a running counter stands still.
  bool evenDigits = false;
  TextOverflow overflow = TextOverflow::Shown;
  TextAlign align;
  float characterSpacing = 0, lineSpacing = 0;  // in hundredths of the size

  bool operator==(const TextStyle&) const = default;
};
