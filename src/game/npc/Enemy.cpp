/*
 * Takes damage for an enemy, remembers who did it and pays out at its end. ServerTakeDamage
 * records each hit and calls Sink when no hp is left. Sink, ServerForceExplodeForRestart and
 * ServerPayPartialSharedRewardsBeforeDespawn are the three ends, and deathHandled_ lets just one
 * of them run until ServerSetData clears it. Shared rewards go through PayShares to Pay, one
 * captain at a time.
 */
#include "game/npc/Enemy.h"

#include <algorithm>

#include "base/Numbers.h"
#include "common/content/NpcNames.h"
#include "common/content/QuestGoalDisplay.h"
#include "common/content/TrophyProgressKeys.h"
#include "common/operators/BetaBoost.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/npc/EnemySpawner.h"
#include "game/progression/PlayerQuestOnline.h"
#include "game/progression/PlayerTrophyOnline.h"
#include "net/Network.h"

bool Enemy::IsNamedBy(const QuestGoal& goal) const {
  // A goal can name this enemy in two ways: as a kill, or as a progress event under its kill key.
  return !goal.targetName.empty() &&
         (QuestGoalDisplay::MatchesKill(goal, InternalName(), keys_.goal) ||
          (goal.goalType == QuestGoalType::ProgressEvent && goal.targetName == KillKey()));
}

std::string Enemy::FighterName() const {
  return NpcNames::Display(InternalName());
}

bool Enemy::LooksDamaged() const {
  // With a ratio of 0.4 and a maxHp of 500 this begins at 200. The first test is there because 0
  // hp of 0 would count as damaged too.
  return maxHp > 0 && static_cast<float>(currentHp) <= BrokenHpRatio() * static_cast<float>(maxHp);
}

void Enemy::ServerSetData(std::string newName, int32_t hp, int64_t gold, int32_t xp, int64_t pearl) {
  if (!ServerGuard()) return;
  name_ = std::move(newName);
  maxHp = std::max(hp, 1);
  currentHp = maxHp.Get();
  rewardGold = std::max<int64_t>(gold, 0);
  rewardPearl = std::max<int64_t>(pearl, 0);
  rewardXp = std::max(xp, 0);
  // The old hits and the old end belong to the enemy it was. With both reset, the same object can
  // be hurt and pay again.
  shares_.Clear();
  deathHandled_ = false;
}

// ---- Hits

int32_t Enemy::ServerTakeDamage(int32_t amount, NetworkIdentity* attacker) {
  if (!ServerGuard() || amount < 1 || currentHp < 1 || deathHandled_) return 0;
  // Only what the hull still had is counted: a hit of 300 on 120 hp records and returns 120.
  const int32_t before = currentHp, applied = std::min(amount, before);
  currentHp = before - applied;
  if (attacker) {
    shares_.Record(*attacker, applied);
    PlayerTrophyOnline::ServerAdd(attacker->object(), TrophyProgressKeys::Hit(InternalName()), 1);
    PlayerTrophyOnline::ServerAdd(attacker->object(), keys_.hit, 1);
    if (auto* quests = attacker->object().Get<PlayerQuestOnline>())
      quests->ServerNotifyProgress(keys_.damage, applied);
  }
  OnHurt(attacker, before);
  if (currentHp < 1 && !deathHandled_) Sink(attacker);
  return applied;
}

void Enemy::Sink(NetworkIdentity* killer) {
  // Set before anything else, so that damage caused by what follows cannot start a second end.
  deathHandled_ = true;
  ServerBlowUp();

  std::vector<NetworkIdentity*> victors;
  if (useDamageShareReward) {
    for (const auto& share : shares_.Present()) victors.push_back(share.ship.Get());
  }
  // With shared rewards the killer may be in the list already and must not count twice; without
  // them this is the only entry.
  if (killer && std::ranges::find(victors, killer) == victors.end()) victors.push_back(killer);
  // The list below holds only a view of this string, so it has to outlive the loop.
  const std::string killKey = KillKey();
  for (NetworkIdentity* victor : victors) {
    for (const std::string_view key : {keys_.kill, std::string_view(killKey), ExtraKillKey()})
      PlayerTrophyOnline::ServerAdd(victor->object(), key, 1);
  }

  NetworkIdentity* best = useDamageShareReward ? shares_.Top() : killer;
  if (useDamageShareReward) {
    int64_t total = 0;
    // Only captains who are present make up the whole. With 600 and 200 done by two of them and
    // 200 by one ashore it is 800, so the two get 75 and 25 percent and the full reward is still
    // paid.
    for (const auto& share : shares_.Present()) total += share.damage;
    PayShares(total, Counts::Kill, "GiveSharedRewards");
  } else if (killer) {
    Pay(*killer, 1, Counts::Kill, "GiveRewards");
  }
  if (best) GiveSpoils(*best);
  Die(killer, false);
}

void Enemy::Die(NetworkIdentity* killer, bool forRestart) {
  OnDeath(killer, forRestart);
  if (ownerSpawner) ownerSpawner->ServerNotifyKilled(*this);
}

// ---- What they pay

void Enemy::PayShares(int64_t whole, Counts counts, std::string_view reason) {
  for (const auto& share : shares_.Present()) {
    if (!share.ship) continue;
    const double part = static_cast<double>(share.damage) / static_cast<double>(std::max<int64_t>(whole, 1));
    try {
      // If hull was regained during the fight, one captain's damage can exceed maxHp; the limit
      // keeps the pay at one full reward.
      Pay(*share.ship, std::min(part, 1.0), counts, reason);
    } catch (const std::exception& error) {  // the others are paid all the same
      LogError("[{}] Account {} is not paid: {}", TypeName(), share.accountId, error.what());
    }
  }
}

void Enemy::Pay(NetworkIdentity& captain, double share, Counts counts, std::string_view reason) {
  const auto part = [share]<class Whole>(Whole amount) {
    return RoundHalfEven<Whole>(static_cast<double>(amount) * share);
  };
  Object& ship = captain.object();
  // The live multiplier comes before the share, the captain's own boost after it. Each part is
  // rounded alone: three equal thirds of 100 come to 33 each.
  const int64_t gold = BoostGold(ship, part(BetaBoost::Loot(rewardGold)));
  const int64_t pearl = part(BetaBoost::Loot(rewardPearl));
  const int32_t xp = part(BetaBoost::Xp(rewardXp));

  const Caller caller = {TypeName(), reason};
  auto* wallet = ship.Get<PlayerWalletOnline>();
  if (wallet) {
    wallet->ServerAddGold(gold, caller);
    wallet->ServerAddPearl(pearl, caller);
  }
  if (auto* stats = ship.Get<PlayerStatsOnline>(); stats && xp > 0) stats->ServerAddXp(xp);
  if (auto* quests = ship.Get<PlayerQuestOnline>(); quests && counts == Counts::Kill)
    quests->ServerNotifyKill(InternalName(), keys_.goal);
  if (wallet && wallet->connection())
    wallet->ToOwner<&PlayerWalletOnline::TargetShowNpcReward>(InternalName(), IsRenowned(), gold, pearl, xp);
}

std::vector<DamageShareOwners::Share> Enemy::ServerDamageRanking() {
  if (!ServerGuard()) return {};
  auto ranking = shares_.All();
  // A stable sort leaves equals in the order of the list.
  std::ranges::stable_sort(ranking, std::greater{}, &DamageShareOwners::Share::damage);
  return ranking;
}

// ---- What they pay when they go unsunk

bool Enemy::ServerForceExplodeForRestart() {
  if (!ServerGuard() || deathHandled_ || currentHp < 1 || currentHp >= maxHp || shares_.IsEmpty())
    return false;
  deathHandled_ = true;
  ServerBlowUp();
  // Measured against the full hull and not the damage done: 300 of 1000 hp earns 30 percent, and
  // quests do not count it as a kill.
  PayShares(maxHp, Counts::DamageOnly, "GiveRestartPartialRewards");
  currentHp = 0;
  Die(shares_.Top(), true);
  return true;
}

void Enemy::ServerPayPartialSharedRewardsBeforeDespawn() {
  if (!ServerGuard() || deathHandled_ || !useDamageShareReward || shares_.IsEmpty()) return;
  // The hp stays as it is and the spawner is not told; this flag alone keeps later hits from
  // paying again.
  deathHandled_ = true;
  PayShares(maxHp, Counts::DamageOnly, "GiveRestartPartialRewards");
}
