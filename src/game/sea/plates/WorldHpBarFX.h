// A ship's hit points as a bar. What a hit has cost stays visible for a moment, as a pale trail that then
// runs out.
#pragma once

#include "game/sea/AfterFrameOrder.h"
#include "render/Drawable.h"

class Combatant;
class PlayerRepairOnline;

class WorldHpBarFX : public Drawable {
 public:
  static constexpr AfterFrameOrder kAfterFrameOrder = AfterFrameOrder::Nameplates;

  // In bars a second.
  float fillSpeed = 2.5f, trailSpeed = 0.45f;
  float trailDelay = 0.35f;  // seconds after the latest loss

  // As shown now, 0 to 1.
  float Shown() const { return shown_; }
  float Trail() const { return trail_; }

  void OnCreate() override;
  void OnAfterFrame() override;
  Rect Bounds() const override;
  void Draw(WorldPainter& painter) const override;

 private:
  float Ratio() const;

  const Combatant* fighter_ = nullptr;
  const PlayerRepairOnline* repair_ = nullptr;  // null for what no crew repairs
  float shown_ = 1, trail_ = 1;
  double lastLoss_ = 0;
};
