// Reads a text with its tags (see TextLayout.h) into characters that know their glyph and their look.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "render/text/TextLayout.h"

constexpr char32_t kZeroWidthSpace = 0x200B;

struct TagLength {
  float value;
  enum Unit { Units, Em, Percent } unit;
};

// A character with all that the tags around it say.
struct TextPiece {
  TextLayout::Character character{};
  bool endsLine = false, staysInLine = false;
  bool isStruck = false;
  std::optional<Color> mark;
  std::optional<TagLength> place;  // in the line, for itself and what follows
  int link = -1;
  float inset = 0;  // in the middle of a fixed width

  bool IsSpace() const {
    return character.code == U' ' || character.code == U'\t' || character.code == kZeroWidthSpace;
  }
};

class TagReader {
 public:
  TagReader(std::string_view text, const TextStyle& style, float size);

  std::vector<TextPiece> Read();
  std::vector<std::string> links;
  // One more character, with the look that holds where the reader stands.
  TextPiece Make(char32_t code, uint32_t source) const;

 private:
  static float InUnits(TagLength length, float size);
  void Add(char32_t code, uint32_t source);
  // False when there is no tag at this place.
  bool ReadTag();
  bool Open(std::string_view name, std::string_view value);
  bool Close(std::string_view name);

  const std::string_view text_;
  const TextStyle& style_;
  const Font& font_;
  size_t at_ = 0;
  std::vector<TextPiece> pieces_;
  std::vector<float> sizes_;
  std::vector<Color> colors_, marks_;
  std::vector<TagLength> widths_;
  std::vector<int> openLinks_;
  std::optional<TagLength> place_;
  int bold_ = 0, struck_ = 0, unbroken_ = 0;
  bool inert_ = false;
};
