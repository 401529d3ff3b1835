#include "game/progression/RankingManagerOnline.h"

#include <algorithm>

#include "base/AtomicFileUtility.h"
#include "base/Format.h"
#include "base/Log.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "common/operators/StaffList.h"
#include "common/saving/ServerAuditLog.h"
#include "engine/Clock.h"
#include "engine/InBackground.h"
#include "engine/Program.h"
#include "engine/Scene.h"
#include "game/progression/PlayerRankOnline.h"
#include "game/progression/RankThresholds.h"
#include "game/progression/SeasonLeague.h"
#include "net/Network.h"

namespace {

constexpr std::string_view kScore = "score_", kSeason = "season_", kState = "season_state.dat",
                           kRanks = "daily_ranks.dat";

// Empty in a program that keeps nothing.
Path Folder() {
  const Path& data = Program::Current().dataFolder;
  return data.empty() ? Path() : data / "ranking";
}
void Keep(std::string_view file, const std::string& text) {
  const Path folder = Folder();
  if (!folder.empty()) Program::Current().files.WriteAtomicAsync(folder / file, text);
}

std::vector<RankingEntry> ReadResults(std::string_view text) {
  std::vector<RankingEntry> entries;
  for (const std::string_view line : Split(text, '\n')) {
    const auto fields = Split(line, '\t');
    if (fields.size() < 4) continue;
    const auto place = ParseInt(fields[0]), account = ParseInt(fields[1]);
    const auto score = ParseInt64(fields[2]);
    if (place && account && score) entries.push_back({*place, *account, std::string(fields[3]), *score});
  }
  return entries;
}

std::string OneLine(std::string text) {
  std::ranges::replace_if(
      text, [](char c) { return c == '\t' || c == '\n' || c == '\r'; }, ' ');
  return text;
}

}  // namespace

RankingManagerOnline* RankingManagerOnline::Instance() {
  auto* manager = Scene::Current().First<RankingManagerOnline>();
  return manager && manager->isReady_ ? manager : nullptr;
}

// ---- Files

void RankingManagerOnline::OnStart() {
  if (Network::Current().IsServer()) Load();
}

// On a worker.
RankingManagerOnline::Stored RankingManagerOnline::ReadAll(const AtomicFileUtility& files,
                                                           const Path& folder) {
  Stored stored;
  if (folder.empty()) return stored;
  std::set<std::string> names;  // a crash may have left only the back-up of one, or half of a new one
  for (const Path& file : ListFiles(folder)) {
    const std::string name = file.filename().string();
    const size_t end = name.find(".dat");
    if (end != name.npos && !name.ends_with(".tmp")) names.insert(name.substr(0, end));
  }
  for (const std::string& name : names) {
    const bool isRecord = name.starts_with(kScore);
    const int32_t account = isRecord ? ParseInt(name.substr(kScore.size())).value_or(0) : 0;
    const int32_t season = name.starts_with(kSeason) ? SeasonLeague::Parse(name.substr(kSeason.size())) : 0;
    if (account < 1 && season < 1) continue;
    try {
      const std::string text = files.ReadAllTextOrBackup(folder / (name + ".dat")).value();
      if (season > 0)
        stored.results[season] = ReadResults(text);
      else
        stored.records.push_back(RankingRecord::Read(account, text));
    } catch (const std::exception& error) {
      if (season > 0) throw;
      stored.unreadable.insert(account);
      LogError("[RankingManager] Read hata: {}", error.what());
    }
  }
  for (size_t place = 0; place < stored.records.size(); ++place)
    stored.places[stored.records[place].accountId] = place;
  const std::string ranks = files.ReadAllTextOrBackup(folder / kRanks).value_or("");
  for (const std::string_view line : Split(ranks, '\n')) {
    const auto fields = Split(line, '\t');
    const auto place =
        fields.size() < 2 ? stored.places.end() : stored.places.find(ParseInt(fields[0]).value_or(0));
    if (place != stored.places.end())
      stored.records[place->second].rankId = ParseInt(Trim(fields[1])).value_or(0);
  }
  stored.season = SeasonLeague::Parse(Trim(files.ReadAllTextOrBackup(folder / kState).value_or("")));
  return stored;
}

Routine RankingManagerOnline::Load() {
  constexpr double kNextTry = 10;
  while (!isReady_) {
    const auto reading = InBackground(
        [&files = Program::Current().files, folder = Folder()] { return ReadAll(files, folder); });
    try {
      stored_ = co_await reading;
      isReady_ = true;
    } catch (const std::exception& error) {
      LogError("[RankingManager] The rankings cannot be read, and rest until they can: {}", error.what());
    }
    if (!isReady_) co_await RealSeconds{kNextTry};
  }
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
  if (stored_.unreadable.contains(now.accountId)) return;
  const auto [place, isNew] = stored_.places.try_emplace(now.accountId, stored_.records.size());
  if (isNew) stored_.records.push_back({.accountId = now.accountId});
  RankingRecord& record = stored_.records[place->second];
  const RankingRecord before = record;
  if (!IsBlank(now.name)) record.name = OneLine(now.name);
  record.xp = now.xp;
  record.elite = now.elite;
  record.npcDamage = now.npcDamage;
  record.playerDamage = now.playerDamage;
  record.SetBattle(now.battle, SeasonLeague::Current());
  record.rankPoint = now.xp / 500 + now.elite / 500 + now.battle / 5 + 100 * std::max(1, now.eliteLevel);
  if (isNew || record != before) Keep(Format("score_{0}.dat", now.accountId), record.Text());
}

const RankingRecord* RankingManagerOnline::Find(int32_t accountId) const {
  const auto found = stored_.places.find(accountId);
  return found == stored_.places.end() ? nullptr : &stored_.records[found->second];
}

// ---- Lists

// One pass over all accounts, which keeps the best ones seen so far in a heap.
template <class ScoreOf>
RankingManagerOnline::Board RankingManagerOnline::Rank(size_t limit, int32_t accountId,
                                                       ScoreOf scoreOf) const {
  struct Place {
    int64_t score;
    const RankingRecord* record;
    bool operator<(const Place& other) const {  // the better one is less
      return score != other.score ? score > other.score : record->accountId < other.record->accountId;
    }
  };
  const std::set<int32_t>& staff = StaffList::Administrators();
  const RankingRecord* asker = staff.contains(accountId) ? nullptr : Find(accountId);
  const Place own{asker ? scoreOf(*asker) : 0, asker};
  int32_t ahead = 0;
  std::vector<Place> best;
  for (const RankingRecord& record : stored_.records) {
    const Place place{scoreOf(record), &record};
    if (place.score < 1 || staff.contains(record.accountId)) continue;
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
  for (const Place& place : best)
    board.top.push_back({static_cast<int32_t>(board.top.size()) + 1, place.record->accountId,
                         place.record->name, place.score});
  if (asker && own.score > 0) board.own = {ahead + 1, accountId, asker->name, own.score};
  return board;
}

RankingManagerOnline::Board RankingManagerOnline::ServerGetTop(RankingType type, size_t limit,
                                                               int32_t accountId) const {
  return Rank(limit, accountId, [type](const RankingRecord& record) { return record.Score(type); });
}

RankingManagerOnline::Board RankingManagerOnline::ServerGetSeasonTop(int32_t season, size_t limit,
                                                                     int32_t accountId) const {
  return Rank(limit, accountId, [season](const RankingRecord& record) { return record.SeasonScore(season); });
}

// ---- The daily ranking

namespace {

int64_t EarnedPoints(const RankingRecord& record) {
  return RankThresholds::HasEarnedRankPoints(record.rankPoint) ? record.rankPoint : 0;
}

}  // namespace

void RankingManagerOnline::ServerDailyReset() {
  const Board all = Rank(SIZE_MAX, 0, EarnedPoints);
  for (RankingRecord& record : stored_.records) record.rankId = 0;
  std::string text;
  for (const RankingEntry& entry : all.top) {
    const int32_t rankId = RankThresholds::GetRankIdByPosition(entry.rank);
    stored_.records[stored_.places.at(entry.accountId)].rankId = rankId;
    text += Format("{0}\t{1}\n", entry.accountId, rankId);
  }
  Keep(kRanks, text);
  needs_ = {};
  for (PlayerRankOnline* captain : scene().All<PlayerRankOnline>()) captain->ServerRefreshRank();
}

int32_t RankingManagerOnline::ServerGetRankIdByAccount(int32_t accountId) const {
  const RankingRecord* record = Find(accountId);
  return record && EarnedPoints(*record) > 0 && !StaffList::Administrators().contains(accountId)
             ? record->rankId
             : 0;
}

int64_t RankingManagerOnline::ServerGetRankPointByAccount(int32_t accountId) const {
  const RankingRecord* record = Find(accountId);
  return record ? record->rankPoint : 0;
}

void RankingManagerOnline::FindRankNeeds() {
  constexpr double kSeconds = 30;
  constexpr size_t kPlaces = 1001;  // the last that any rank counts, and one for who asks
  const double now = Clock::Current().RealTime();
  if (now < needs_.until) return;
  needs_ = {.until = now + kSeconds, .top = Rank(kPlaces, 0, EarnedPoints).top};
  const std::set<int32_t>& staff = StaffList::Administrators();
  for (const RankingRecord& record : stored_.records) {
    if (record.rankId == 0 || staff.contains(record.accountId)) continue;
    const auto [fewest, isNew] = needs_.fewestOfHolders.try_emplace(record.rankId, record.rankPoint);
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
  const int32_t current = SeasonLeague::Current(), ended = stored_.season;
  if (ended >= current) return;
  const AtomicFileUtility::Together together(Program::Current().files);
  if (ended > 0 && !stored_.results.contains(ended)) {
    const auto& top = stored_.results[ended] = ServerGetSeasonTop(ended, SeasonLeague::RewardedPlaces).top;
    std::string text;
    for (const RankingEntry& entry : top)
      text += Format("{0}\t{1}\t{2}\t{3}\n", entry.rank, entry.accountId, entry.score, entry.playerName);
    const std::string id = SeasonLeague::Id(ended);
    Keep(Format("season_{0}.dat", id), text);
    ServerAuditLog::Log("season.finalized", AuditSeverity::Notice, 0, "",
                        Format("{0} sezonu sabitlendi ({1} sıra).", id, top.size()), "system");
  }
  stored_.season = current;
  Keep(kState, SeasonLeague::Id(current));
}

const std::vector<RankingEntry>& RankingManagerOnline::ServerGetSeasonResults(int32_t season) const {
  static const std::vector<RankingEntry> none;
  const auto found = stored_.results.find(season);
  return found == stored_.results.end() ? none : found->second;
}

int32_t RankingManagerOnline::ServerGetBestSeasonPlace(int32_t accountId) const {
  int32_t best = 0;
  for (const auto& [season, places] : stored_.results) {
    const auto own = std::ranges::find(places, accountId, &RankingEntry::accountId);
    if (own != places.end() && (best == 0 || own->rank < best)) best = own->rank;
  }
  return best;
}
