#include "game/hud/BuffSlotFx.h"

#include <algorithm>
#include <cctype>
#include <cmath>
#include <numbers>

#include "base/Format.h"
#include "base/Numbers.h"
#include "common/localization/HudUi.h"
#include "common/windows/HudElements.h"
#include "common/windows/IconAutoFit.h"
#include "common/windows/TooltipUI.h"
#include "engine/Clock.h"

namespace {

// "10s" or "00:10", and less.
bool IsNearlyOver(std::string_view text) {
  if (text.ends_with('s'))
    text.remove_suffix(1);
  else if (text.size() == 5 && text.starts_with("00:"))
    text.remove_prefix(3);
  else
    return false;
  const auto seconds = ParseInt(text);
  return seconds && *seconds <= 10;
}

// What the plate says, in words, unless the text tells it already.
std::string WithWhatIsLeft(std::string body, const std::string& left) {
  if (left.empty() || left.starts_with('%') || left.starts_with('+') || left.ends_with('%') ||
      left.find('/') != std::string::npos || body.find(left) != std::string::npos)
    return body;
  const bool isTime =
      left.find(':') != std::string::npos || !std::isdigit(static_cast<unsigned char>(left.back()));
  const std::string words =
      isTime ? HudUi::L("Kalan süre: {0}", "Time left: {0}") : HudUi::L("Kalan: {0}", "Left: {0}");
  return body + (body.empty() ? "" : "\n\n") + "<color=#FFD98A>" + Format(words, left) + "</color>";
}

}  // namespace

BuffSlotFx& BuffSlotFx::AddTo(UiRect& strip, std::string name, Color accent) {
  auto& slot = UiRect::Add(strip, std::move(name)).object().Add<BuffSlotFx>();
  slot.accent_ = accent;
  slot.Build();
  return slot;
}

void BuffSlotFx::Build() {
  UiRect& root = *Sibling<UiRect>();
  root.sizeDelta = {kSize, kSize};
  glow_ = HudUi::Img("BuffGlow", root, "Combat/soft_circle", accent_);
  glow_->rect().Stretch(-20, -20, -20, -20);
  frame_ = HudUi::Img("BuffFrame", root, "action_slot", {}, true, true);
  frame_->rect().Stretch();
  icon_ = HudUi::Img("Icon", root, "", {});
  icon_->keepsAspect = true;
  icon_->rect().Stretch(6, 6, 6, 6);
  pill_ = HudUi::Img("BuffPill", root, "chip", {0.04f, 0.07f, 0.14f, 0.92f}, true);
  pill_->rect().Put({0.5f, 0}, {0.5f, 0.5f}, {0, -3}, {40, 17});
  text_ = HudUi::Txt("Text", pill_->rect(), "", 12, {}, {TextSide::Center, TextHeight::Glyphs});
  text_->style.bold = text_->style.evenDigits = true;
  text_->style.overflow = TextOverflow::Shown;
  text_->style.minSize = 8;
  text_->outlineWidth = 1.2f;
  text_->rect().Stretch(3, 0, 3, 0);
  tooltip_ = object().Add<ItemTooltipTrigger>();
}

void BuffSlotFx::Show(const std::string& icon, std::string text, std::string title, std::string body) {
  if (shownIcon_ != icon) IconAutoFit::ApplyNormalized(icon_.Get(), Sprites::Load(icon));
  shownIcon_ = icon;
  if (text_->text != text) {
    isUrgent_ = IsNearlyOver(text);
    text_->text = std::move(text);
    pill_->rect().sizeDelta.x = std::clamp(text_->PreferredSize().x + 10, 26.0f, 60.0f);
  }
  pill_->object().SetActive(!text_->text.empty());
  tooltip_->SetContent(std::move(title), WithWhatIsLeft(std::move(body), text_->text));
}

void BuffSlotFx::OnEnable() {
  shownAt_ = Clock::Current().UnscaledTime();
  isHovered_ = false;
  hover_ = 0;
}

void BuffSlotFx::OnFrame() {
  constexpr float kPi = std::numbers::pi_v<float>;
  const double now = Clock::Current().UnscaledTime();
  const float shown = std::clamp(static_cast<float>((now - shownAt_) / 0.35), 0.0f, 1.0f);
  const float pop = 1 - 0.45f * std::pow(1 - shown, 3.0f) + 0.12f * std::sin(kPi * shown);
  const float step = 8 * Clock::Current().FrameStep();
  hover_ += std::clamp((isHovered_ ? 1.0f : 0.0f) - hover_, -step, step);
  const float scale = pop * (1 + 0.12f * hover_);
  if (object().localScale().x != scale) object().SetLocalScale({scale, scale});

  const double phase = now * (isUrgent_ ? 7 : 2.2) + static_cast<double>(object().SiblingIndex());
  const float pulse = 0.5f + 0.5f * static_cast<float>(std::sin(phase));
  glow_->color = accent_;
  glow_->color.a = std::min(1.0f, 0.32f + 0.2f * pulse + 0.3f * hover_ + 0.4f * (1 - shown));
  frame_->color = {1, 1 - 0.07f * hover_, 1 - 0.3f * hover_, 1};
  text_->color =
      isUrgent_ ? Color{1, 0.45f + 0.275f * pulse, 0.4f + 0.3f * pulse, 1} : Color{1, 0.95f, 0.82f, 1};
}
