// What the captain aims at, and the keys of a fight. Only the own client knows: the server hears of a target
// when the captain attacks it.
#pragma once

#include "net/NetworkIdentity.h"

class Combatant;
struct UsableItemDefinition;

class PlayerTargeting : public NetworkComponent {
 public:
  static constexpr float maxTargetDistance = 35;  // in units

  // Null without one, and once it has gone.
  Combatant* CurrentTarget() const { return target_.Get(); }
  void SelectTarget(Combatant* target);
  // The next one, or the one before with −1; round and round. By distance, but first who fires at the
  // captain, his rivals and what his quests name, then other ships, then monsters, and last friends and
  // captains whom he may not fight. False when there is nobody.
  bool CycleTarget(int step);
  // What a click means; it is no order to sail there. Ships are easy to choose, with room around them for a
  // hasty hand. The one that is aimed at has none: who flees it or steers past clicks close to it.
  Combatant* TargetUnderPointer() const;
  // Without a target at who fires at the captain. With harpoons at a monster, with cannons at all else; at
  // what is out of reach, or gets there, as soon as it is near. Tells the captain what hinders it.
  void Attack();
  // Whether Attack() would do something that is not done already.
  bool HasNewTarget() const;
  void CeaseFire();
  void Board();
  // At the target, a thing made for that. Tells the captain what hinders it, because the server is silent.
  void Throw(const UsableItemDefinition& item);
  bool IsAttacking() const;
  // Whether the weapon for it reaches the target.
  bool IsTargetInReach() const;
  // The target whose attack waits until it is in reach; else null.
  const Combatant* AwaitedTarget() const;

  bool IsOwnersHand() const override { return true; }
  void OnOwnerStart() override;
  void OnFrame() override;

 private:
  bool IsValid(const Combatant& target) const;
  int TurnOf(const Combatant& target) const;
  Combatant* NearestAttacker() const;
  Combatant* TargetOfAttack() const;
  // A pale ring shows what a click would choose.
  void PointAt(Combatant* target);
  void HearKeys();
  void CarryOutOrder();
  // Else they tell why not.
  bool MayFireHere() const;
  bool MayFireAt(const Combatant& target) const;
  void OpenFire(const Combatant& target);
  void FollowAttack();
  void ForgetWhatIsOver();
  static void TellOfReach();
  void ExplainWeakVolley(const Combatant& target);

  Ref<Combatant> target_, pointedAt_;
  Ref<Combatant> ordered_;  // to be attacked, which it is not yet
  Ref<Combatant> attacked_;
  Ref<Object> ring_, pointerRing_;
  // In the last frame: what the captain did, and whether the attack that he had ordered was a duel.
  bool wasResting_ = false, wasHidden_ = false, wasLeaving_ = false, wasDuel_ = false;
  // In real time: the click on the target, the last sign of the attack or of who is to be attacked, when its
  // target got out of reach, the last volley of a fight in which a weak one was explained.
  double clickedAt_ = -1, attackedAt_ = -1, toldAt_ = -100, explainedAt_ = -100;
};
