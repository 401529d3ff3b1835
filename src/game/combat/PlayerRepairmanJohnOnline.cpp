#include "game/combat/PlayerRepairmanJohnOnline.h"

#include "engine/Clock.h"
#include "game/combat/PlayerCombatOnline.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/combat/PlayerTimedBuffOnline.h"

void PlayerRepairmanJohnOnline::OnServerStart() {
  Every(1, 1, [this] { Work(); });
}

bool PlayerRepairmanJohnOnline::ShouldRepair() const {
  const auto* buffs = object().Get<PlayerTimedBuffOnline>();
  const auto* stats = object().Get<PlayerStatsOnline>();
  const auto* combat = object().Get<PlayerCombatOnline>();
  return buffs && buffs->HasRepairmanJohn() && stats && !stats->isDead && stats->currentHp > 0 &&
         stats->currentHp < stats->maxHp && !(combat && combat->autoAttacking);
}

void PlayerRepairmanJohnOnline::Work() {
  const bool wasActive = johnRepairActive;
  johnRepairActive = ShouldRepair();
  const double now = Clock::Current().GameTime();
  if (!johnRepairActive || (wasActive && now < nextHeal_)) return;
  if (wasActive) object().Get<PlayerStatsOnline>()->ServerHeal(healAmount);
  nextHeal_ = now + tickSeconds;
}
