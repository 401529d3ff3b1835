// One ship or creature of a fight, as a plate: its picture, what it is, and how much of it is left. A click
// on it aims there.
#pragma once

#include "ui/UiLabel.h"
#include "ui/UiRect.h"

class Combatant;
class UiImage;

class CombatInfoSlotUI : public Component {
 public:
  static constexpr Vec2 kSize = {300, 74};
  enum class Role { Target, Attacker };

  static CombatInfoSlotUI& AddTo(UiRect& parent, Role role);
  void Show(Combatant& fighter, bool isAttacking);

 private:
  void Build();
  void SetHp(int32_t hp, int32_t most);

  Role role_ = Role::Target;
  Ref<Combatant> fighter_;
  Ref<UiImage> porthole_, portrait_, hpFill_;
  Ref<UiLabel> name_, kind_, percent_, hp_;
};
