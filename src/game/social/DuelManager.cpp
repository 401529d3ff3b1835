#include "game/social/DuelManager.h"

#include <algorithm>
#include <set>

#include "base/Format.h"
#include "base/Numbers.h"
#include "common/Captain.h"
#include "common/OnlineAccounts.h"
#include "common/maps/HarborZone.h"
#include "common/maps/MapLocationOnline.h"
#include "common/saving/ServerAuditLog.h"
#include "engine/Scene.h"
#include "game/accounts/PlayerShipProfileOnline.h"
#include "game/combat/PlayerCombatOnline.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/economy/PlayerItemInventoryOnline.h"
#include "game/economy/PlayerStealthOnline.h"
#include "game/server/ServerRestartManager.h"
#include "game/social/GroupManager.h"
#include "game/social/SocialNet.h"
#include "net/Network.h"

namespace {

int32_t AccountOf(const Object& ship) {
  const auto* profile = ship.Get<PlayerShipProfileOnline>();
  return profile ? profile->accountId.Get() : 0;
}

void SetOpponent(Object* ship, uint32_t opponent) {
  if (auto* profile = ship ? ship->Get<PlayerShipProfileOnline>() : nullptr) profile->duelOpponent = opponent;
}

}  // namespace

// ---- Questions

DuelManager* DuelManager::Instance() {
  return Scene::Current().First<DuelManager>();
}

double DuelManager::Now() {
  return Clock::Current().UnscaledTime();
}

std::shared_ptr<DuelManager::Duel> DuelManager::DuelOf(int32_t accountId) const {
  const auto found = byAccount_.find(accountId);
  return found == byAccount_.end() ? nullptr : found->second;
}

bool DuelManager::AreDueling(const Object& shipA, const Object& shipB) {
  const auto* profile = shipA.Get<PlayerShipProfileOnline>();
  const auto* other = shipB.Get<NetworkIdentity>();
  return profile && other && profile->duelOpponent != 0 && profile->duelOpponent == other->netId();
}

bool DuelManager::IsDueling(const Object& ship) {
  const auto* profile = ship.Get<PlayerShipProfileOnline>();
  return profile && profile->duelOpponent != 0;
}

std::shared_ptr<DuelManager::Duel> DuelManager::DuelBetween(const Object& shipA, const Object& shipB) {
  const DuelManager* duels = AreDueling(shipA, shipB) ? Instance() : nullptr;
  return duels ? duels->DuelOf(AccountOf(shipA)) : nullptr;
}

bool DuelManager::InDuel(int32_t accountId) {
  const DuelManager* duels = Instance();
  return duels && duels->DuelOf(accountId);
}

// The ship of the duel, which may lie at sea without its captain by now.
Object* DuelManager::ShipOf(const Side& side) {
  NetworkIdentity* ship = Network::Current().Find(side.ship);
  return ship ? &ship->object() : nullptr;
}

bool DuelManager::HasLeft(const Duel& duel, const Side& side) {
  const Connection* captain = GroupManager::ConnOf(side.account);
  if (!captain || captain->player()->netId() != side.ship) return true;
  const Object& ship = captain->player()->object();
  const auto* location = ship.Get<MapLocationOnline>();
  return !location || !location->IsOn(duel.mapNumber, duel.mapLayer) || HarborZone::Contains(ship);
}

// ---- What the fight tells

int32_t DuelManager::ServerClampLosslessDamage(const Object& victim, const Object* attacker, int32_t amount) {
  const int32_t hp = victim.Get<PlayerStatsOnline>()->currentHp;
  const auto duel = attacker ? DuelBetween(victim, *attacker) : nullptr;
  return duel && !duel->isLossy ? std::min(amount, std::max(0, hp - 1)) : amount;
}

void DuelManager::ServerAfterDamage(Object& victim, Object* attacker, int32_t hpLost) {
  const auto& stats = *victim.Get<PlayerStatsOnline>();
  // He comes back with a tenth of his hull.
  if (stats.isDead) ServerCallOffChallengesOf(AccountOf(victim));
  const int32_t account = IsDueling(victim) ? AccountOf(victim) : 0;
  if (!InDuel(account)) return;
  const auto duel = Instance()->DuelOf(account);
  Side& side = duel->Of(account);
  const int32_t missingBefore = stats.maxHp - stats.currentHp - hpLost;
  side.hpOwed = std::min(side.hpOwed, missingBefore);  // or he had a second hull for a fight with others
  if (!attacker || !AreDueling(victim, *attacker)) {
    if (stats.isDead) Instance()->Finish(duel, 0, "DUEL_THIRD_PARTY");
    return;
  }
  side.hpLost += hpLost;
  side.hpOwed += hpLost;
  if (!duel->isLossy && stats.currentHp < 2) Instance()->Finish(duel, duel->Other(account).account);
}

bool DuelManager::ServerOnDuelKill(Object& killer, Object& victim) {
  const auto duel = DuelBetween(killer, victim);
  if (duel) Instance()->Finish(duel, AccountOf(killer));
  return duel != nullptr;
}

// ---- The course of a duel

void DuelManager::OnCreate() {
  Network& network = Network::Current();
  if (!network.IsServer()) return;
  network.OnMessageFromClient<DuelRequestMsg>([](const Connection& sender, const DuelRequestMsg& request) {
    if (DuelManager* duels = Instance()) duels->OnRequest(sender, request);
  });
  OnlineAccounts::Events().accountLoaded.Subscribe(*this, [this](const Object& ship) {
    const int32_t captain = Captain::Of(ship).account;
    TellOfInvites(captain);
    Withdraw(captain);  // a challenge from before he lost his line, which he no longer sees
    if (const auto duel = DuelOf(captain))
      SendState(*duel);  // on another device now
    else
      GiveBack(captain);
  });
  counters_.Load(*this);
  Every(1, 1, [this] { Tick(); });
}

void DuelManager::Begin(int32_t challenger, int32_t accountId, Terms terms) {
  const auto sideOf = [](int32_t account) {
    return Side{.account = account, .ship = GroupManager::ConnOf(account)->player()->netId()};
  };
  const auto duel = std::make_shared<Duel>(Duel{.sides = {sideOf(challenger), sideOf(accountId)},
                                                .isLossy = terms.isLossy,
                                                .stake = terms.stake,
                                                .startedAt = Now()});
  const auto& place = *ShipOf(duel->sides[0])->Get<MapLocationOnline>();
  duel->mapNumber = place.mapNumber;
  duel->mapLayer = place.mapLayer;

  for (const auto& [challenged, challenge] : std::map(challenges_)) {
    for (const Side& side : duel->sides) {
      if (side.account == challenged || side.account == challenge.from) Withdraw(challenged);
    }
  }
  for (const Side& side : duel->sides) {
    Object& ship = *ShipOf(side);
    if (auto* stealth = ship.Get<PlayerStealthOnline>()) stealth->ServerBreakInvisible();
    // Whoever leaves the map loses.
    if (auto* items = ship.Get<PlayerItemInventoryOnline>()) items->ServerCancelJourney();
    SetOpponent(&ship, duel->Other(side.account).ship);
    byAccount_[side.account] = duel;
  }
  SendState(*duel);
  for (const Side& side : duel->sides) {
    GroupManager::Notice(side.account, "DUEL_STARTED",
                         GroupManager::NameOf(duel->Other(side.account).account), {}, true);
  }
  ServerAuditLog::Log("duel.start", AuditSeverity::Info, challenger, GroupManager::NameOf(challenger),
                      Format("Düello: {0} · {1}{2}", GroupManager::NameOf(accountId), accountId,
                             terms.isLossy ? Format(" · kayıplı, bahis {0}", terms.stake) : " · kayıpsız"),
                      "duel");
}

void DuelManager::Tick() {
  std::set<std::shared_ptr<Duel>> duels;
  for (const auto& [account, duel] : byAccount_) duels.insert(duel);
  for (const auto& duel : duels) Watch(duel);
  const double now = Now();
  for (const auto& [challenged, challenge] : std::map(challenges_)) {
    if (challenge.until < now) Withdraw(challenged);
  }
}

void DuelManager::Watch(const std::shared_ptr<Duel>& duel) {
  // Before a restart everybody leaves, one a little sooner than the other.
  if (ServerRestartManager::IsGoingDown()) return Finish(duel, 0);
  const auto& [a, b] = duel->sides;
  const bool hasALeft = HasLeft(*duel, a), hasBLeft = HasLeft(*duel, b);
  const double secondsLeft = duel->startedAt + DurationSeconds - Now();
  if (hasALeft != hasBLeft)
    Finish(duel, hasALeft ? b.account : a.account, "DUEL_FORFEIT");
  else if (hasALeft || secondsLeft <= 0)
    Finish(duel, 0);
  else if (static_cast<int>(secondsLeft) % 10 == 0)
    SendState(*duel);
}

void DuelManager::Finish(const std::shared_ptr<Duel>& duel, int32_t winner, std::string_view reason) {
  for (const Side& side : duel->sides) byAccount_.erase(side.account);
  for (const Side& side : duel->sides) {
    Object* ship = ShipOf(side);
    if (!ship) continue;
    SetOpponent(ship, 0);
    if (auto* guns = ship->Get<PlayerCombatOnline>()) {
      guns->ServerForceStopAttack();
      if (const Object* other = ShipOf(duel->Other(side.account))) guns->shotsInFlight.DropAt(*other);
    }
    auto* stats = ship->Get<PlayerStatsOnline>();
    if (!duel->isLossy) stats->ServerSetHpForDuel(SaturatingAdd(stats->currentHp.Get(), side.hpOwed));
  }
  const int64_t reward = Settle(*duel, winner, reason.empty());
  TellOfEnd(*duel, winner, reason, reward);
  SendState(*duel);
}

void DuelManager::TellOfEnd(const Duel& duel, int32_t winner, std::string_view reason, int64_t reward) {
  const int32_t loser = winner == 0 ? 0 : duel.Other(winner).account;
  const std::string loserName = loser == 0 ? std::string() : GroupManager::NameOf(loser);
  if (winner != 0) {
    GroupManager::Notice(winner, "DUEL_WON", loserName, std::to_string(reward + 2 * duel.stake), true);
    GroupManager::Notice(loser, "DUEL_LOST", GroupManager::NameOf(winner), std::to_string(duel.stake));
  } else if (reason.empty()) {
    reason = "DUEL_DRAW";
  }
  for (const Side& side : duel.sides) {
    if (!reason.empty()) GroupManager::Notice(side.account, reason, loserName, {}, true);
  }
  const int32_t first = winner == 0 ? duel.sides[0].account : winner;
  ServerAuditLog::Log("duel.end", AuditSeverity::Info, first, GroupManager::NameOf(first),
                      Format("{0} · bahis {1} · ödül {2} · {3}",
                             winner == 0 ? "Düello berabere" : "Düello kazanıldı: " + loserName, duel.stake,
                             reward, reason.empty() ? "normal" : reason),
                      "duel");
}

void DuelManager::SendState(const Duel& duel) const {
  const double secondsLeft = duel.startedAt + DurationSeconds - Now();
  for (const Side& side : duel.sides) {
    Connection* captain = GroupManager::ConnOf(side.account);
    if (!captain) continue;
    Network::Current().SendTo(
        *captain, DuelStateMsg{.active = DuelOf(side.account).get() == &duel,
                               .lossy = duel.isLossy,
                               .opponentName = GroupManager::NameOf(duel.Other(side.account).account),
                               .stake = duel.stake,
                               .secondsLeft = static_cast<float>(std::max(0.0, secondsLeft))});
  }
}
