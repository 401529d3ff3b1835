/*
 * Reads repair state and hull each frame and turns them into a sign, a sound and rising particles.
 * The sign serves two ends: steady for the owner during a repair, blinking at low hull for whoever
 * sees the ship.
 */
#include "game/sea/ships/PlayerRepairVisual.h"

#include <cmath>
#include <utility>

#include "common/windows/UIAudioManager.h"
#include "engine/Clock.h"
#include "engine/Scene.h"
#include "game/combat/Combatant.h"
#include "game/combat/PlayerRepairOnline.h"
#include "game/sea/effects/Particles.h"
#include "game/sea/ships/ShipFxSprites.h"
#include "render/SpriteRenderer.h"

namespace {

constexpr float kAlarmShare = 0.25f;  // of the hull
constexpr double kBlinkSeconds = 0.35;

constexpr ParticleKind kPlus = {.life = {1.1f},
                                .size = {0.14f, 0.2f},
                                .endSize = 2,
                                .scatter = 0.9f,
                                .speed = 0.25f,
                                .height = 0.3f,
                                .rise = {0.65f},
                                .color = {0.45f, 1, 0.5f, 1}};

}  // namespace

void PlayerRepairVisual::AddTo(Object& ship) {
  ship.Build("RepairSign", [](Object& sign) {
    sign.SetLocalPosition({1.6f, 1});
    sign.Add<PlayerRepairVisual>();
  });
}

void PlayerRepairVisual::OnCreate() {
  // The sign must be built below an object that carries both components, as OnAfterFrame reads
  // them each frame.
  repair_ = object().GetUpwards<PlayerRepairOnline>();
  hull_ = object().GetUpwards<Combatant>();
  // One above the plates' order of 100.
  sign_ = &object().Add<SpriteRenderer>(Sprites::Load("HudV2/Icons/act_repair"), 101);
  sign_->size = Vec2{1, 1};
}

void PlayerRepairVisual::OnAfterFrame() {
  const Clock& clock = Clock::Current();
  const bool isRepairing = repair_->isRepairing;
  const float left =
      static_cast<float>(hull_->currentHp) / static_cast<float>(std::max(1, hull_->maxHp.Get()));
  // With a maximum of 200 the alarm begins at 50 hit points; at 0 the ship is lost and it stops.
  const bool alarms = left > 0 && left <= kAlarmShare;
  sign_->color = isRepairing ? Color{} : Color{1, 0.35f, 0.3f, 1};
  // Visible for the first 0.35 of each 0.7 seconds: at 1.0 the rest is 0.3 and it shows, at 1.1 it
  // is 0.4 and it does not.
  sign_->SetEnabled((isRepairing && repair_->IsOwner()) ||
                    (alarms && std::fmod(clock.UnscaledTime(), 2 * kBlinkSeconds) < kBlinkSeconds));
  // The exchange stands first so that it runs each frame; the sound then plays only on the frame
  // in which a repair begins.
  if (!std::exchange(wasRepairing_, isRepairing) && isRepairing && repair_->IsOwner())
    UIAudioManager::Play("SFX/hammer");
  auto* particles = isRepairing ? scene().First<Particles>() : nullptr;
  if (!particles) return;
  ParticleKind plus = kPlus;
  plus.picture = particles->Own(ShipFxSprites::Plus());
  // 24 a second whatever the frame rate, 0.48 in a frame of 0.02 seconds, and fewer as the sign
  // fades.
  particles->Emit(plus, {}, 24 * sign_->opacity * clock.FrameStep(), {.carrier = hull_->object()});
}
