#include "game/accounts/PlayerOfflineKeeper.h"

#include "base/Format.h"
#include "common/Captain.h"
#include "common/maps/ShipMovement.h"
#include "common/saving/ActivityLog.h"
#include "common/saving/PlayerSaveUtility.h"
#include "engine/Clock.h"
#include "engine/Object.h"
#include "engine/Routine.h"
#include "game/accounts/PlayerIdentityOnline.h"
#include "game/combat/PlayerCombatOnline.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/server/CorvaneNetworkManager.h"
#include "game/server/PlayerSessionSaveOnline.h"
#include "game/social/DuelManager.h"
#include "game/store/PlayerPremiumOnline.h"

PlayerOfflineKeeper* PlayerOfflineKeeper::ServerFindOfflineShip(int32_t accountId) {
  const Captain captain = Captain::AtSea(accountId);
  auto* keeper = captain ? captain.ship->object().Get<PlayerOfflineKeeper>() : nullptr;
  return keeper && keeper->isOffline ? keeper : nullptr;
}

void PlayerOfflineKeeper::CmdBeginLogout() {
  const auto* stats = Sibling<PlayerStatsOnline>();
  const auto* premium = Sibling<PlayerPremiumOnline>();
  serverLogoutBeganAt_ = Clock::Current().NetworkTime();
  serverLogoutSeconds_ = premium && premium->IsPremium() ? MinPremiumLogoutSeconds : MinServerLogoutSeconds;
  serverLogoutStartPos_ = object().position();
  serverLogoutBeganDead_ = stats && stats->isDead;
  DuelManager::ServerCallOffChallengesOf(Captain::Of(object()).account);
}

std::optional<std::string> PlayerOfflineKeeper::ServerWhyNoImmediateLogout() const {
  const auto* stats = Sibling<PlayerStatsOnline>();
  const auto* combat = Sibling<PlayerCombatOnline>();
  if (stats && stats->isDead) return std::nullopt;
  if (serverLogoutBeganAt_ < 0) return "no_countdown";
  const double elapsed = Clock::Current().NetworkTime() - serverLogoutBeganAt_;
  if (elapsed < serverLogoutSeconds_) return "countdown_short:" + FormatNumber(elapsed, "0.0");
  if (elapsed > MaxLogoutSeconds) return "countdown_over";
  // A sunk ship moves to the place where it comes back.
  const float way = Distance(object().position().Flat(), serverLogoutStartPos_.Flat());
  if (way > 0.5f && !serverLogoutBeganDead_) return "moved";
  if (combat && combat->autoAttacking) return "attacking";
  if (stats && (stats->IsUnderAttack() || stats->lastDamageTime > serverLogoutBeganAt_)) return "damaged";
  if (stats && stats->IsDoomed()) return "doomed";
  return std::nullopt;
}

void PlayerOfflineKeeper::CmdRequestImmediateDestroy() {
  const auto reason = ServerWhyNoImmediateLogout();
  if (auto* movement = Sibling<ShipMovement>()) movement->StopNow();
  if (reason) {
    ServerSaveShip(object());
    ActivityLog::Event(this, "logout.denied_immediate", "Anında çıkış reddedildi: " + *reason,
                       AuditSeverity::Warn);
    return;
  }
  offlineRoutine_.Stop();
  ServerSaveShip(object());
  CorvaneNetworkManager::ServerLogOut(object(), connection());
  isOffline = true;
  ServerLeaveForGood();
}

void PlayerOfflineKeeper::ServerBeginOfflineCountdown(double seconds) {
  if (!ServerGuard() || isOffline) return;
  isOffline = true;
  ServerSaveShip(object());
  if (auto* combat = Sibling<PlayerCombatOnline>()) combat->ServerForceStopAttack();
  if (auto* movement = Sibling<ShipMovement>()) movement->StopNow();
  Network::Current().RemoveOwner(identity());
  offlineRoutine_ = StayInTheWorld(std::max(seconds, 0.0));
}

void PlayerOfflineKeeper::ServerCaptainIsBack() {
  offlineRoutine_.Stop();
  isOffline = false;
  serverLogoutBeganAt_ = -1;
}

bool PlayerOfflineKeeper::ServerIsInFight() const {
  // A ship that never fired has 0.
  const double lately = std::max(Clock::Current().NetworkTime() - MinServerLogoutSeconds, 0.0);
  const auto* combat = Sibling<PlayerCombatOnline>();
  const auto* stats = Sibling<PlayerStatsOnline>();
  return (combat && combat->nextFireTime > lately) ||
         (stats && (stats->lastDamageTime > lately || stats->pendingDamage > 0));
}

Routine PlayerOfflineKeeper::StayInTheWorld(double seconds) {
  co_await RealSeconds{seconds};
  ServerEndOfflineCountdown();
}

void PlayerOfflineKeeper::ServerEndOfflineCountdown() {
  ServerSaveShip(object());
  ServerLeaveForGood();
}

void PlayerOfflineKeeper::ServerLeaveForGood() {
  auto* player = Sibling<PlayerIdentityOnline>();
  if (player && player->MaySave()) {
    // What the ship does in its last moment must not wake the account's data again.
    player->CloseSaves();
    PlayerSaveUtility::ReleaseFromMemory(player->playerId);
  }
  object().Destroy();
}
