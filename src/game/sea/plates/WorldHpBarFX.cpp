/*
 * Shows a fighter's share of hit points as a fill that glides to its new value over a slower,
 * paler trail. OnAfterFrame moves the two shown shares, and Draw takes its lengths from them
 * alone, so the bar may lag behind the real value. The frame and the fills are drawn as two
 * batches, each with its own texture.
 */
#include "game/sea/plates/WorldHpBarFX.h"

#include "base/Numbers.h"
#include "engine/Clock.h"
#include "engine/Object.h"
#include "game/combat/Combatant.h"
#include "game/combat/PlayerRepairOnline.h"
#include "game/sea/ships/ShipFxSprites.h"
#include "render/SpriteShape.h"

namespace {

// In units.
constexpr Vec2 kFrame = {2.0f, 0.24f};
constexpr float kFillHeight = 0.144f, kFillWidth = kFrame.x - 0.1f;

constexpr Color kHighHp = {0.25f, 0.92f, 0.35f, 1}, kMediumHp = {1, 0.86f, 0.21f, 1},
                kLowHp = {1, 0.25f, 0.2f, 1}, kRepairing = {1, 0.55f, 0, 1},
                kTrail = {1, 0.92f, 0.85f, 0.85f};

void AddPill(WorldPainter& painter, const SpritePtr& picture, Rect area, Color color) {
  // Scaled by height alone, so the rounded ends keep their shape however long the pill is.
  const float pixelSize = area.Height() / picture->area.Height();
  AddSprite(painter.corners, *picture, {SpriteMode::Sliced, area, pixelSize}, color, painter.toPixels);
}

// A pill is never shorter than it is high.
Rect FillArea(float share) {
  // The left end stays at -0.95 and only the right one moves. Half the hit points give 0.95 of
  // 1.9; a share of 0.05 would give 0.095 and is raised to 0.144.
  return Rect::FromSize({-kFillWidth / 2, -kFillHeight / 2},
                        {std::fmax(kFillWidth * share, kFillHeight), kFillHeight});
}

}  // namespace

void WorldHpBarFX::OnCreate() {
  fighter_ = object().GetUpwards<Combatant>();
  repair_ = object().GetUpwards<PlayerRepairOnline>();
  // Starts at the present value, so a ship that appears damaged does not play its loss.
  shown_ = trail_ = Ratio();
}

float WorldHpBarFX::Ratio() const {
  if (!fighter_) return 1;
  // A maximum below 1 counts as empty, which also avoids dividing by zero.
  return fighter_->maxHp < 1
             ? 0
             : Clamp01(static_cast<float>(fighter_->currentHp) / static_cast<float>(fighter_->maxHp));
}

void WorldHpBarFX::OnAfterFrame() {
  const Clock& clock = Clock::Current();
  const float ratio = Ratio(), step = clock.FrameStep();
  // Compared with the shown share, so the time is renewed while the fill still runs down. A loss
  // of 0.5 takes 0.2 seconds at speed 2.5, and the trail then waits 0.35 more.
  if (ratio < shown_ - 0.0001f) lastLoss_ = clock.GameTime();
  shown_ = MoveTowards(shown_, ratio, fillSpeed * step);
  // On healing the trail jumps ahead at once and shows pale where the fill has yet to arrive.
  if (ratio > trail_)
    trail_ = ratio;
  else if (clock.GameTime() - lastLoss_ > trailDelay)
    trail_ = MoveTowards(trail_, ratio, trailSpeed * step);
}

Rect WorldHpBarFX::Bounds() const {
  return PlacementOf(object()).Around(Rect::FromCenter({}, kFrame));
}

void WorldHpBarFX::Draw(WorldPainter& painter) const {
  const Rect frame = Rect::FromCenter({}, kFrame);
  if (!painter.Sees(painter.toPixels.Around(frame))) return;
  painter.corners.clear();
  AddPill(painter, ShipFxSprites::BarFrame(), frame, {});
  painter.list.Begin(painter.order, ShipFxSprites::BarFrame()->texture, {}, {}, "hp bar");
  painter.list.AddQuads(painter.corners);

  painter.corners.clear();
  // Added first, so that the fill covers it and only the lost part stays visible.
  if (trail_ > shown_ + 0.002f) AddPill(painter, ShipFxSprites::BarFill(), FillArea(trail_), kTrail);
  const Color color = repair_ && repair_->isRepairing ? kRepairing
                      : shown_ > 0.5f                 ? kHighHp
                      : shown_ > 0.25f                ? kMediumHp
                                                      : kLowHp;
  if (shown_ > 0.001f) AddPill(painter, ShipFxSprites::BarFill(), FillArea(shown_), color);
  if (painter.corners.empty()) return;
  painter.list.Begin(painter.order, ShipFxSprites::BarFill()->texture, {}, {}, "hp");
  painter.list.AddQuads(painter.corners);
}
