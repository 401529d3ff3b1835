// How an NPC ship fights: it picks a captain near it and fires whenever one is in range and it has reloaded.
// It doesn't chase; NpcPatrolController sails it.
#pragma once

#include "engine/Routine.h"
#include "game/npc/Lookout.h"
#include "net/NetworkComponent.h"

class ShotTarget;
struct NpcTemplate;
class NpcIdentityOnline;
class PlayerStatsOnline;

class NpcCombatController : public NetworkComponent {
 public:
  // ---- The designers' settings
  float attackRange = 12;
  float detectionRange = 15;    // whom it notices by itself; 0 leaves captains alone until they shoot
  bool answersLongGuns = true;  // if it is renowned: nobody shall sink it from where it does not reach
  float attackCooldown = 3, checkInterval = 0.5f;
  float projectileDuration = 0.8f;
  std::string ammoDefinition;  // how its shots look
  int32_t minDamage = 150, maxDamage = 200, fallbackDamage = 100;
  bool hasKrakenAttack = false;  // its arms hit several captains, and slow them

  void Take(const NpcTemplate& npc);

  bool HasLiveTarget() const { return static_cast<bool>(target_); }
  PlayerStatsOnline* CurrentTarget() const { return target_.Get(); }

  // ---- Server
  // The next check may drop it again.
  void ServerForceTarget(const NetworkIdentity& captain);
  // Who shoots at it becomes its target, unless it has one.
  void ServerNotifyAttackedBy(const NetworkIdentity& attacker);

  void OnServerStart() override;

 private:
  void Tick();
  Lookout Eyes() const;
  bool IsTargetValid(const PlayerStatsOnline* captain) const;
  // Krakens and admirals come to beginners' seas as well. There they take only who has hit them.
  bool IsSpared(const PlayerStatsOnline& captain) const;
  std::vector<PlayerStatsOnline*> PlayersInAttackRange() const;
  int32_t RollDamage() const;
  void ServerKrakenExtraSlams(const PlayerStatsOnline& mainTarget);
  Routine ServerAttackRoutine(ShotTarget aim);

  NpcIdentityOnline* npc_ = nullptr;
  Ref<PlayerStatsOnline> target_;
  double nextAttackTime_ = 0;  // network time
};
