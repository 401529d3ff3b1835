#include "game/hud/CooldownLabel.h"

#include <algorithm>
#include <cmath>

#include "base/Format.h"
#include "common/localization/LocalizationManager.h"
#include "common/windows/HudElements.h"

CooldownLabel& CooldownLabel::AddTo(UiRect& slot) {
  UiRect& root = UiRect::Add(slot, "Cooldown").Stretch(6, 6, 6, 6);
  auto& cooldown = root.object().Add<CooldownLabel>();
  UiImage& shade = HudUi::Img("Shade", root, "", {0.02f, 0.04f, 0.09f, 0.72f});
  shade.rect().Stretch();
  UiLabel& text =
      HudUi::Txt("CooldownText", root, "", 24, {1, 0.28f, 0.22f, 1}, {TextSide::Center, TextHeight::Glyphs});
  text.style.bold = text.style.evenDigits = true;
  text.style.minSize = 8;
  text.outlineWidth = 2;
  text.rect().Stretch();
  cooldown.shade_ = shade;
  cooldown.text_ = text;
  cooldown.Set(0, 0);
  return cooldown;
}

void CooldownLabel::Set(float share, double remainingSeconds) {
  share = std::clamp(share, 0.0f, 1.0f);
  shade_->SetEnabled(share > 0);
  shade_->rect().anchorMax.y = share;
  std::string text = share > 0 && remainingSeconds > 0.05 ? Short(remainingSeconds) : std::string();
  if (text_->text != text) text_->text = std::move(text);
}

// There is no room for hours, minutes and seconds on a slot.
std::string CooldownLabel::Short(double seconds) {
  if (seconds < 3600) return Format(seconds);
  return FormatOrRaw(LocalizationManager::L("BUFF_PREMIUM_TIMER_MINUTES", "{0}dk"),
                     std::lround(std::ceil(seconds / 60)));
}

std::string CooldownLabel::Format(double seconds) {
  const int64_t left = std::isfinite(seconds) ? std::max<int64_t>(0, std::llround(std::ceil(seconds))) : 0;
  if (left < 60) return std::to_string(left);
  if (left < 3600) return ::Format("{0}:{1:D2}", left / 60, left % 60);
  return ::Format("{0}:{1:D2}:{2:D2}", left / 3600, left / 60 % 60, left % 60);
}

std::string CooldownLabel::WithHours(int64_t seconds) {
  const int64_t left = std::max<int64_t>(0, seconds);
  return ::Format("{0:D2}:{1:D2}:{2:D2}", left / 3600, left / 60 % 60, left % 60);
}
