// Whom the own ship fires at, and who else fires at it. Attackers also have a red ring on the water, unless
// the captain aims at them.
#pragma once

#include <vector>

#include "game/combat/Combatant.h"

class CombatInfoSlotUI;
class UiRect;

class CombatInfoPanelUI : public Component {
 public:
  static CombatInfoPanelUI& AddTo(UiRect& hud);

  // Whether it has fired at the own ship just now.
  bool IsAttacker(const Combatant& fighter) const;
  bool IsFighting() const { return target_ || !attackers_.empty(); }

  void OnFrame() override;
  void OnDestroy() override { Clear(); }

 private:
  struct Attacker {
    Ref<Combatant> ship;
    Ref<CombatInfoSlotUI> slot;
    Ref<Object> ring;
    double lastHit = 0;
  };
  void HearShot(Combatant& shooter, const Combatant::Shot& shot);
  void SetTarget(Combatant* target);
  void AddOrUpdateAttacker(Combatant& ship, double hitTime);
  static void Remove(const Attacker& attacker);
  void Clear();
  bool KeepsTarget();
  float RoomOverStick() const;
  void RefreshAttackers();

  Ref<Combatant> target_, aim_;
  Ref<CombatInfoSlotUI> targetSlot_;
  std::vector<Attacker> attackers_;  // in the order of their first hits
  double lastActivity_ = 0, lastInReach_ = 0, nextRefresh_ = 0;
};
