#include "game/combat/PlayerRepairmanJohnOnline.h"

#include "common/content/Catalogue.h"
#include "common/content/PlayerShipTemplate.h"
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
  return buffs && buffs->HasRepairmanJohn() && stats && stats->IsAfloat() &&
         stats->currentHp < stats->maxHp && !(combat && combat->autoAttacking);
}

void PlayerRepairmanJohnOnline::Work() {
  constexpr int kSeconds = 3;
  seconds_ = ShouldRepair() ? seconds_ + 1 : -1;
  if (seconds_ < kSeconds) return;
  seconds_ = 0;
  auto& stats = *Sibling<PlayerStatsOnline>();
  // Fire of pirates counts as well: a strong one still sinks who flees.
  stats.ServerHeal(ContentOf<PlayerShipTemplate>().HealPerTick(true, stats.IsUnderAttack()));
}
