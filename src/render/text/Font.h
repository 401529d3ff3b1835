// A typeface that comes with the program. Its measures need no device and are the same on every machine; a
// glyph's picture is made when it is first drawn. All measures are in em: times the text's size they are
// units.
//
//   FontPtr font = Fonts::Load("HudV2/Fonts/HudFont SDF");   // with ".otf", and " Bold.otf" if there is one
#pragma once

#include <memory>
#include <optional>
#include <string_view>

#include "base/Vector.h"
#include "render/Texture.h"

class FontFace;

// The distances to a glyph's outline, in a texture that many glyphs share.
struct GlyphPicture {
  TexturePtr texture;
  Rect area;   // as shares of the texture
  Rect place;  // the same rectangle from the pen on the base line
};

struct Glyph {
  char32_t character = 0;
  float advance = 0;
  Rect ink;  // around the outline, from the pen on the base line; empty for a blank
  FontFace* face = nullptr;

  bool IsBlank() const { return ink.max.x <= ink.min.x; }
  const GlyphPicture& Picture() const;

 private:
  mutable std::optional<GlyphPicture> picture_;
};

class Font {
 public:
  // How far the distances reach: a texel is 0 that far outside the outline, and 255 that far inside.
  static constexpr float kReach = 6.0f / 48;

  Font(FontFace& regular, FontFace& bold) : regular_(regular), bold_(bold) {}

  // A character that the font lacks comes from the play screen's font, else from the one with all signs; if
  // that lacks it too, it is a box.
  const Glyph& Find(char32_t character, bool bold) const;
  bool Has(char32_t character, bool bold) const;
  // What to add to the advance of `left`.
  static float Kerning(const Glyph& left, const Glyph& right);

  // From the base line.
  float Ascent() const;
  float Descent() const;

 private:
  FontFace& regular_;
  FontFace& bold_;
};

using FontPtr = std::shared_ptr<const Font>;

class Fonts {
 public:
  static constexpr std::string_view kText = "HudV2/Fonts/HudFont SDF";
  static constexpr std::string_view kTitles = "HudV2/Fonts/TitleFont SDF";
  static constexpr std::string_view kSigns =
      "HudV2/Fonts/Signs";  // for the little pictures that people write

  // Null when there is no such font.
  static FontPtr Load(std::string_view path);
  // The play screen's. Without its file every character is a box, and the log says so once.
  static const FontPtr& Default();
};
