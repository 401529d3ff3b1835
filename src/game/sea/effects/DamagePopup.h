// A number that rises from a ship and fades: what a hit cost it, or what a repair gave it back.
#pragma once

#include "game/combat/Combatant.h"

class WorldText;

class DamagePopup : public Component {
 public:
  static void Spawn(Scene& scene, const Combatant::Impact& impact);
  static void SpawnHeal(Scene& scene, Vec2 place, int32_t amount);

  void OnFrame() override;

 private:
  static DamagePopup& Add(Scene& scene, Vec2 place, std::string text, Color color, float size);
  // Beside the number: −1 to its left, 1 to its right.
  void AddIcon(std::string_view picture, float side);

  WorldText* text_ = nullptr;
  Vec2 start_, way_ = {0, 1};
  float age_ = 0, drift_ = 0;
  bool isCritical_ = false;
};
