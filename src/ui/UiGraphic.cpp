#include "ui/UiGraphic.h"

#include "base/Numbers.h"
#include "engine/Clock.h"
#include "engine/Object.h"

void UiGraphic::FadeTint(Color to, float seconds) {
  if (to == tintTo_) return;
  tintFrom_ = Tint();
  tintTo_ = to;
  tintStart_ = Clock::Current().UnscaledTime();
  tintSeconds_ = seconds;
}

Color UiGraphic::Tint() const {
  if (tintSeconds_ <= 0) return tintTo_;
  const double passed = Clock::Current().UnscaledTime() - tintStart_;
  return Mix(tintFrom_, tintTo_, Clamp01(static_cast<float>(passed) / tintSeconds_));
}

bool UiGraphic::TakesPointerAt(Vec2 pixel, const UiSurroundings& at) const {
  if (!isPointerTarget || !at.isOnTouchableCanvas || at.letsPointerThrough) return false;
  if (at.clip && !at.clip->Contains(pixel)) return false;
  const Vec2 corner = -(at.pivot * at.size);
  const auto& [left, bottom, right, top] = pointerMargins;
  const Rect area = {corner + Vec2{left, bottom}, corner + at.size - Vec2{right, top}};
  if (!area.Contains(at.toPixels.Inverse()(pixel))) return false;
  for (const auto& component : object().components()) {
    const auto* filter = component->IsEnabled() ? CastComponent<FiltersPointer>(component.get()) : nullptr;
    if (filter && !filter->TakesPointerAt(pixel)) return false;
  }
  return true;
}
