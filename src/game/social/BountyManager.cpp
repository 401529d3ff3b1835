#include "game/social/BountyManager.h"

#include <algorithm>

#include "base/Format.h"
#include "common/Captain.h"
#include "common/OnlineAccounts.h"
#include "common/saving/ActivityLog.h"
#include "common/saving/PlayerSaveUtility.h"
#include "game/accounts/PlayerShipProfileOnline.h"
#include "game/combat/PlayerCombatOnline.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/social/GroupManager.h"
#include "game/social/SocialNet.h"
#include "net/Network.h"

namespace {

constexpr std::string_view kStreak = "BountyStreak";  // kills since the captain was last sunk himself

void Announce(std::string_view key, std::string a, std::string b, int64_t gold) {
  Network::Current().SendToAll(
      GroupNoticeMsg{std::string(key), std::move(a), std::move(b), true, std::to_string(gold)});
}

}  // namespace

int64_t BountyManager::BountyFor(int32_t streak) {
  return std::clamp<int64_t>((int64_t{streak} - MinStreak + 1) * PerKill, 0, MaxBounty);
}

void BountyManager::OnCreate() {
  OnlineAccounts::Events().loggedIn.Subscribe(*this, [](const Object& ship) {
    if (auto* profile = ship.Get<PlayerShipProfileOnline>())
      profile->bounty = BountyFor(PlayerSaveUtility::LoadInt(Captain::Of(ship).account, kStreak));
  });
  PlayerCombatOnline::CaptainSunk().Subscribe(*this, [](const PlayerCombatOnline::Kill& kill) {
    auto* killer = kill.killer.Get<PlayerShipProfileOnline>();
    auto* victim = kill.victim.Get<PlayerShipProfileOnline>();
    if (!killer || !victim) return;
    if (kill.isCounted) OnCountedKill(*killer, *victim);
    Network::Current().SendToAll(WarBoardKillMsg{killer->playerName, victim->playerName});
  });
}

void BountyManager::OnCountedKill(PlayerShipProfileOnline& killer, PlayerShipProfileOnline& victim) {
  if (killer.accountId < 1 || victim.accountId < 1) return;
  PlayerSaveUtility::SaveTogether([&] {
    if (const int64_t bounty = victim.bounty; bounty > 0) Claim(killer, victim, bounty);
    victim.bounty = 0;
    PlayerSaveUtility::SaveInt(victim.accountId, kStreak, 0);
    const int32_t streak = PlayerSaveUtility::LoadInt(killer.accountId, kStreak) + 1;
    PlayerSaveUtility::SaveInt(killer.accountId, kStreak, streak);
    if (killer.bounty == BountyFor(streak)) return;
    killer.bounty = BountyFor(streak);
    Announce("BOUNTY_SET", killer.playerName, {}, killer.bounty);
  });
}

void BountyManager::Claim(PlayerShipProfileOnline& killer, const PlayerShipProfileOnline& victim,
                          int64_t bounty) {
  if (auto* wallet = killer.Sibling<PlayerWalletOnline>()) {
    const auto context = ActivityLog::Context("bounty", victim.playerName);
    wallet->ServerAddGold(bounty);
  }
  Announce("BOUNTY_CLAIMED", killer.playerName, victim.playerName, bounty);
  GroupManager::Notice(killer.accountId, "BOUNTY_YOU_CLAIMED", victim.playerName, std::to_string(bounty),
                       true);
  ServerAuditLog::Log("bounty.claim", AuditSeverity::Info, killer.accountId, killer.playerName.Get(),
                      Format("Ödül avı: {0} · {1} batırıldı, +{2} altın.", victim.playerName.Get(),
                             victim.accountId.Get(), bounty),
                      "bounty");
}
