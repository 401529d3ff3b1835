#include "common/windows/DraggablePanel.h"

#include <algorithm>

#include "common/windows/WindowDrag.h"
#include "ui/UiCanvas.h"

namespace {
constexpr float kMinVisible = 40;
}

void DraggablePanel::OnCreate() {
  if (!dragTarget) dragTarget = Sibling<UiRect>()->Parent();
}

void DraggablePanel::OnDragBegin(const PointerEvent& event) {
  const UiRect* parent = dragTarget ? dragTarget->Parent() : nullptr;
  isDragging_ = parent && !ScreenPin::IsLocked(&dragTarget->object());
  if (isDragging_) offset_ = dragTarget->anchoredPosition - parent->FromScreen(event.pressPosition);
}

void DraggablePanel::OnDrag(const PointerEvent& event) {
  const UiRect* parent = isDragging_ && dragTarget ? dragTarget->Parent() : nullptr;
  if (!parent) return;
  dragTarget->anchoredPosition = parent->FromScreen(event.position) + offset_;
  const UiRect* self = Sibling<UiRect>();
  KeepOnScreen(*dragTarget, self == dragTarget.Get() ? nullptr : self);
}

void DraggablePanel::KeepOnScreen(UiRect& rect, const UiRect* visible) {
  const UiRect* parent = rect.Parent();
  if (!parent) return;
  const auto* canvas = rect.object().GetUpwards<UiCanvas>();
  const UiRect& screen = canvas ? canvas->Root().rect() : *parent;
  const auto corners = (visible ? *visible : rect).WorldCorners();
  const Vec2 low = screen.ToLocal(corners[0]), high = screen.ToLocal(corners[2]);
  Rect area = screen.Area();
  area.max.y -= KeepFullyOnScreen::kTopBar;
  const bool isNarrow = std::min(high.x - low.x, high.y - low.y) < 2 * kMinVisible;
  const auto way = [isNarrow](float from, float to, float least, float most) {
    const float keep = isNarrow ? to - from : std::min(kMinVisible, to - from);
    return to < least + keep ? least + keep - to : from > most - keep ? most - keep - from : 0;
  };
  const Vec2 shift = {way(low.x, high.x, area.min.x, area.max.x), way(low.y, high.y, area.min.y, area.max.y)};
  if (shift != Vec2{})
    rect.SetWorldPosition(rect.WorldPosition() + screen.ToWorld(shift) - screen.ToWorld({}));
}
