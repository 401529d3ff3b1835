// What sinking another captain brings: battle points, unless one of five guards finds that too easy.
#include <cmath>

#include "base/Format.h"
#include "common/Captain.h"
#include "common/operators/ConnectionIp.h"
#include "common/saving/ActivityLog.h"
#include "common/saving/TrailData.h"
#include "game/combat/PlayerCombatOnline.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/combat/PvpFarmGuard.h"
#include "game/progression/PlayerRankingStatsOnline.h"
#include "game/social/DuelManager.h"
#include "game/social/GroupManager.h"
#include "game/social/PlayerGuildOnline.h"
#include "net/Network.h"

namespace {

struct Reason {
  std::string_view key;
  std::string text;
  AuditSeverity severity = AuditSeverity::Notice;
};

// Nothing when the kill may be rewarded. The last two count it.
std::optional<Reason> WhyNoPoints(const Captain& killer, const Captain& victim) {
  PvpFarmGuard& guard = PvpFarmGuard::Current();
  if (PlayerGuildOnline::AreFleetMates(killer.ship->object(), victim.ship->object()))
    return Reason{"same_guild", "aynı filo"};
  if (ConnectionIp::SameIp(killer.account, killer.ship->owner(), victim.account, victim.ship->owner()))
    return Reason{"same_ip", "aynı IP adresi", AuditSeverity::Alert};
  if (GroupManager::SameGroup(killer.account, victim.account)) return Reason{"same_group", "aynı grup"};
  if (!guard.CountKill(killer.account, victim.account)) {
    return Reason{"daily_pair_limit",
                  Format("bu oyuncuyu bugün {0} kezden fazla batırdı", PvpFarmGuard::KillsPerPairPerDay)};
  }
  if (!guard.CountSinking(victim.account, killer.account)) {
    return Reason{"victim_daily_limit", Format("kurban bugün {0} kez BP kazandırdı (BP bağışı sınırı)",
                                               PvpFarmGuard::SinkingsPerVictimPerDay)};
  }
  return std::nullopt;
}

std::string LabelOf(const Captain& captain) {
  return Format("{0} · {1}", captain.name, captain.account);
}

}  // namespace

void PlayerCombatOnline::ServerOnPlayerKilledByMe(PlayerStatsOnline& victimStats) {
  if (!ServerGuard()) return;
  const Captain killer = Captain::Of(object()), victim = Captain::Of(victimStats.object());
  if (!killer || !victim) return;
  ToObservers<&PlayerCombatOnline::RpcPlayVictoryEffect>();
  if (DuelManager::ServerOnDuelKill(object(), victimStats.object())) return;

  const auto reason = WhyNoPoints(killer, victim);
  if (reason) {
    ActivityLog::Event(this, "combat.bp_blocked", "+0 BP · " + LabelOf(victim) + " · " + reason->text,
                       reason->severity,
                       TrailData({{"victimAcc", victim.account}, {"reason", std::string(reason->key)}}));
  }
  const int64_t points = reason ? 0 : PayBattlePoints(victimStats.object());
  CaptainSunk().Raise({object(), victimStats.object(), !reason});
  if (connection()) ToOwner<&PlayerCombatOnline::TargetShowKillReward>(victim.name, points);
}

// Each of a group that sinks a ship gets the same share. Returns what this captain got.
int64_t PlayerCombatOnline::PayBattlePoints(const Object& victim) {
  constexpr float kPoints = 20;
  auto* ranking = Sibling<PlayerRankingStatsOnline>();
  if (!ranking) return 0;
  const Captain killer = Captain::Of(object());
  const std::string label = LabelOf(Captain::Of(victim));
  const std::vector<Object*> mates = GroupManager::ServerSameMapMates(killer.account, object());
  const auto share = static_cast<int64_t>(std::ceil(kPoints / static_cast<float>(mates.size() + 1)));
  for (Object* mate : mates) {
    const auto context = ActivityLog::Context("group_bp_share", killer.name + " → " + label);
    if (auto* theirs = mate->Get<PlayerRankingStatsOnline>())
      GroupManager::ServerNotifyShare(*mate, killer.name, theirs->ServerAddBattlePoint(share));
  }
  const auto context = ActivityLog::Context("pvp_kill", label);
  return ranking->ServerAddBattlePoint(share);
}
