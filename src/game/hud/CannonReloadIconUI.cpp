#include "game/hud/CannonReloadIconUI.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/Clock.h"
#include "engine/Object.h"
#include "game/combat/PlayerCombatOnline.h"
#include "game/combat/PlayerHarpoonOnline.h"
#include "game/combat/view/PlayerTargeting.h"
#include "render/SpriteRenderer.h"

namespace {

constexpr int kPips = 16, kOrder = 101;  // over ships and their names
constexpr float kBadgeSize = 0.75f, kRingRadius = 0.52f, kPipSize = 0.14f;
constexpr Color kOff = {0.05f, 0.1f, 0.2f, 0.75f}, kOn = {1, 0.8f, 0.35f, 1}, kHead = {1, 0.97f, 0.85f, 1};

Color Between(Color from, Color to, float share) {
  const auto mix = [share](float a, float b) { return a + (b - a) * share; };
  return {mix(from.r, to.r), mix(from.g, to.g), mix(from.b, to.b), mix(from.a, to.a)};
}

}  // namespace

void CannonReloadIconUI::OnCreate() {
  gun_ = Sprites::Load("HudV2/Combat/reload_badge");
  harpoon_ = Sprites::Load("HudV2/Combat/harpoon_badge");
  badge_ = &object().AddChild("Badge").Add<SpriteRenderer>(gun_, kOrder);
  const SpritePtr pip = Sprites::Load("HudV2/Combat/pip");
  for (int i = 0; i < kPips; ++i) {
    const float angle = std::numbers::pi_v<float> * (0.5f - 2.0f * static_cast<float>(i) / kPips);
    auto& dot = object().AddChild("Pip").Add<SpriteRenderer>(pip, kOrder + 1);
    dot.object().SetLocalPosition(Vec2{std::cos(angle), std::sin(angle)} * kRingRadius);
    dot.size = Vec2{kPipSize, kPipSize};
    pips_.push_back(&dot);
  }
}

bool CannonReloadIconUI::FiresHarpoons() const {
  return object().parent()->Get<PlayerHarpoonOnline>()->autoFiring;
}

float CannonReloadIconUI::Progress() const {
  const Object& ship = *object().parent();
  if (!ship.Get<PlayerTargeting>()->CurrentTarget()) return -1;
  if (FiresHarpoons()) return 1 - ship.Get<PlayerHarpoonOnline>()->GetCooldownFill01();
  const auto* guns = ship.Get<PlayerCombatOnline>();
  if (!guns->autoAttacking) return -1;
  const double left = guns->nextFireTime - Clock::Current().NetworkTime();
  return guns->lastVolleyReload > 0.05f ? 1 - static_cast<float>(left) / guns->lastVolleyReload : 1;
}

void CannonReloadIconUI::OnAfterFrame() {
  const float progress = std::min(Progress(), 1.0f);
  const bool isSeen = progress >= 0;
  badge_->SetEnabled(isSeen);
  for (SpriteRenderer* pip : pips_) pip->SetEnabled(isSeen);
  if (isSeen) Show(progress);
}

void CannonReloadIconUI::Show(float progress) {
  badge_->sprite = FiresHarpoons() ? harpoon_ : gun_;
  kick_ = progress < last_ ? 1 : std::max(0.0f, kick_ - 4 * Clock::Current().FrameStep());
  last_ = progress;
  const float size = kBadgeSize * (1 + 0.22f * kick_ * kick_);
  badge_->size = Vec2{size, size};
  const float pulse = 0.25f + 0.25f * static_cast<float>(std::sin(6 * Clock::Current().UnscaledTime()));
  for (int i = 0; i < kPips; ++i) {
    const float filled = std::clamp(progress * kPips - static_cast<float>(i), 0.0f, 1.0f);
    pips_[static_cast<size_t>(i)]->color = progress >= 1 ? Between(kOn, kHead, pulse)
                                           : filled >= 1 ? kOn
                                                         : Between(kOff, kHead, filled);
  }
}
