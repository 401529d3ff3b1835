#include "game/progression/RankingManagerOnline.h"

#include <algorithm>

#include "base/Format.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "common/operators/StaffList.h"
#include "common/saving/PlayerSaveUtility.h"
#include "common/saving/SavedText.h"
#include "common/saving/ServerAuditLog.h"
#include "engine/Clock.h"
#include "engine/Scene.h"
#include "game/progression/PlayerRankOnline.h"
#include "game/progression/RankThresholds.h"
#include "game/social/GuildManagerOnline.h"
#include "net/Network.h"

RankingManagerOnline* RankingManagerOnline::Instance() {
  auto* manager = Scene::Current().First<RankingManagerOnline>();
  return manager && manager->isReady_ ? manager : nullptr;
}

void RankingManagerOnline::OnStart() {
  if (Network::Current().IsServer()) Load();
}

Routine RankingManagerOnline::Load() {
  co_await records_.Load(*this);
  co_await results_.Load(*this);
  co_await ranks_.Load(*this);
  co_await season_.Load(*this);
  PutRanksInOrder();
  isReady_ = true;
  ServerSeasonTick();
  for (const auto& [account, snapshot] : std::exchange(waiting_, {})) Take(snapshot);
  Every(60, 60, [this] { ServerSeasonTick(); });
}

// ---- Records

void RankingManagerOnline::ServerSavePlayerSnapshot(Snapshot snapshot) {
  auto* manager = Scene::Current().First<RankingManagerOnline>();
  if (!manager || snapshot.accountId < 1) return;
  if (manager->isReady_)
    manager->Take(snapshot);
  else
    manager->waiting_[snapshot.accountId] = std::move(snapshot);
}

void RankingManagerOnline::Take(const Snapshot& now) {
  const RankingRecord* before = records_.Find(now.accountId);
  RankingRecord record = before ? *before : RankingRecord();
  if (!IsBlank(now.name)) record.name = OneLine(now.name);
  record.xp = now.xp;
  record.elite = now.elite;
  record.npcDamage = now.npcDamage;
  record.playerDamage = now.playerDamage;
  record.SetBattle(now.battle, SeasonLeague::Current());
  record.rankPoint = now.xp / 500 + now.elite / 500 + now.battle / 5 + 100 * std::max(1, now.eliteLevel);
  if (before && record == *before) return;
  records_.Change(now.accountId, [&record](RankingRecord& kept) { kept = std::move(record); });
}

void RankingManagerOnline::ServerSetOfflineBattlePoint(int32_t accountId, int64_t battlePoint) {
  auto* manager = Instance();
  if (!manager || !manager->records_.Find(accountId)) return;  // the next sign-in tells
  manager->records_.Change(accountId, [battlePoint](RankingRecord& record) {
    record.rankPoint = std::max<int64_t>(0, record.rankPoint + battlePoint / 5 - record.battle / 5);
    record.SetBattle(battlePoint, SeasonLeague::Current());
  });
}

// ---- Lists

// One pass over all accounts, which keeps the best ones seen so far in a heap.
template <class ScoreOf>
RankingManagerOnline::Board RankingManagerOnline::Rank(size_t limit, int32_t accountId, ScoreOf scoreOf,
                                                       int64_t leastScore) const {
  struct Place {
    int64_t score;
    int32_t account;
    const RankingRecord* record;
    bool operator<(const Place& other) const {  // the better one is less
      return score != other.score ? score > other.score : account < other.account;
    }
  };
  const std::set<int32_t>& staff = StaffList::Administrators();
  const RankingRecord* asker = staff.contains(accountId) ? nullptr : records_.Find(accountId);
  const Place own{asker ? scoreOf(*asker) : 0, accountId, asker};
  int32_t ahead = 0;
  std::vector<Place> best;
  for (const auto& [account, record] : *records_) {
    const Place place{scoreOf(record), account, &record};
    if (place.score < leastScore || staff.contains(account)) continue;
    if (asker && place < own) ++ahead;
    if (best.size() == limit) {
      if (!(place < best.front())) continue;
      std::pop_heap(best.begin(), best.end());
      best.pop_back();
    }
    best.push_back(place);
    std::push_heap(best.begin(), best.end());
  }
  std::sort_heap(best.begin(), best.end());
  Board board;
  for (const Place& place : best) {
    const int32_t rank = place.score > 0 ? static_cast<int32_t>(board.top.size()) + 1 : 0;
    board.top.push_back({rank, place.account, place.record->name, place.score});
  }
  if (asker && own.score > 0) board.own = {ahead + 1, accountId, asker->name, own.score};
  return board;
}

RankingManagerOnline::Board RankingManagerOnline::ServerGetTop(RankingType type, size_t limit,
                                                               int32_t accountId) const {
  return Rank(
      limit, accountId, [type](const RankingRecord& record) { return record.Score(type); }, 0);
}

RankingManagerOnline::Board RankingManagerOnline::ServerGetSeasonTop(int32_t season, size_t limit,
                                                                     int32_t accountId) const {
  return Rank(limit, accountId, [season](const RankingRecord& record) { return record.SeasonScore(season); });
}

// ---- Guilds

void RankingManagerOnline::SumUpGuilds() {
  constexpr double kSeconds = 60;
  const double now = Clock::Current().RealTime();
  const auto* manager = GuildManagerOnline::Instance();
  if (now < guilds_.until || !manager) return;
  guilds_ = {.until = now + kSeconds};
  const std::set<int32_t>& staff = StaffList::Administrators();
  for (const auto& [id, guild] : manager->ServerGetAllGuilds()) {
    int64_t xp = 0;
    for (const GuildMemberData& member : guild.members) {
      const RankingRecord* record = records_.Find(member.accountId);
      if (record && !staff.contains(member.accountId)) xp = SaturatingAdd(xp, record->xp);
    }
    guilds_.inOrder.emplace_back(-xp, id);
  }
  std::ranges::sort(guilds_.inOrder);
}

std::vector<RankingManagerOnline::GuildRankingEntry> RankingManagerOnline::ServerGetTopGuilds(size_t limit) {
  SumUpGuilds();
  std::vector<GuildRankingEntry> top;
  for (const auto& [xp, id] : guilds_.inOrder) {
    if (top.size() == limit) break;
    // It may have ended meanwhile.
    if (const GuildData* guild = GuildManagerOnline::Instance()->ServerGetGuildById(id))
      top.push_back({static_cast<int32_t>(top.size()) + 1, id, guild->guildName, guild->guildTag, -xp});
  }
  return top;
}

RankingManagerOnline::Board RankingManagerOnline::ServerGetGuildBoard(size_t limit, int32_t guildId) {
  Board board;
  for (const auto& [rank, id, name, tag, xp] : ServerGetTopGuilds(SIZE_MAX)) {
    if (board.top.size() == limit && id != guildId) continue;
    const RankingEntry entry{rank, id, Format("[{0}] {1}", tag, name), xp};
    if (board.top.size() < limit) board.top.push_back(entry);
    if (id == guildId) board.own = entry;
  }
  return board;
}

std::vector<RankingManagerOnline::Captain> RankingManagerOnline::ServerCaptains(size_t from, size_t most) {
  std::vector<Captain> captains;
  const RankingManagerOnline* manager = Instance();
  if (!manager) return captains;
  const auto& records = *manager->records_;
  for (size_t i = from; i < std::min(records.Size(), from + most); ++i)
    captains.push_back({records.At(i).key, records.At(i).value.name});
  return captains;
}

std::string RankingManagerOnline::ServerNameOf(int32_t accountId) {
  const RankingManagerOnline* manager = Instance();
  const RankingRecord* record = manager ? manager->records_.Find(accountId) : nullptr;
  return record ? record->name : std::string();
}

// ---- The daily ranking

namespace {

int64_t EarnedPoints(const RankingRecord& record) {
  return RankThresholds::HasEarnedRankPoints(record.rankPoint) ? record.rankPoint : 0;
}

}  // namespace

void RankingManagerOnline::ServerDailyReset() {
  const Board all = Rank(SIZE_MAX, 0, EarnedPoints);
  ranks_.Change([&all](Ranks& ranks) {
    ranks.clear();
    for (const RankingEntry& entry : all.top)
      ranks[entry.accountId] = RankThresholds::GetRankIdByPosition(entry.rank);
  });
  PutRanksInOrder();
  needs_ = {};
  for (PlayerRankOnline* captain : scene().All<PlayerRankOnline>()) captain->ServerRefreshRank();
}

int32_t RankingManagerOnline::ServerGetRankIdByAccount(int32_t accountId) const {
  const RankingRecord* record = records_.Find(accountId);
  const auto rank = ranks_->find(accountId);
  const bool counts = record && rank != ranks_->end() && EarnedPoints(*record) > 0 &&
                      !StaffList::Administrators().contains(accountId);
  return counts ? rank->second : 0;
}

int64_t RankingManagerOnline::ServerGetRankPointByAccount(int32_t accountId) const {
  const RankingRecord* record = records_.Find(accountId);
  return record ? record->rankPoint : 0;
}

void RankingManagerOnline::PutRanksInOrder() {
  ranksInOrder_.clear();
  for (const auto& [account, record] : *records_) {
    const auto rank = ranks_->find(account);
    ranksInOrder_.push_back(rank == ranks_->end() ? 0 : rank->second);
  }
}

void RankingManagerOnline::FindRankNeeds() {
  constexpr double kSeconds = 30;
  constexpr size_t kPlaces = 1001;  // the last that any rank counts, and one for who asks
  const double now = Clock::Current().RealTime();
  if (now < needs_.until) return;
  needs_ = {.until = now + kSeconds, .top = Rank(kPlaces, 0, EarnedPoints).top};
  const std::set<int32_t>& staff = StaffList::Administrators();
  for (size_t i = 0; i < ranksInOrder_.size(); ++i) {
    const auto& [account, record] = (*records_).At(i);
    if (ranksInOrder_[i] == 0 || staff.contains(account)) continue;
    const auto [fewest, isNew] = needs_.fewestOfHolders.try_emplace(ranksInOrder_[i], record.rankPoint);
    fewest->second = std::min(fewest->second, record.rankPoint);
  }
}

int64_t RankingManagerOnline::ServerGetRankHolderMinPoint(int32_t rankId, int32_t accountId) {
  FindRankNeeds();
  if (const auto fewest = needs_.fewestOfHolders.find(rankId); fewest != needs_.fewestOfHolders.end())
    return fewest->second;
  const auto* row = std::ranges::find(RankThresholds::Rows, rankId, &RankThresholds::Row::rankId);
  if (row == RankThresholds::Rows.end()) return -1;
  int32_t place = 0;
  for (const RankingEntry& entry : needs_.top) {
    if (entry.accountId != accountId && ++place == row->lastPlace) return entry.score;
  }
  return 0;
}

// ---- Seasons

// Fixes the season that has ended, once: its places are what rewards are paid by.
void RankingManagerOnline::ServerSeasonTick() {
  const int32_t current = SeasonLeague::Current(), ended = *season_;
  const auto isLater = [current](const auto& result) { return result.key > current; };
  if (SeasonLeague::IsMistake(ended) && std::ranges::none_of(*results_, isLater)) {
    // The clock was ahead, and the present one was fixed too early. With later ones the clock is wrong now.
    return PlayerSaveUtility::SaveTogether([&] {
      results_.Remove(current);
      season_.Change([current](int32_t& season) { season = current; });
    });
  }
  if (ended >= current) return;
  PlayerSaveUtility::SaveTogether([&] {
    if (ended > 0 && !results_.Find(ended)) {
      const Places top = ServerGetSeasonTop(ended, SeasonLeague::RewardedPlaces).top;
      results_.Change(ended, [&top](Places& places) { places = top; });
      ServerAuditLog::Log("season.finalized", AuditSeverity::Notice, 0, "",
                          Format("{0} sezonu sabitlendi ({1} sıra).", SeasonLeague::Id(ended), top.size()),
                          "system");
    }
    season_.Change([current](int32_t& season) { season = current; });
  });
}

const std::vector<RankingEntry>& RankingManagerOnline::ServerGetSeasonResults(int32_t season) const {
  static const Places none;
  const Places* places = results_.Find(season);
  return places ? *places : none;
}

int32_t RankingManagerOnline::ServerGetBestSeasonPlace(int32_t accountId) const {
  int32_t best = 0;
  for (const auto& [season, places] : *results_) {
    const auto own = std::ranges::find(places, accountId, &RankingEntry::accountId);
    if (own != places.end() && (best == 0 || own->rank < best)) best = own->rank;
  }
  return best;
}

// ---- Files

RankingManagerOnline::Places RankingManagerOnline::ReadPlaces(const std::string& text) {
  Places places;
  for (const auto& fields : SavedText::Table(text, '\t', 4)) {
    places.push_back({SavedText::Int(fields[0]), SavedText::Int(fields[1]), std::string(fields[3]),
                      SavedText::Whole(fields[2])});
  }
  return places;
}

std::string RankingManagerOnline::WritePlaces(const Places& places) {
  std::string text;
  for (const RankingEntry& place : places)
    text += Format("{0}\t{1}\t{2}\t{3}\n", place.rank, place.accountId, place.score, place.playerName);
  return text;
}

RankingManagerOnline::Ranks RankingManagerOnline::ReadRanks(const std::string& text) {
  Ranks ranks;
  for (const auto& fields : SavedText::Table(text, '\t', 2))
    ranks[SavedText::Int(fields[0])] = SavedText::Int(fields[1]);
  return ranks;
}

std::string RankingManagerOnline::WriteRanks(const Ranks& ranks) {
  std::string text;
  for (const auto& [account, rankId] : ranks) text += Format("{0}\t{1}\n", account, rankId);
  return text;
}

int32_t RankingManagerOnline::ReadSeason(const std::string& text) {
  const int32_t season = SeasonLeague::Parse(Trim(text));
  if (season < 1) throw std::runtime_error("it names no season");
  return season;
}
