// Who may duel whom, and for what.
#include <algorithm>

#include "base/Numbers.h"
#include "base/Text.h"
#include "common/maps/HarborZone.h"
#include "common/maps/MapLocationOnline.h"
#include "common/operators/ConnectionIp.h"
#include "common/saving/PlayerSaveUtility.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/economy/PlayerStealthOnline.h"
#include "game/progression/PlayerLevelOnline.h"
#include "game/social/DuelManager.h"
#include "game/social/GroupManager.h"
#include "game/social/SocialNet.h"
#include "net/Network.h"

namespace {

constexpr std::string_view kInvitesOff = "DuelInvitesOff";
constexpr double kChallengePause = 0.5, kDeclinedPause = 30;

const Object* ShipAtPlay(int32_t accountId) {
  const Connection* captain = GroupManager::ConnOf(accountId);
  return captain ? &captain->player()->object() : nullptr;
}

int32_t LevelOf(int32_t accountId) {
  const Object* ship = ShipAtPlay(accountId);
  const auto* level = ship ? ship->Get<PlayerLevelOnline>() : nullptr;
  return level ? level->currentLevel.Get() : 0;
}

}  // namespace

// ---- What may be in the way

DuelManager::Refusal DuelManager::WhyNoDuel(int32_t accountId) const {
  const Object* ship = ShipAtPlay(accountId);
  const auto* stats = ship ? ship->Get<PlayerStatsOnline>() : nullptr;
  if (DuelOf(accountId)) return {"DUEL_BUSY"};
  if (!stats || !stats->IsAfloat()) return {"DUEL_DEAD"};
  if (HarborZone::Contains(*ship)) return {"DUEL_HARBOR"};
  return {};
}

// A hidden ship is never near enough, so that nobody finds it by challenges that it doesn't hear.
DuelManager::Refusal DuelManager::WhyHidden(int32_t challenger, int32_t target) {
  if (!PlayerStealthOnline::IsHidden(*ShipAtPlay(target))) return {};
  const auto there = GroupManager::Whereabouts(challenger, target);
  const auto* location = ShipAtPlay(challenger)->Get<MapLocationOnline>();
  return location && location->IsOn(there.mapNumber, there.mapLayer) ? TooFar() : Refusal{"DUEL_OTHER_MAP"};
}

DuelManager::Refusal DuelManager::TooFar() {
  return {"DUEL_TOO_FAR", std::to_string(static_cast<int>(MaxChallengeDistance))};
}

DuelManager::Refusal DuelManager::WhyTooFar(int32_t accountA, int32_t accountB) {
  const Object &a = *ShipAtPlay(accountA), &b = *ShipAtPlay(accountB);
  const auto* location = a.Get<MapLocationOnline>();
  if (!location || !location->IsSameMap(b.Get<MapLocationOnline>())) return {"DUEL_OTHER_MAP"};
  const bool isNear = Distance(a.position().Flat(), b.position().Flat()) <= MaxChallengeDistance;
  return isNear ? Refusal{} : TooFar();
}

DuelManager::Refusal DuelManager::WhyNoStake(int32_t accountA, int32_t accountB, int64_t stake) const {
  if (stake == 0) return {};
  if (ConnectionIp::SameIp(accountA, GroupManager::ConnOf(accountA), accountB,
                           GroupManager::ConnOf(accountB)))
    return {"DUEL_SAME_IP"};
  if (std::min(LevelOf(accountA), LevelOf(accountB)) < MinStakeLevel)
    return {"DUEL_STAKE_LEVEL", std::to_string(MinStakeLevel)};
  if (counters_.Today(DuelCounters::OfPair('s', accountA, accountB)) >= PairStakesPerDay)
    return {"DUEL_STAKE_LIMIT"};
  for (const int32_t account : {accountA, accountB}) {
    if (stake + counters_.Today(DuelCounters::OfOne('t', account)) > MaxStakePerDay)
      return {"DUEL_STAKE_DAILY", std::to_string(MaxStakePerDay)};
  }
  return {};
}

// ---- Requests

void DuelManager::OnRequest(const Connection& sender, const DuelRequestMsg& request) {
  const int32_t account = GroupManager::Admit(sender, requests_, kChallengePause);
  if (account == 0 || !counters_.IsLoaded()) return;
  const std::string_view arg = GroupManager::Typed(request.arg);
  switch (static_cast<DuelOp>(request.op)) {
    case DuelOp::Challenge:
      return DoChallenge(account, arg, {request.lossy, request.lossy ? request.stake : 0});
    case DuelOp::Accept:
      return DoAccept(account, arg, {request.lossy, request.stake});
    case DuelOp::Decline:
      return DoDecline(account);
    case DuelOp::Surrender:
      return DoSurrender(account);
    case DuelOp::SetInvites:
      return SetInvites(account, arg == "off");
  }
}

void DuelManager::DoChallenge(int32_t accountId, std::string_view wanted, Terms terms) {
  const auto refuse = [accountId](const Refusal& refusal, const std::string& name = {}) {
    GroupManager::Notice(accountId, refusal.key, name, refusal.limit);
  };
  const int32_t target = GroupManager::ResolveTarget(wanted);
  if (target == 0) return refuse({"FRIEND_NOT_FOUND"}, std::string(Trim(wanted)));
  if (target == accountId) return refuse({"DUEL_SELF"});
  if (terms.stake < 0 || terms.stake > MaxStake) return refuse({"DUEL_BAD_STAKE", std::to_string(MaxStake)});
  if (const Refusal own = WhyNoDuel(accountId)) return refuse(own);
  const std::string name = GroupManager::NameOf(target);
  if (PlayerSaveUtility::LoadInt(target, kInvitesOff) != 0) return refuse({"DUEL_TARGET_INVITES_OFF"}, name);
  if (const Refusal hidden = WhyHidden(accountId, target)) return refuse(hidden, name);
  if (WhyNoDuel(target)) return refuse({"DUEL_TARGET_BUSY"}, name);
  if (const Refusal way = WhyTooFar(accountId, target)) return refuse(way, name);
  if (!CanPay(accountId, terms.stake)) return refuse({"DUEL_NO_GOLD"});
  if (const Refusal stake = WhyNoStake(accountId, target, terms.stake)) return refuse(stake, name);
  const auto seen = challenges_.find(target);  // by the other one, who may still answer it
  if (seen != challenges_.end() && Now() < seen->second.until) {
    Challenge& challenge = seen->second;
    if (!challenge.isOff || challenge.from != accountId || challenge.terms != terms)
      return refuse({"DUEL_PENDING"}, name);
    challenge.isOff = false;
  } else if (declined_.IsOn({accountId, target})) {
    return refuse({"DUEL_WAIT"}, name);
  } else {
    challenges_[target] = {accountId, terms, Now() + InviteSeconds};
    Network::Current().SendTo(
        *GroupManager::ConnOf(target),
        DuelInviteMsg{accountId, GroupManager::NameOf(accountId), terms.isLossy, terms.stake});
  }
  GroupManager::Notice(accountId, "DUEL_SENT", name, {}, true);
}

void DuelManager::DoAccept(int32_t accountId, std::string_view from, Terms terms) {
  const auto found = challenges_.find(accountId);
  if (found == challenges_.end() || found->second.isOff || found->second.until < Now()) {
    Withdraw(accountId);
    return GroupManager::Notice(accountId, "DUEL_EXPIRED");
  }
  const Challenge challenge = found->second;
  const int32_t challenger = challenge.from;
  Withdraw(accountId);
  if (ParseInt(from) != challenger || terms != challenge.terms)
    return GroupManager::Notice(accountId, "DUEL_TERMS");

  const auto tell = [](int32_t account, int32_t other, const Refusal& refusal) {
    GroupManager::Notice(account, refusal.key, GroupManager::NameOf(other), refusal.limit);
  };
  for (const auto& [account, other] : {std::pair(accountId, challenger), std::pair(challenger, accountId)}) {
    if (const Refusal own = WhyNoDuel(account)) {
      tell(account, other, own);
      return tell(other, account, {"DUEL_TARGET_BUSY"});
    }
  }
  Refusal refusal = WhyTooFar(accountId, challenger);
  if (!refusal) refusal = WhyNoStake(accountId, challenger, terms.stake);
  if (!refusal && !TakeStakes(challenger, accountId, terms.stake)) refusal = {"DUEL_NO_GOLD"};
  if (!refusal) return Begin(challenger, accountId, terms);
  tell(accountId, challenger, refusal);
  tell(challenger, accountId, refusal);
}

void DuelManager::DoDecline(int32_t accountId) {
  const auto challenge = challenges_.find(accountId);
  if (challenge == challenges_.end()) return;
  const int32_t challenger = challenge->second.from;
  Withdraw(accountId);
  declined_.Begin({challenger, accountId}, kDeclinedPause);
  GroupManager::Notice(challenger, "DUEL_DECLINED", GroupManager::NameOf(accountId));
}

void DuelManager::DoSurrender(int32_t accountId) {
  const auto duel = DuelOf(accountId);
  if (!duel) return;
  const int32_t winner = duel->Other(accountId).account;
  Finish(duel, winner, "DUEL_SURRENDERED");
  Object& ship = GroupManager::ConnOf(accountId)->player()->object();
  if (duel->isLossy) ship.Get<PlayerStatsOnline>()->ServerSinkByDuelSurrender(GroupManager::NameOf(winner));
}

void DuelManager::SetInvites(int32_t accountId, bool areOff) {
  PlayerSaveUtility::SaveInt(accountId, kInvitesOff, areOff);
  PlayerSaveUtility::Flush(accountId);
  if (areOff) Withdraw(accountId);
  TellOfInvites(accountId);
  GroupManager::Notice(accountId, areOff ? "DUEL_INVITES_OFF" : "DUEL_INVITES_ON", {}, {}, true);
}

void DuelManager::TellOfInvites(int32_t accountId) {
  const bool areOff = PlayerSaveUtility::LoadInt(accountId, kInvitesOff) != 0;
  GroupManager::Notice(accountId, "DUEL_INVITES_SYNC", areOff ? "off" : "on", {}, true);
}

void DuelManager::Withdraw(int32_t challenged) {
  if (challenges_.erase(challenged) == 0) return;
  if (Connection* captain = GroupManager::ConnOf(challenged))
    Network::Current().SendTo(*captain, DuelInviteMsg{});
}

void DuelManager::ServerCallOffChallengesOf(int32_t challenger) {
  DuelManager* duels = Instance();
  if (!duels) return;
  for (auto& [challenged, challenge] : duels->challenges_) challenge.isOff |= challenge.from == challenger;
}
