#include "game/combat/PlayerCombatOnline.h"

#include "engine/ProgramLocal.h"

Event<PlayerCombatOnline&>& PlayerCombatOnline::AttackChanged() {
  static const ProgramLocal<Event<PlayerCombatOnline&>> changed;
  return *changed;
}

Event<const std::string&, int64_t>& PlayerCombatOnline::KillRewarded() {
  static const ProgramLocal<Event<const std::string&, int64_t>> rewarded;
  return *rewarded;
}

Event<const std::string&>& PlayerCombatOnline::SunkBy() {
  static const ProgramLocal<Event<const std::string&>> sunk;
  return *sunk;
}

Event<PlayerCombatOnline&>& PlayerCombatOnline::VictorySeen() {
  static const ProgramLocal<Event<PlayerCombatOnline&>> seen;
  return *seen;
}

void PlayerCombatOnline::OnTargetSynced(NetworkRef, NetworkRef) {
  if (IsOwner()) AttackChanged().Raise(*this);
}

void PlayerCombatOnline::TargetShowKillReward(std::string victimName, int64_t battlePoints) {
  KillRewarded().Raise(victimName, battlePoints);
}

void PlayerCombatOnline::TargetShowDeathMessage(std::string killerName) {
  SunkBy().Raise(killerName);
}

// ---- Nobody can attack yet

void PlayerCombatOnline::CmdStartAutoAttack(NetworkRef) {}
void PlayerCombatOnline::ServerForceStopAttack() {
  autoAttacking = false;
}
void PlayerCombatOnline::ServerOnPlayerKilledByMe(PlayerStatsOnline&) {}
void PlayerCombatOnline::TargetHarborNoFire() {}
