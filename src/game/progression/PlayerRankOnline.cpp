/*
 * Copies a captain's rank and points from the server's rankings into synced fields, and answers
 * the own client's question about the next rank.
 */
#include "game/progression/PlayerRankOnline.h"

#include "common/Captain.h"
#include "common/content/Catalogue.h"
#include "common/content/RankDefinitions.h"
#include "engine/Object.h"
#include "game/progression/RankThresholds.h"
#include "game/progression/RankingManagerOnline.h"
#include "net/Network.h"

const RankDefinition* PlayerRankOnline::GetCurrentRank() const {
  return ContentOf<Catalogue<RankDefinition>>().Find(rankId);
}

std::string PlayerRankOnline::RankIcon() const {
  const RankDefinition* rank = GetCurrentRank();
  return rank ? rank->icon : std::string();
}

void PlayerRankOnline::ServerRefreshRank() {
  const auto* rankings = RankingManagerOnline::Instance();
  const int32_t account = Captain::AccountToSave(object());
  // Without rankings, or with an account number below 1, the former rank and points stay instead
  // of falling to 0.
  if (!ServerGuard() || !rankings || account < 1) return;
  rankId = rankings->ServerGetRankIdByAccount(account);
  rankPoint = rankings->ServerGetRankPointByAccount(account);
}

void PlayerRankOnline::CmdRequestRankProgress() {
  auto* rankings = RankingManagerOnline::Instance();
  const int32_t account = Captain::AccountToSave(object()), next = RankThresholds::GetNextRankId(rankId);
  // These cases send no answer at all, so nextRankNeededPoint on the client keeps what it had.
  if (!rankings || account < 1 || !connection()) return;
  ServerRefreshRank();
  ToOwner<&PlayerRankOnline::TargetRankProgress>(
      next == 0 ? -1 : rankings->ServerGetRankHolderMinPoint(next, account));
}
