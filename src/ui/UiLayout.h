// Elements that place their children, or themselves, by how much room these want. Widths are settled first,
// from the top down, then heights, so a text knows its width before it is asked for its height. Inactive
// children take no room; a switched-off group leaves everything in its place.
#pragma once

#include <array>

#include "ui/UiRect.h"

// In units, along one axis: 0 is the width, 1 the height.
struct UiSizeWish {
  float least = 0, preferred = 0;
  float flexible = 0;  // its share of what is left over
};

// Components whose content has a size: texts, pictures, groups.
struct HasSizeWish {
  virtual UiSizeWish SizeWish(int axis) const = 0;
};

// Overrides what the element's content wishes. Below 0: no word on it.
class UiLayoutItem : public Component {
 public:
  Vec2 least = {-1, -1}, preferred = {-1, -1}, flexible = {-1, -1};
  // The parent's group leaves it where it is.
  bool isIgnored = false;
};

// All that the element's components wish together.
UiSizeWish SizeWishOf(const UiRect& rect, int axis);

class UiArranger : public Component {
 public:
  UiRect& rect() const { return *object().Get<UiRect>(); }
  // For each axis: first all measure, the deepest first; then all arrange, the topmost first.
  virtual void Measure(int /*axis*/) {}
  virtual void Arrange(int /*axis*/) {}
  virtual void Finish() {}
  // An element has its own size before it places its children.
  virtual bool SizesItself() const { return false; }
};

struct UiPadding {
  float left = 0, bottom = 0, right = 0, top = 0;
  float Before(int axis) const { return axis == 0 ? left : top; }
  float Both(int axis) const { return axis == 0 ? left + right : bottom + top; }
};

// Children in a column or a row.
class UiGroup : public UiArranger, public HasSizeWish {
 public:
  enum class Direction { Column, Row };

  Direction direction = Direction::Column;
  float spacing = 0;
  UiPadding padding;
  // Where the children stand when there is room left: (0, 1) is the upper left corner.
  Vec2 alignment = {0, 1};
  // Whether the group gives its children their size, and stretches them to fill it.
  bool setsWidth = true, setsHeight = true;
  bool stretchesWidth = true, stretchesHeight = true;

  UiSizeWish SizeWish(int axis) const override { return wish_[static_cast<size_t>(axis)]; }
  void Measure(int axis) override;
  void Arrange(int axis) override;

 private:
  bool IsAlong(int axis) const { return (axis == 0) == (direction == Direction::Row); }
  UiSizeWish WishOf(const UiRect& child, int axis) const;
  void PlaceChild(UiRect& child, int axis, float start, float room) const;

  std::array<UiSizeWish, 2> wish_{};
};

// Children in cells of one size, row by row from the upper left.
class UiGrid : public UiArranger, public HasSizeWish {
 public:
  Vec2 cell = {100, 100}, spacing;
  UiPadding padding;
  int columns = 0;  // 0: as many as fit

  UiSizeWish SizeWish(int axis) const override;
  void Arrange(int axis) override;

 private:
  int Columns() const;
};

// The element takes the size that its content prefers.
class UiFitContent : public UiArranger {
 public:
  bool width = false, height = false;
  void Arrange(int axis) override;
  bool SizesItself() const override { return true; }
};

// The frame's layout, or that of one branch.
void ArrangeAll(std::vector<UiArranger*> arrangers);
