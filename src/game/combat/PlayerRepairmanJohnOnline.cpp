#include "game/combat/PlayerRepairmanJohnOnline.h"

#include "engine/Clock.h"
#include "game/combat/PlayerCombatOnline.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/combat/PlayerTimedBuffOnline.h"

void PlayerRepairmanJohnOnline::OnServerStart() {
  Every(1, 1, [this] { Work(); });
}

bool PlayerRepairmanJohnOnline::ShouldRepair() const {
  const auto* buffs = Sibling<PlayerTimedBuffOnline>();
  const auto* stats = Sibling<PlayerStatsOnline>();
  const auto* combat = Sibling<PlayerCombatOnline>();
  return buffs && buffs->HasRepairmanJohn() && stats && !stats->isDead && stats->currentHp > 0 &&
         stats->currentHp < stats->maxHp && !(combat && combat->autoAttacking);
}

void PlayerRepairmanJohnOnline::Work() {
  const bool wasActive = johnRepairActive;
  johnRepairActive = ShouldRepair();
  const double now = Clock::Current().GameTime();
  if (!johnRepairActive || (wasActive && now < nextHeal_)) return;
  if (wasActive) Sibling<PlayerStatsOnline>()->ServerHeal(healAmount);
  nextHeal_ = now + tickSeconds;
}
