/*
 * Keeps three running totals per captain, battle points and damage to NPC ships and to other
 * captains' ships, and hands them to the leaderboards. Damage is only added in memory as hits land
 * and waits for the repeated save, while a change of battle points is logged and saved at once.
 * Each Save also pushes a snapshot to RankingManagerOnline, combined with experience and elite
 * values from sibling components, so these must be loaded first.
 */
#include "game/progression/PlayerRankingStatsOnline.h"

#include <algorithm>
#include <cmath>

#include "base/Numbers.h"
#include "common/Captain.h"
#include "common/saving/ActivityLog.h"
#include "common/saving/LocalNetworkQa.h"
#include "common/saving/PlayerSaveUtility.h"
#include "engine/Object.h"
#include "engine/Preferences.h"
#include "engine/Program.h"
#include "game/combat/PlayerCombatOnline.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/combat/ShipSkinBonusManager.h"
#include "game/progression/PlayerBattleRankOnline.h"
#include "game/progression/PlayerLevelOnline.h"
#include "game/progression/PlayerRankOnline.h"
#include "game/progression/RankingManagerOnline.h"
#include "game/progression/TrophyBonusManager.h"
#include "game/store/PlayerPremiumOnline.h"
#include "net/Network.h"

namespace {

// Categories under which the totals are saved. With a renamed one LoadTotal would no longer find
// the saved total and would fall back to the old preferences.
constexpr std::string_view kBattle = "RankBattle", kNpcDamage = "RankNpcDamage",
                           kPlayerDamage = "RankPlayerDamage";

// Servers once kept these totals in their preferences.
int64_t LoadTotal(int32_t accountId, std::string_view category, std::string_view oldName) {
  // A total saved with the account wins, even if it is 0. Only without one is the old preference
  // read, for account 42 "Season_1_Ranking_BattlePoint_42"; missing, unreadable or negative text
  // gives 0.
  if (PlayerSaveUtility::HasKey(accountId, category)) return PlayerSaveUtility::LoadLong(accountId, category);
  const std::string key = "Season_1_Ranking_" + std::string(oldName) + "_" + std::to_string(accountId);
  return std::max<int64_t>(0, ParseInt64(Program::Current().preferences.GetText(key)).value_or(0));
}

}  // namespace

void PlayerRankingStatsOnline::Load(int32_t accountId) {
  battlePoint = LoadTotal(accountId, kBattle, "BattlePoint");
  npcDamageTotal = LoadTotal(accountId, kNpcDamage, "NpcDamage");
  playerDamageTotal = LoadTotal(accountId, kPlayerDamage, "PlayerDamage");
}

void PlayerRankingStatsOnline::Save(int32_t accountId) {
  PlayerSaveUtility::SaveLongGuarded(accountId, kBattle, battlePoint);
  PlayerSaveUtility::SaveLongGuarded(accountId, kNpcDamage, npcDamageTotal);
  PlayerSaveUtility::SaveLongGuarded(accountId, kPlayerDamage, playerDamageTotal);
  PushSnapshot(accountId);
}

// For the leaderboards, once all that they show is loaded.
void PlayerRankingStatsOnline::PushSnapshot(int32_t accountId) const {
  if (LocalNetworkQa::Enabled) return;
  const auto* stats = Sibling<PlayerStatsOnline>();
  const auto* level = Sibling<PlayerLevelOnline>();
  // A snapshot taken before both siblings are loaded would put unfinished values on the
  // leaderboards. Nothing is lost by skipping it, since the next save tries again.
  if (!stats || !stats->IsStatsLoaded() || !level || !level->IsLoaded()) return;
  RankingManagerOnline::ServerSavePlayerSnapshot({.accountId = accountId,
                                                  .name = Captain::Of(object()).name,
                                                  .xp = std::max<int64_t>(stats->totalXp, level->questXp),
                                                  .elite = stats->totalElitePoint,
                                                  .battle = battlePoint,
                                                  .npcDamage = npcDamageTotal,
                                                  .playerDamage = playerDamageTotal,
                                                  .eliteLevel = stats->eliteLevel});
  if (auto* rank = Sibling<PlayerRankOnline>()) rank->ServerRefreshRank();
}

void PlayerRankingStatsOnline::OnServerStart() {
  // Saves on a timer even when nothing called for it, because CountDamage never saves by itself.
  Every(5, 60, [this] { ServerSave(); });
  if (auto* guns = Sibling<PlayerCombatOnline>()) {
    guns->serverHitLanded.Subscribe(
        *this, [this](const Combatant& target, int32_t damage) { CountDamage(target, damage); });
  }
}

// Every hit comes here: the next regular save keeps it.
void PlayerRankingStatsOnline::CountDamage(const Combatant& target, int32_t damage) {
  // Hits without damage and targets of any other kind leave both totals alone.
  if (damage < 1) return;
  if (target.kind() == Combatant::Kind::NpcShip)
    npcDamageTotal = npcDamageTotal + damage;
  else if (target.kind() == Combatant::Kind::CaptainsShip)
    playerDamageTotal = playerDamageTotal + damage;
}

// ---- Battle points

int64_t PlayerRankingStatsOnline::WithBonuses(int64_t amount) const {
  if (const auto* premium = Sibling<PlayerPremiumOnline>(); premium && premium->IsPremium())
    amount = static_cast<int64_t>(std::ceil(static_cast<float>(amount) * 1.1f));
  if (const auto* skin = Sibling<ShipSkinBonusManager>())
    amount = RoundHalfEven<int64_t>(static_cast<double>(amount) * skin->GetBpMultiplier());
  return TrophyBonusManager::Boost(object(), TrophyStat::BpPercent, amount);
}

int64_t PlayerRankingStatsOnline::ServerAddBattlePoint(int64_t amount, Caller caller) {
  if (!ServerGuard() || amount < 1) return 0;
  ServerLoadFirst();
  // Points must not be added to a total that hasn't been loaded, so the caller gets 0 and nothing
  // changes.
  if (!IsLoaded()) return 0;
  const int64_t added = WithBonuses(amount);
  ServerChange(added, caller);
  return added;
}

int64_t PlayerRankingStatsOnline::ServerAdminAdjustBattlePoint(int64_t delta, Caller caller) {
  if (!ServerGuard() || !IsLoaded()) return 0;
  // Cuts a deduction to what is there: with 30 points a delta of -50 becomes -30, which leaves 0
  // and is also what is returned. At 0 points a deduction changes nothing and isn't logged.
  const int64_t change = std::max(delta, -battlePoint.Get());
  if (change == 0) return 0;
  // Saving refuses to lower a total that nobody has lowered on purpose.
  if (const int32_t account = Captain::AccountToSave(object()); change < 0 && account > 0)
    PlayerSaveUtility::SaveLong(account, kBattle, battlePoint + change);
  // A lowered total has already been written unguarded by now, so the guarded save that follows in
  // here no longer sees a decrease.
  ServerChange(change, caller);
  return change;
}

// Expects a change that is already boosted or clamped. The total is set first because the log
// entry, the save and the battle rank all work from the new value.
void PlayerRankingStatsOnline::ServerChange(int64_t change, Caller caller) {
  battlePoint = battlePoint + change;
  ActivityLog::Money(this, 0, "bp", change, battlePoint, caller);
  ServerSave();
  if (auto* rank = Sibling<PlayerBattleRankOnline>()) rank->ServerRefreshBattleRank();
}
