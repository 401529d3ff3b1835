#include "game/npc/NpcIdentityOnline.h"

#include "base/Text.h"
#include "common/content/Catalogue.h"
#include "common/content/EventDefinitions.h"
#include "common/content/NpcTemplate.h"
#include "common/content/TrophyProgressKeys.h"
#include "common/maps/ShipMovement.h"
#include "engine/ProgramLocal.h"
#include "game/npc/NpcCombatController.h"
#include "game/npc/NpcPatrolController.h"
#include "game/progression/PlayerTrophyOnline.h"
#include "game/progression/TrophyBonusManager.h"

NpcIdentityOnline::NpcIdentityOnline()
    : Enemy(npcName,
            {TrophyProgressKeys::HitNpc, "damage_npc", TrophyProgressKeys::SinkNpc, QuestGoalType::KillNPC}) {
}

Event<NpcIdentityOnline&, NetworkIdentity*, int32_t>& NpcIdentityOnline::ServerDamaged() {
  static const ProgramLocal<Event<NpcIdentityOnline&, NetworkIdentity*, int32_t>> damaged;
  return *damaged;
}

Event<NpcIdentityOnline&, NetworkIdentity*, bool>& NpcIdentityOnline::ServerDied() {
  static const ProgramLocal<Event<NpcIdentityOnline&, NetworkIdentity*, bool>> died;
  return *died;
}

const NpcTemplate& NpcIdentityOnline::Template() const {
  static const NpcTemplate unknown;
  const auto& all = ContentOf<Catalogue<NpcTemplate>>();
  const auto row = static_cast<size_t>(npcType - 1);
  return row < all.Size() ? all[row] : unknown;
}

bool NpcIdentityOnline::IsAdmiral() const {
  constexpr std::string_view kAdmiral = "Admiral";
  return EqualIgnoreCase(InternalName().substr(0, kAdmiral.size()), kAdmiral);
}

bool NpcIdentityOnline::IsRenowned() const {
  constexpr int32_t kGreat = 100'000;  // hit points
  return IsAdmiral() || Template().maxHp >= kGreat ||
         Template().templateName == ContentOf<HalloweenEventDefinition>().pumpkinPrefab;
}

void NpcIdentityOnline::ServerBecome(const NpcTemplate& npc) {
  npcType = npc.npcType;
  npcName = npc.npcName;
  maxHp = npc.maxHp;
  currentHp = npc.maxHp;
  rewardGold = npc.rewardGold;
  rewardPearl = npc.rewardPearl;
  rewardXp = npc.rewardXp;
  useDamageShareReward = npc.useDamageShareReward;
  isEventCounterNpc = npc.isEventCounterNpc;
}

// Ships of a hunt, and most of those that many sink together, are nobody's to take.
std::optional<int64_t> NpcIdentityOnline::RewardForBoarders() const {
  if (isEventNpc || (useDamageShareReward && !Template().isBoardableThoughShared)) return std::nullopt;
  return rewardGold;
}

void NpcIdentityOnline::ServerOnVolley(float reloadSeconds) {
  constexpr float kExtraDelay = 2;
  if (auto* patrol = Sibling<NpcPatrolController>()) patrol->ServerPausePatrol(reloadSeconds + kExtraDelay);
}

void NpcIdentityOnline::RefreshSails() {
  if (auto* movement = Sibling<ShipMovement>()) {
    movement->hpPenaltyMultiplier =
        currentHp > 0 && LooksDamaged() ? Template().sailBrokenSpeedMultiplier : 1.0f;
  }
}

void NpcIdentityOnline::OnHurt(NetworkIdentity* attacker, int32_t hpBefore) {
  RefreshSails();
  if (attacker) {
    if (isEventNpc) PlayerTrophyOnline::ServerAdd(attacker->object(), TrophyProgressKeys::HitEventAdmiral, 1);
    if (auto* combat = Sibling<NpcCombatController>()) combat->ServerNotifyAttackedBy(*attacker);
  }
  ServerDamaged().Raise(*this, attacker, hpBefore);
}

void NpcIdentityOnline::OnDeath(NetworkIdentity* killer, bool forRestart) {
  if (auto* movement = Sibling<ShipMovement>()) movement->StopNow();
  ServerDied().Raise(*this, killer, forRestart);
  if (isEventNpc || (Template().giveRewardSkinOutsideEvents && !forRestart))
    ServerGiveEventAdmiralRewardSkin(killer);
  if (Template().isHuntBossWithTieredSkins) ServerGiveHuntTieredSkinReward(killer);
  if (!forRestart) ServerGiveDropsToVictors(killer);
}

std::string NpcIdentityOnline::KillKey() const {
  return TrophyProgressKeys::Sink(InternalName());
}

std::string_view NpcIdentityOnline::ExtraKillKey() const {
  return TrophyProgressKeys::IsAdmiral(InternalName()) ? TrophyProgressKeys::SinkAdmiral : std::string_view();
}

int64_t NpcIdentityOnline::BoostGold(const Object& captain, int64_t gold) const {
  return TrophyBonusManager::Boost(captain, TrophyStat::NpcGoldPercent, gold);
}
