#include "ui/UiScroll.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "base/Format.h"
#include "base/Numbers.h"
#include "engine/Clock.h"
#include "engine/Object.h"
#include "ui/UiImage.h"

UiScroll& UiScroll::Add(UiRect& parent, std::string name) {
  UiRect& root = UiRect::Add(parent, std::move(name)).Stretch();
  UiScroll& scroll = root.object().Add<UiScroll>();
  UiRect& viewport = UiRect::Add(root, "Viewport").Stretch(0, 0, 14, 0);
  viewport.object().Add<UiMask>();
  // Catches the wheel and drags between the content's elements.
  viewport.object().Add<UiImage>().color = {1, 1, 1, 0};
  UiRect& content = UiRect::Add(viewport, "Content");
  content.anchorMin = {0, 1};
  content.anchorMax = {1, 1};
  content.pivot = {0.5f, 1};
  content.SetOffsets({}, {});
  UiScrollbar& bar = UiScrollbar::Add(root, "Scrollbar", true);
  UiRect& strip = bar.rect();
  strip.anchorMin = {1, 0};
  strip.pivot = {1, 0.5f};
  strip.SetOffsets({-10, 0}, {});
  scroll.viewport = viewport;
  scroll.content = content;
  scroll.verticalBar = bar;
  bar.onChange.Subscribe(scroll, [&scroll](float value) {
    scroll.SetPosition({scroll.Position().x, value});
  });
  return scroll;
}

// ---- Places

namespace {

// The content in the viewport's coordinates.
Rect PlaceOf(const UiRect& content) {
  const Rect area = content.Area();
  const Vec2 at = content.LocalPosition(), scale = content.object().localScale();
  return {at + area.min * scale, at + area.max * scale};
}

}  // namespace

Vec2 UiScroll::Range() const {
  if (!viewport || !content) return {};
  const Vec2 over = PlaceOf(*content).Size() - viewport->Size();
  return {std::max(0.0f, over.x), std::max(0.0f, over.y)};
}

Vec2 UiScroll::Position() const {
  const Vec2 range = Range();
  if (!viewport || !content) return {0, 1};
  const Rect seen = viewport->Area(), whole = PlaceOf(*content);
  return {range.x > 0 ? (seen.min.x - whole.min.x) / range.x : 0,
          range.y > 0 ? (seen.min.y - whole.min.y) / range.y : 1};
}

void UiScroll::SetPosition(Vec2 position) {
  speed_ = {};
  const Vec2 range = Range();
  MoveContent((Position() - position) * range);
}

void UiScroll::MoveContent(Vec2 way) {
  if (!isHorizontal) way.x = 0;
  if (!isVertical) way.y = 0;
  if (way == Vec2{} || !content) return;
  content->anchoredPosition += way;
  onMove.Raise(Position());
}

Vec2 UiScroll::Excess() const {
  if (!viewport || !content) return {};
  const Rect seen = viewport->Area(), whole = PlaceOf(*content);
  Vec2 way;
  // Content that is smaller than the viewport stays at its top and left.
  if (isHorizontal)
    way.x = whole.Width() <= seen.Width() || whole.min.x > seen.min.x ? seen.min.x - whole.min.x
            : whole.max.x < seen.max.x                                ? seen.max.x - whole.max.x
                                                                      : 0;
  if (isVertical)
    way.y = whole.Height() <= seen.Height() || whole.max.y < seen.max.y ? seen.max.y - whole.max.y
            : whole.min.y > seen.min.y                                  ? seen.min.y - whole.min.y
                                                                        : 0;
  return way;
}

void UiScroll::Show(const UiRect& element) {
  if (!viewport || !content) return;
  const Rect seen = viewport->Area();
  const Rect area = element.Area();
  const Vec2 low = viewport->ToLocal(element.ToWorld(area.min)),
             high = viewport->ToLocal(element.ToWorld(area.max));
  Vec2 way;
  if (low.y < seen.min.y) way.y = seen.min.y - low.y;
  if (high.y + way.y > seen.max.y) way.y = seen.max.y - high.y;
  if (low.x < seen.min.x) way.x = seen.min.x - low.x;
  if (high.x + way.x > seen.max.x) way.x = seen.max.x - high.x;
  speed_ = {};
  MoveContent(way);
}

bool UiScroll::Halt() {
  constexpr float kSeen = 60;  // slower ones hardly move any more
  return !isDragging_ && std::exchange(speed_, {}).Length() > kSeen;
}

// ---- Moving

void UiScroll::OnDragBegin(const PointerEvent& event) {
  if (event.button != 0 || !viewport || !content) return;
  isDragging_ = true;
  speed_ = {};
  grip_ = viewport->FromScreen(event.position);
  contentStart_ = content->LocalPosition();
}

void UiScroll::OnDrag(const PointerEvent& event) {
  if (!isDragging_ || !viewport || !content) return;
  const Vec2 wanted = contentStart_ + viewport->FromScreen(event.position) - grip_;
  MoveContent(wanted - content->LocalPosition());
  // Beyond an end the content follows less and less, and never further than the viewport is large.
  const Vec2 excess = Excess(), room = viewport->Size();
  const auto held = [](float over, float size) {
    const float far = std::abs(over);
    return over == 0 || size <= 0 ? 0 : std::copysign(far - (1 - 1 / (far * 0.55f / size + 1)) * size, over);
  };
  MoveContent(elasticity > 0 ? Vec2{held(excess.x, room.x), held(excess.y, room.y)} : excess);
}

void UiScroll::OnDragEnd(const PointerEvent&) {
  isDragging_ = false;
}

void UiScroll::OnDisable() {
  isDragging_ = false;
  speed_ = {};
}

void UiScroll::OnWheel(const PointerEvent& event) {
  speed_ = {};
  if (wheelStep <= 0) return;
  const float way = -event.wheel * wheelStep;
  MoveContent(isVertical ? Vec2{0, way} : Vec2{-way, 0});
  MoveContent(Excess());
}

void UiScroll::OnAfterFrame() {
  if (!content) return;
  const float seconds = Clock::Current().UnscaledStep();
  if (seconds <= 0) return;
  if (isDragging_) {
    const Vec2 at = content->LocalPosition();
    speed_ = speed_ + ((at - lastPlace_) / seconds - speed_) * Approach(10, seconds);
    lastPlace_ = at;
    return;
  }
  lastPlace_ = content->LocalPosition();
  const Vec2 excess = Excess();
  if (excess != Vec2{}) {
    speed_ = {};
    MoveContent(elasticity > 0 && excess.Length() > 0.1f ? excess * Approach(1 / elasticity, seconds)
                                                         : excess);
    return;
  }
  if (speed_ == Vec2{}) return;
  speed_ *= inertia > 0 ? std::pow(inertia, seconds) : 0;
  if (speed_.Length() < 1) speed_ = {};
  MoveContent(speed_ * seconds);
}

// ---- Bars

void UiScroll::UpdateBar(UiScrollbar* bar, float seen, float whole, float position) {
  if (!bar) return;
  const bool isNeeded = whole > seen + 0.01f;
  if (hidesBars) bar->object().SetActive(isNeeded);
  bar->size = isNeeded && whole > 0 ? std::max(seen / whole, 0.06f) : 1;
  bar->SetSilently(position);
}

void UiScroll::Finish() {
  if (!viewport || !content) return;
  const Vec2 seen = viewport->Size(), whole = PlaceOf(*content).Size(), position = Position();
  UpdateBar(verticalBar.Get(), seen.y, whole.y, position.y);
  UpdateBar(horizontalBar.Get(), seen.x, whole.x, position.x);
}

std::string UiScroll::Describe() const {
  const Vec2 position = Position();
  return Format("at {0:0.##}", isVertical ? position.y : position.x);
}
