// Each coin that is staked ends with exactly one captain. New gold is only what a win earns.
#include <algorithm>

#include "common/operators/ConnectionIp.h"
#include "common/saving/ActivityLog.h"
#include "common/saving/PlayerSaveUtility.h"
#include "engine/Object.h"
#include "game/economy/Coffer.h"
#include "game/progression/PlayerLevelOnline.h"
#include "game/social/DuelManager.h"
#include "game/social/GroupManager.h"

namespace {

Coffer EscrowOf(int32_t accountId) {
  return Coffer::InAccount(accountId, "DuelEscrow");
}

// From the escrow of one captain to another, or back to himself. What cannot be paid now stays there, until
// its owner comes again.
int64_t PayOut(int32_t from, int32_t to, int64_t most) {
  const Coffer escrow = EscrowOf(from);
  const int64_t gold = std::min(most, escrow.held(Goods::Gold).value_or(0));
  const auto context = ActivityLog::Context("duel", GroupManager::NameOf(from));
  return Coffer::Move(Goods::Gold, gold, escrow, Coffer::OfCaptain(to)) == Coffer::Result::Moved ? gold : 0;
}

}  // namespace

bool DuelManager::CanPay(int32_t accountId, int64_t stake) {
  return Coffer::OfCaptain(accountId).held(Goods::Gold) >= stake;
}

bool DuelManager::TakeStakes(int32_t accountA, int32_t accountB, int64_t stake) {
  if (stake == 0) return true;
  if (!CanPay(accountA, stake) || !CanPay(accountB, stake)) return false;
  PlayerSaveUtility::SaveTogether([&] {
    for (const auto& [account, other] : {std::pair(accountA, accountB), std::pair(accountB, accountA)}) {
      const auto context = ActivityLog::Context("duel", GroupManager::NameOf(other));
      std::ignore = Coffer::Move(Goods::Gold, stake, Coffer::OfCaptain(account), EscrowOf(account));
    }
    counters_.Add(DuelCounters::OfPair('s', accountA, accountB), 1);
    for (const int32_t account : {accountA, accountB})
      counters_.Add(DuelCounters::OfOne('t', account), stake);
  });
  return true;
}

int64_t DuelManager::Settle(Duel& duel, int32_t winner, bool wasFought) {
  int64_t reward = 0;
  PlayerSaveUtility::SaveTogether([&] {
    for (const Side& side : duel.sides) PayOut(side.account, winner == 0 ? side.account : winner, duel.stake);
    if (winner != 0 && wasFought) reward = Reward(duel, winner);
  });
  return reward;
}

int64_t DuelManager::Reward(Duel& duel, int32_t winner) {
  const auto& [a, b] = duel.sides;
  const std::string pair = DuelCounters::OfPair('p', a.account, b.account),
                    wins = DuelCounters::OfOne('w', winner);
  const auto isBeginner = [](const Side& side) {
    const Object* ship = ShipOf(side);
    const auto* level = ship ? ship->Get<PlayerLevelOnline>() : nullptr;
    return !level || level->currentLevel < MinRewardLevel;
  };
  if (Clock::Current().UnscaledTime() - duel.startedAt < MinRewardSeconds || duel.Of(winner).hpLost < 1 ||
      std::ranges::any_of(duel.sides, isBeginner) ||
      ConnectionIp::SameIp(a.account, GroupManager::ConnOf(a.account), b.account,
                           GroupManager::ConnOf(b.account)) ||
      counters_.Today(pair) >= PairRewardsPerDay || counters_.Today(wins) >= WinRewardsPerDay)
    return 0;
  const int64_t gold = duel.isLossy ? LossyReward : LosslessReward;
  const auto context = ActivityLog::Context("duel_reward", GroupManager::NameOf(duel.Other(winner).account));
  if (Coffer::Move(Goods::Gold, gold, Coffer::World(), Coffer::OfCaptain(winner)) != Coffer::Result::Moved)
    return 0;
  counters_.Add(pair, 1);
  counters_.Add(wins, 1);
  return gold;
}

void DuelManager::GiveBack(int32_t accountId) {
  if (const int64_t gold = PayOut(accountId, accountId, INT64_MAX); gold > 0)
    GroupManager::Notice(accountId, "DUEL_ESCROW_BACK", {}, std::to_string(gold), true);
}
