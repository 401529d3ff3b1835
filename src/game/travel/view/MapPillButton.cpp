#include "game/travel/view/MapPillButton.h"

#include <cmath>

#include "base/Numbers.h"
#include "common/windows/HudBanner.h"
#include "common/windows/HudElements.h"
#include "engine/Clock.h"
#include "engine/Object.h"

MapPillButton& MapPillButton::AddTo(UiRect& parent, std::string name, std::string_view icon, float width,
                                    float rightPad, OwnedCall onClick) {
  UiButton& button = HudUi::Btn(std::move(name), parent, "chip", {1, 1, 1, 1}, std::move(onClick));
  button.colors.hovered = {1.15f, 1.12f, 1, 1};
  button.colors.pressed = {0.8f, 0.8f, 0.8f, 1};
  button.colors.multiplier = 1.2f;
  UiRect& rect = button.rect();
  rect.sizeDelta = {width, 44};

  UiImage& glow = HudUi::Img("Glow", rect, "Combat/soft_circle", {});
  glow.rect().Stretch(-40, -22, -40, -22);
  UiImage& picture = HudUi::Img("Icon", rect, icon, {});
  picture.keepsAspect = true;
  picture.rect().Put({0, 0.5f}, {0, 0.5f}, {12, 0}, {30, 30});
  UiLabel& label = HudUi::Txt("Label", rect, "", 17, HudUi::Gold, {TextSide::Center, TextHeight::Middle});
  label.style.bold = true;
  label.style.minSize = 12;
  label.style.characterSpacing = 1;
  label.rect().Stretch(44, 0, rightPad, 0);

  MapPillButton& pill = button.object().Add<MapPillButton>();
  pill.label_ = label;
  pill.glow_ = glow;
  button.object().SetActive(false);
  return pill;
}

void MapPillButton::OnEnable() {
  shownAt_ = Clock::Current().UnscaledTime();
  hoverScale_ = 1;
}

void MapPillButton::OnFrame() {
  const double now = Clock::Current().UnscaledTime();
  const float left = 1 - Clamp01(static_cast<float>(now - shownAt_) / 0.22f);
  const float scale = (1 + 0.15f * left * left) * hoverScale_;
  object().SetLocalScale({scale, scale});
  const float pulse = 0.5f + 0.5f * static_cast<float>(std::sin(3.2 * now));
  glow_->color = HudBanner::GoldAccent.WithAlpha(0.14f + 0.1f * pulse);
}
