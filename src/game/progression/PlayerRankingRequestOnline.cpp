/*
 * Serves leaderboards and the season league to the owning player and pays out the rewards of ended
 * seasons. The Cmd methods run on the server, read RankingManagerOnline and answer through the
 * Target methods, which store the answer on the client and raise a counter. FindReward picks the
 * one ended season worth showing; both the timer behind hasSeasonReward and the season answer rest
 * on it. A claim trusts nothing from the client but the season id and works out place and reward
 * again.
 */
#include "game/progression/PlayerRankingRequestOnline.h"

#include <algorithm>

#include "base/Format.h"
#include "common/Captain.h"
#include "common/localization/HudUi.h"
#include "common/saving/ActivityLog.h"
#include "common/saving/PlayerModule.h"
#include "common/saving/PlayerSaveUtility.h"
#include "common/windows/ServerNotice.h"
#include "engine/Object.h"
#include "game/economy/Delivery.h"
#include "game/progression/RankingManagerOnline.h"
#include "game/progression/SeasonLeague.h"
#include "game/social/PlayerGuildOnline.h"
#include "net/Network.h"

namespace {

// One key per season, saved with the account: for season 2026-12 it is "SeasonClaimed_2026-12".
// The value 1 means the reward was taken.
std::string ClaimKey(int32_t season) {
  return "SeasonClaimed_" + SeasonLeague::Id(season);
}

// Returns null when the account has no place in that season. The result points into the manager's
// list, so use it at once and don't keep it. The manager isn't checked here: callers must have
// made sure that Instance() is not null.
const RankingEntry* PlaceIn(int32_t season, int32_t accountId) {
  const auto& places = RankingManagerOnline::Instance()->ServerGetSeasonResults(season);
  const auto own = std::ranges::find(places, accountId, &RankingEntry::accountId);
  return own == places.end() ? nullptr : &*own;
}

}  // namespace

// ---- Server

void PlayerRankingRequestOnline::CmdRequestRanking(RankingType type) {
  auto* rankings = RankingManagerOnline::Instance();
  if (!rankings || !connection()) return;
  const auto* guild = Sibling<PlayerGuildOnline>();
  // The guild board looks up the asker's own row by guild id, with 0 for a captain without a
  // guild; the other boards look it up by account.
  auto board = type == RankingType::GuildXp
                   ? rankings->ServerGetGuildBoard(kTop, guild ? guild->guildId : 0)
                   : rankings->ServerGetTop(type, kTop, Captain::AccountToSave(object()));
  ToOwner<&PlayerRankingRequestOnline::TargetReceiveRanking>(type, std::move(board.top), board.own.rank);
}

void PlayerRankingRequestOnline::CmdRequestSeason() {
  if (connection()) ToOwner<&PlayerRankingRequestOnline::TargetSeasonInfo>(ServerBuildSeasonInfo());
}

SeasonLeagueInfo PlayerRankingRequestOnline::ServerBuildSeasonInfo() const {
  const auto* rankings = RankingManagerOnline::Instance();
  const int32_t account = Captain::AccountToSave(object()), current = SeasonLeague::Current();
  // Without rankings or a saved account the client still gets an answer, with every field at its
  // default.
  if (!rankings || account < 1) return {};
  auto board = rankings->ServerGetSeasonTop(current, kTop, account);
  SeasonLeagueInfo info = {.seasonId = SeasonLeague::Id(current),
                           .endUnix = SeasonLeague::EndUnix(current),
                           .myScore = board.own.score,
                           .myPlace = board.own.rank,
                           .top = std::move(board.top)};
  FindReward(info);
  return info;
}

// Expects the reward fields of info to be empty. Walks back from the season before the current one
// for as long as seasons are claimable, and skips those that earned nothing. With season 9 claimed
// and 8 waiting, 9 is noted first, then 8 replaces it and ends the walk. With both claimed, 9
// stays, because a claimed season is only noted while nothing else is.
void PlayerRankingRequestOnline::FindReward(SeasonLeagueInfo& info) const {
  const int32_t account = Captain::AccountToSave(object()), current = SeasonLeague::Current();
  for (int32_t season = current - 1; SeasonLeague::IsClaimable(season, current); --season) {
    const RankingEntry* place = PlaceIn(season, account);
    const auto* reward = place ? SeasonLeague::RewardFor(place->rank, place->score) : nullptr;
    const bool isClaimed = PlayerSaveUtility::LoadInt(account, ClaimKey(season)) == 1;
    if (!reward || (isClaimed && !info.rewardSeasonId.empty())) continue;
    info.rewardSeasonId = SeasonLeague::Id(season);
    info.rewardPlace = place->rank;
    info.rewardScore = place->score;
    info.rewardGold = reward->gold;
    info.rewardPearl = reward->pearl;
    info.rewardClaimed = isClaimed;
    if (!isClaimed) break;
  }
}

// A season may end while he plays.
void PlayerRankingRequestOnline::OnServerStart() {
  constexpr double kFirst = 5, kInterval = 60;
  Every(kFirst, kInterval, [this] { ServerLookForReward(); });
}

void PlayerRankingRequestOnline::ServerLookForReward() {
  if (!RankingManagerOnline::Instance() || !PlayerModule::AreAllLoaded(object())) return;
  SeasonLeagueInfo found;
  FindReward(found);
  // FindReward also reports a reward that was already claimed, so an id alone doesn't mean that
  // something waits.
  hasSeasonReward = !found.rewardSeasonId.empty() && !found.rewardClaimed;
}

// The flag is looked up again right after the claim, otherwise it would stay set until the next
// timer run. The season info goes last so that it shows the state after the claim.
void PlayerRankingRequestOnline::CmdClaimSeasonReward(std::string seasonId) {
  ServerNotice::ToOwner(identity(), ServerClaimSeasonReward(seasonId));
  ServerLookForReward();
  if (connection()) ToOwner<&PlayerRankingRequestOnline::TargetSeasonInfo>(ServerBuildSeasonInfo());
}

std::string PlayerRankingRequestOnline::ServerClaimSeasonReward(const std::string& seasonId) {
  const int32_t account = Captain::AccountToSave(object()), season = SeasonLeague::Parse(seasonId);
  if (!ServerGuard() || account < 1 || !RankingManagerOnline::Instance() ||
      !SeasonLeague::IsClaimable(season, SeasonLeague::Current()))
    return HudUi::Pack("Bu sezonun ödülü alınamaz.", "This season's reward cannot be claimed.");
  const RankingEntry* place = PlaceIn(season, account);
  const auto* reward = place ? SeasonLeague::RewardFor(place->rank, place->score) : nullptr;
  if (!reward) return HudUi::Pack("Bu sezonda ödül kazanmadın.", "You did not earn a reward this season.");
  // This mark is what stops a second payout, so it has to be read before anything is given.
  if (PlayerSaveUtility::LoadInt(account, ClaimKey(season)) == 1)
    return HudUi::Pack("Bu sezonun ödülünü zaten aldın.", "You already claimed this season's reward.");
  const std::vector<Goods> goods = {{Goods::Gold, reward->gold}, {Goods::Pearl, reward->pearl}};
  bool isGiven = false;
  // Goods and claim mark belong to one save. The mark is set only after the delivery succeeded, so
  // a captain whose balance is at its limit keeps the reward and can claim it later.
  PlayerSaveUtility::SaveTogether([&] {
    const auto context = ActivityLog::Context("season_reward", seasonId);
    isGiven = Delivery::Give(object(), goods) == DeliveryResult::Given;
    if (isGiven) PlayerSaveUtility::SaveInt(account, ClaimKey(season), 1);
  });
  if (!isGiven)
    return HudUi::Pack("Ödül şu an verilemiyor (bakiye sınırı). Daha sonra tekrar dene.",
                       "The reward cannot be given right now (balance limit). Try again later.");
  ActivityLog::Event(this, "season.reward",
                     Format("{0} sezon ödülü: {1}. sıra, {2} altın, {3} inci", seasonId, place->rank,
                            reward->gold, reward->pearl));
  return HudUi::Pack("{0} sezonu ödülü alındı: {1}. sıra, +{2} altın, +{3} inci.",
                     "{0} season reward claimed: place {1}, +{2} gold, +{3} pearls.",
                     {seasonId, std::to_string(place->rank), Grouped(reward->gold), Grouped(reward->pearl)});
}

// ---- Client

void PlayerRankingRequestOnline::TargetReceiveRanking(RankingType type, std::vector<RankingEntry> entries,
                                                      int32_t myRank) {
  ranking = {type, std::move(entries), myRank};
  // Raised after the data is stored. A window that compares the counter notices a new answer even
  // when its contents equal the last one.
  ++rankingAnswers;
}

void PlayerRankingRequestOnline::TargetSeasonInfo(SeasonLeagueInfo info) {
  league = std::move(info);
  ++leagueAnswers;
}
