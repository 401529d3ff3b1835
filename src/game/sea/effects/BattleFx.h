// What one sees and hears of a fight: shots, hits, burning ships, and the numbers over them.
#pragma once

#include "game/combat/Combatant.h"
#include "game/sea/AfterFrameOrder.h"

class BattleFx : public Component {
 public:
  static constexpr AfterFrameOrder kAfterFrameOrder = AfterFrameOrder::SeaVisuals;

  void OnCreate() override;
  void OnAfterFrame() override;

  // Quieter with the distance from the own ship.
  static void Play(std::string clip, Vec2 place, float pitch = 1);

 private:
  void ShowShot(const Combatant& shooter, const Combatant::Shot& shot);
  void ShowImpact(const Combatant& shooter, const Combatant::Impact& impact);
  void ShowHit(const Combatant& target);
  void ShowVictory(const Component& winner);
  void BurstOfFire(Vec2 place, float strength);
  void Explode(const Combatant& ship);
  // Fire and smoke of a damaged ship: the worse its hull, the more of it burns.
  void Burn(const Combatant& ship, float seconds);

  class Particles* particles_ = nullptr;
  class ProjectileVisuals* projectiles_ = nullptr;
};
