// What one sees and hears of a fight: cannonballs on their way, splashes, splinters, burning ships, and the
// numbers over them. The balls are plain records in one drawable, all else are particles, so a sea battle
// costs few batches.
#pragma once

#include <vector>

#include "engine/Ref.h"
#include "game/combat/Combatant.h"
#include "game/sea/AfterFrameOrder.h"
#include "render/Drawable.h"
#include "render/Sprite.h"

class BattleFx : public Drawable {
 public:
  static constexpr AfterFrameOrder kAfterFrameOrder = AfterFrameOrder::SeaVisuals;

  void OnCreate() override;
  void OnAfterFrame() override;
  Rect Bounds() const override;
  void Draw(WorldPainter& painter) const override;
  std::string Describe() const override;

  // Quieter with the distance from the own ship.
  static void Play(std::string clip, Vec2 place, float pitch = 1);

 private:
  struct Shell {
    Vec2 from, to;      // on the water
    Ref<Object> aim;    // followed as long as it is there
    Vec2 off;           // where in the target's hull
    float age, flight;  // seconds; not started below 0
    const struct ShotLook* look;
    float Share() const { return age / flight; }
    Vec2 Place() const { return from + (to - from) * Share(); }
    float Height() const;
  };

  void ShowShot(const Combatant& shooter, const Combatant::Shot& shot);
  void ShowImpact(const Combatant& shooter, const Combatant::Impact& impact);
  void ShowHit(const Combatant& target);
  void ShowVictory(const Component& winner);
  void BurstOfFire(Vec2 place, float strength);
  void Explode(const Combatant& ship);
  // Fire and smoke of a damaged ship: the worse its hull, the more of it burns.
  void Burn(const Combatant& ship, float seconds);

  std::vector<Shell> shells_;
  class Particles* particles_ = nullptr;
  SpritePtr ball_;
  size_t pitchedShots_ = 0;
};
