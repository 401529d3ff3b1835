// A text. Set the members as you like; measures are right at once.
//
//   label.text = "Şimşek Ömer";
//   label.style.size = 17;
//
// What a player wrote goes through WithoutTags, or style.readsTags is off.
#pragma once

#include "render/text/TextLayout.h"
#include "ui/UiGraphic.h"
#include "ui/UiLayout.h"

class UiLabel : public UiGraphic, public HasSizeWish {
 public:
  std::string text;
  TextStyle style;
  std::optional<Color> lowerColor;  // a gradient from `color` down to this
  float outlineWidth = 0;
  Color outline = {0, 0, 0, 1};
  Vec2 shadowOffset;
  Color shadow = {0, 0, 0, 0};

  // In one line per line break, or wrapped at a width.
  Vec2 PreferredSize() const;
  float PreferredHeight(float width) const;
  // Places count from the rectangle's lower left corner.
  const TextLayout& Layout() const;
  // What is drawn, around the pivot.
  Rect DrawnArea() const;

  // For points of the screen.
  const std::string* LinkAt(Vec2 pixel) const { return Layout().LinkAt(FromPixel(pixel)); }
  int CharacterNear(Vec2 pixel) const { return Layout().CharacterNear(FromPixel(pixel)); }

  UiSizeWish SizeWish(int axis) const override;
  Rect Extent(const Rect& area) const override;
  void Draw(const UiPainter& painter) const override;
  std::string Describe() const override;

 private:
  // An answer, and what was asked.
  template <class Answer>
  struct Kept {
    std::string text;
    TextStyle style;
    Vec2 box = {-1, -1};
    Answer answer;
  };
  template <class Answer, class Make>
  const Answer& Keep(Kept<Answer>& kept, Vec2 box, Make make) const;
  const TextLayout& LayoutIn(Vec2 size) const;
  Vec2 FromPixel(Vec2 pixel) const { return rect().FromScreen(pixel) - rect().Area().min; }

  mutable Kept<TextLayout> layout_;
  mutable Kept<Vec2> preferred_, wrapped_;
};
