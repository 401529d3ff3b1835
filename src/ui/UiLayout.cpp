#include "ui/UiLayout.h"

#include <algorithm>

#include "base/Numbers.h"

namespace {

float& Along(Vec2& vector, int axis) {
  return axis == 0 ? vector.x : vector.y;
}
float Along(const Vec2& vector, int axis) {
  return axis == 0 ? vector.x : vector.y;
}

std::vector<UiRect*> ArrangedChildren(const Object& object) {
  std::vector<UiRect*> children;
  for (const auto& child : object.children()) {
    if (!child->IsActiveSelf()) continue;
    UiRect* rect = child->Get<UiRect>();
    const auto* item = child->Get<UiLayoutItem>();
    if (rect && !(item && item->IsEnabled() && item->isIgnored)) children.push_back(rect);
  }
  return children;
}

// `start` counts from the parent's left or upper edge.
void Move(UiRect& child, int axis, float start, float size) {
  const float edge = axis == 0 ? 0 : 1;
  Along(child.anchorMin, axis) = Along(child.anchorMax, axis) = edge;
  Along(child.sizeDelta, axis) = size;
  const float pivot = Along(child.pivot, axis);
  Along(child.anchoredPosition, axis) = axis == 0 ? start + size * pivot : -start - size * (1 - pivot);
}

}  // namespace

UiSizeWish SizeWishOf(const UiRect& rect, int axis) {
  UiSizeWish wish;
  const UiLayoutItem* item = nullptr;
  for (const auto& component : rect.object().components()) {
    if (!component->IsEnabled()) continue;
    if (const auto* content = CastComponent<HasSizeWish>(component.get())) {
      const UiSizeWish own = content->SizeWish(axis);
      wish = {std::max(wish.least, own.least), std::max(wish.preferred, own.preferred),
              std::max(wish.flexible, own.flexible)};
    }
    if (const auto* found = CastComponent<UiLayoutItem>(component.get())) item = found;
  }
  if (item) {
    const auto override = [axis](float& value, const Vec2& said) {
      if (Along(said, axis) >= 0) value = Along(said, axis);
    };
    override(wish.least, item->least);
    override(wish.preferred, item->preferred);
    override(wish.flexible, item->flexible);
  }
  wish.preferred = std::max(wish.preferred, wish.least);
  return wish;
}

// ---- Column and row

UiSizeWish UiGroup::WishOf(const UiRect& child, int axis) const {
  const bool sets = axis == 0 ? setsWidth : setsHeight,
             stretches = axis == 0 ? stretchesWidth : stretchesHeight;
  UiSizeWish wish;
  if (sets)
    wish = SizeWishOf(child, axis);
  else
    wish.least = wish.preferred = Along(child.sizeDelta, axis);
  if (stretches) wish.flexible = std::max(wish.flexible, 1.0f);
  return wish;
}

void UiGroup::Measure(int axis) {
  UiSizeWish& all = wish_[static_cast<size_t>(axis)];
  all = {};
  const std::vector<UiRect*> children = ArrangedChildren(object());
  for (const UiRect* child : children) {
    const UiSizeWish wish = WishOf(*child, axis);
    if (IsAlong(axis)) {
      all = {all.least + wish.least, all.preferred + wish.preferred, all.flexible + wish.flexible};
    } else {
      all = {std::max(all.least, wish.least), std::max(all.preferred, wish.preferred),
             std::max(all.flexible, wish.flexible)};
    }
  }
  const float gaps =
      IsAlong(axis) && !children.empty() ? spacing * static_cast<float>(children.size() - 1) : 0;
  all.least += padding.Both(axis) + gaps;
  all.preferred += padding.Both(axis) + gaps;
}

void UiGroup::PlaceChild(UiRect& child, int axis, float start, float room) const {
  if (axis == 0 ? setsWidth : setsHeight) return Move(child, axis, start, room);
  const float size = Along(child.sizeDelta, axis);
  const float share = axis == 0 ? alignment.x : 1 - alignment.y;
  Move(child, axis, start + (room - size) * share, size);
}

void UiGroup::Arrange(int axis) {
  const float size = Along(rect().Size(), axis);
  const float share = axis == 0 ? alignment.x : 1 - alignment.y;
  const std::vector<UiRect*> children = ArrangedChildren(object());
  if (!IsAlong(axis)) {
    const float inner = size - padding.Both(axis);
    for (UiRect* child : children) {
      const UiSizeWish wish = WishOf(*child, axis);
      const float room =
          std::clamp(inner, wish.least, std::max(wish.least, wish.flexible > 0 ? size : wish.preferred));
      PlaceChild(*child, axis, padding.Before(axis) + (inner - room) * share, room);
    }
    return;
  }
  const UiSizeWish& all = wish_[static_cast<size_t>(axis)];
  const float surplus = std::max(0.0f, size - all.preferred);
  const float stretch = all.flexible > 0 ? surplus / all.flexible : 0;
  // With too little room, everybody gives up the same part of what lies above the least.
  const float generosity =
      all.preferred > all.least ? Clamp01((size - all.least) / (all.preferred - all.least)) : 1;
  float start = padding.Before(axis) + (all.flexible > 0 ? 0 : surplus * share);
  for (UiRect* child : children) {
    const UiSizeWish wish = WishOf(*child, axis);
    const float room = wish.least + (wish.preferred - wish.least) * generosity + wish.flexible * stretch;
    PlaceChild(*child, axis, start, room);
    start += room + spacing;
  }
}

// ---- Grid

int UiGrid::Columns() const {
  if (columns > 0) return columns;
  const float room = rect().Size().x - padding.Both(0) + spacing.x + 0.001f;
  return std::max(1, static_cast<int>(room / std::max(cell.x + spacing.x, 1.0f)));
}

UiSizeWish UiGrid::SizeWish(int axis) const {
  const auto count = static_cast<int>(ArrangedChildren(object()).size());
  const int across = axis == 0 && columns == 0 ? count : std::min(Columns(), std::max(count, 1));
  const int cells = axis == 0 ? across : (count + Columns() - 1) / Columns();
  const float size = static_cast<float>(cells) * (Along(cell, axis) + Along(spacing, axis)) -
                     (cells > 0 ? Along(spacing, axis) : 0);
  // One column is enough when the width decides their number.
  const float least = axis == 0 && columns == 0 ? cell.x : size;
  return {least + padding.Both(axis), size + padding.Both(axis), 0};
}

void UiGrid::Arrange(int axis) {
  const int across = Columns();
  int place = 0;
  for (UiRect* child : ArrangedChildren(object())) {
    const int at = axis == 0 ? place % across : place / across;
    ++place;
    Move(*child, axis,
         padding.Before(axis) + static_cast<float>(at) * (Along(cell, axis) + Along(spacing, axis)),
         Along(cell, axis));
  }
}

// ---- The element's own size

void UiFitContent::Arrange(int axis) {
  if (!(axis == 0 ? width : height)) return;
  Vec2 size = rect().Size();
  Along(size, axis) = SizeWishOf(rect(), axis).preferred;
  rect().SetSize(size);
}

// ---- All together

void ArrangeAll(std::vector<UiArranger*> arrangers) {
  std::vector<std::pair<int, UiArranger*>> byDepth;
  for (UiArranger* arranger : arrangers) {
    if (!arranger->IsRunning()) continue;
    int depth = arranger->SizesItself() ? 0 : 1;
    for (const Object* at = arranger->object().parent(); at; at = at->parent()) depth += 2;
    byDepth.emplace_back(depth, arranger);
  }
  std::stable_sort(byDepth.begin(), byDepth.end(),
                   [](const auto& a, const auto& b) { return a.first < b.first; });
  for (const int axis : {0, 1}) {
    for (auto each = byDepth.rbegin(); each != byDepth.rend(); ++each) each->second->Measure(axis);
    for (const auto& [depth, arranger] : byDepth) arranger->Arrange(axis);
  }
  for (const auto& [depth, arranger] : byDepth) arranger->Finish();
}
