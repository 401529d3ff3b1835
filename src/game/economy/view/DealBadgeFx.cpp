#include "game/economy/view/DealBadgeFx.h"

#include <cmath>
#include <numbers>

#include "common/content/MarketItemDefinition.h"
#include "common/localization/HudUi.h"
#include "common/windows/UiKit.h"
#include "engine/Clock.h"
#include "ui/UiCanvas.h"

struct DealBadgeFx::Kind {
  std::string_view sprite;
  float side;  // of the well: 0 left, 1 right
  Vec2 size;
  float fontSize;
  Color from, to, outline;
  float offset;
};

namespace {

constexpr float kBreath = 1.4f, kShineEvery = 2.2f, kShineTakes = 0.6f;

// 0 to 1 and back.
float Breath(float time) {
  return std::sin(time * 2 * std::numbers::pi_v<float> / kBreath) * 0.5f + 0.5f;
}

}  // namespace

void DealBadgeFx::Mark(UiImage& card, UiRect& well, const MarketItemDefinition& offer) {
  constexpr Kind kDeal = {
      "btn_red", 1, {84, 26}, 13, {0.95f, 0.35f, 0.25f, 1}, {1, 0.6f, 0.3f, 1}, {0.35f, 0.04f, 0.04f, 1}, 0};
  constexpr Kind kValue = {"btn_gold",          0,   {58, 42}, 17, {1, 0.85f, 0.6f, 1}, {1, 1, 1, 1},
                           {0.43f, 0.2f, 0, 1}, 0.7f};
  constexpr Kind kNew = {
      "btn_green", 1, {84, 26}, 13, {0.35f, 0.9f, 0.45f, 1}, {0.75f, 1, 0.6f, 1}, {0.04f, 0.24f, 0.08f, 1},
      0.35f};
  constexpr float kBelow = 30;
  const bool isSpecial = offer.isDeal || !offer.badge.empty();
  if (!isSpecial && !offer.isNew) return;
  auto& fx = card.object().Add<DealBadgeFx>();
  if (isSpecial) {
    UiImage& glow = UiKit::Img("Glow", card.rect(), "tab_on");
    glow.isHollow = true;
    glow.rect().Stretch(-2, -2, -2, -2);
    fx.glow_ = glow;
  }
  if (offer.isDeal) fx.AddBadge(well, kDeal, HudUi::L("FIRSAT!", "DEAL!"), 0);
  if (!offer.badge.empty())
    fx.AddBadge(well, kValue, offer.badge + "\n<size=55%>" + HudUi::L("DEĞER", "VALUE") + "</size>", 0);
  if (offer.isNew) fx.AddBadge(well, kNew, HudUi::L("YENİ!", "NEW!"), offer.isDeal ? kBelow : 0);
  fx.OnFrame();
}

void DealBadgeFx::AddBadge(UiRect& well, const Kind& kind, std::string text, float down) {
  constexpr float kTilt = 6;
  UiImage& badge = UiKit::Img("Badge", well, kind.sprite);
  badge.object().Add<UiMask>();
  badge.rect().Put({kind.side, 1}, {kind.side, 1}, {4 - 8 * kind.side, -4 - down}, kind.size);
  badge.object().SetLocalRotation(kTilt - 2 * kTilt * kind.side);
  UiImage& shine = UiKit::Img("Shine", badge.rect());
  shine.color = {1, 1, 1, 0.5f};
  shine.rect().Put({0, 0.5f}, {0.5f, 0.5f}, {}, {12, kind.size.y + 14});
  shine.object().SetLocalRotation(20);
  UiLabel& label = UiKit::Txt("Label", badge.rect(), std::move(text), kind.fontSize, {1, 1, 1, 1},
                              {TextSide::Center, TextHeight::Middle});
  label.style.bold = true;
  label.style.minSize = 8;
  label.outlineWidth = 1;
  label.outline = kind.outline;
  label.rect().Stretch(3, 0, 3, 0);
  badges_.push_back({badge, shine.rect(), kind.from, kind.to, kind.offset});
}

void DealBadgeFx::OnFrame() {
  time_ += Clock::Current().UnscaledStep();
  if (glow_) glow_->color = {1.2f, 1, 0.5f, 0.25f + 0.7f * Breath(time_)};
  for (const Badge& badge : badges_) {
    const float time = time_ + badge.offset, breath = Breath(time);
    badge.image->color = Mix(badge.from, badge.to, breath);
    badge.image->object().SetLocalScale({1 + 0.06f * breath, 1 + 0.06f * breath});
    const float run = std::fmod(time, kShineEvery) / kShineTakes;
    badge.shine->object().SetActive(run < 1);
    badge.shine->anchoredPosition.x = run * (badge.image->rect().sizeDelta.x + 24) - 12;
  }
}
