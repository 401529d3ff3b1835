#include "game/progression/PlayerWeeklyContractsOnline.h"

#include <algorithm>

#include "base/Json.h"
#include "base/Log.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "base/TextFile.h"
#include "common/Captain.h"
#include "common/GameCalendar.h"
#include "common/content/Catalogue.h"
#include "common/content/WeeklyContractDefinition.h"
#include "common/localization/HudUi.h"
#include "common/operators/LiveConfig.h"
#include "common/saving/ActivityLog.h"
#include "common/saving/PlayerSaveUtility.h"
#include "common/windows/RewardMessageUI.h"
#include "common/windows/UIAudioManager.h"
#include "engine/Clock.h"
#include "engine/InBackground.h"
#include "engine/Object.h"
#include "game/economy/Delivery.h"
#include "game/progression/PlayerLevelOnline.h"
#include "net/Network.h"

namespace {

constexpr std::string_view kContracts = "WeeklyContracts_v1";

struct SaveState {
  int32_t version = 1;
  std::string week, month;
  std::vector<PlayerWeeklyContractsOnline::Work> entries;
  LastPeriods<std::vector<PlayerWeeklyContractsOnline::Work>> lastWeeks, lastMonths;
};
JSON_RECORD(SaveState, version, week, month, entries, lastWeeks, lastMonths)

const Catalogue<WeeklyContract>& Contracts() {
  return ContentOf<Catalogue<WeeklyContract>>();
}

std::vector<Goods> RewardOf(const WeeklyContract& contract) {
  std::vector<Goods> goods;
  if (contract.gold > 0) goods.push_back({Goods::Gold, contract.gold});
  if (contract.pearl > 0) goods.push_back({Goods::Pearl, contract.pearl});
  return goods;
}

// What an account gets back: deeds, and how often each.
using LostDeeds = std::vector<std::pair<std::string, int32_t>>;

LostDeeds ReadLostDeeds(const Path& file, int32_t accountId) {
  LostDeeds deeds;
  const std::string text = ReadText(file).value_or("");
  for (const std::string_view line : Split(text, '\n')) {
    const auto fields = Split(Trim(line), ' ');
    if (fields.size() == 3 && ParseInt(fields[0]) == accountId)
      deeds.emplace_back(fields[1], ParseInt(fields[2]).value_or(0));
  }
  return deeds;
}

}  // namespace

// ---- Periods

std::string PlayerWeeklyContractsOnline::WeekKey(UtcTime moment) {
  const UtcTime date = GameCalendar::DateAt(moment);
  const int sinceMonday = (ToCalendar(date).weekday + 6) % 7;
  return GameCalendar::DayKey(date - std::chrono::days(sinceMonday));
}

std::string PlayerWeeklyContractsOnline::MonthKey(UtcTime moment) {
  return GameCalendar::MonthKey(GameCalendar::DateAt(moment));
}

const std::string& PlayerWeeklyContractsOnline::PeriodKey(const WeeklyContract& contract) const {
  return (contract.monthly ? monthKey : weekKey).Get();
}

void PlayerWeeklyContractsOnline::ServerRollPeriod() {
  if (!AreCounted()) return;
  const UtcTime now = Clock::Current().UtcNow();
  FollowPeriod(WeekKey(now), false);
  FollowPeriod(MonthKey(now), true);
}

void PlayerWeeklyContractsOnline::FollowPeriod(const std::string& present, bool monthly) {
  Synced<std::string>& key = monthly ? monthKey : weekKey;
  if (key.Get() == present) return;  // with every deed that counts
  const auto there = TurnTo(present, key.Get(), WorkFor(monthly), GameCalendar::HasTurned(key.Get(), present),
                            monthly ? lastMonths_ : lastWeeks_);
  if (!there) return;
  for (const WeeklyContract& contract : Contracts()) {
    if (contract.monthly != monthly) continue;
    progress.Remove(contract.id);
    claimed.Remove(contract.id);
  }
  Restore(*there);
  key = present;
  ServerSave();
}

std::vector<PlayerWeeklyContractsOnline::Work> PlayerWeeklyContractsOnline::WorkFor(bool monthly) const {
  std::vector<Work> work;
  for (const WeeklyContract& contract : Contracts()) {
    const Work done = {contract.id, Count(contract.id), Claimed(contract.id)};
    if (contract.monthly == monthly && (done.count > 0 || done.claimed)) work.push_back(done);
  }
  return work;
}

void PlayerWeeklyContractsOnline::Restore(const std::vector<Work>& work) {
  for (const Work& done : work) {
    const WeeklyContract* contract = Contracts().Find(done.id);
    if (!contract) continue;
    if (done.count > 0) progress.Set(done.id, std::min(done.count, contract->count));
    if (done.claimed) claimed.Set(done.id, true);
  }
}

// ---- Saving

// What cannot be read stays as it is, and the captain's contracts rest until somebody has repaired it.
void PlayerWeeklyContractsOnline::Load(int32_t accountId) {
  const std::string text = PlayerSaveUtility::LoadString(accountId, kContracts);
  const UtcTime now = Clock::Current().UtcNow();
  if (text.empty()) {
    weekKey = WeekKey(now);
    monthKey = MonthKey(now);
  } else {
    try {
      const auto state = FromJson<SaveState>(text);
      if (state.version != 1 || !ParseTime(state.week, "yyyy-MM-dd"))
        throw JsonError("no such version or week");
      Restore(state.entries);
      lastWeeks_ = state.lastWeeks;
      lastMonths_ = state.lastMonths;
      weekKey = state.week;
      monthKey = state.month;
    } catch (const JsonError& error) {
      LogError("[WeeklyContracts] Invalid saved schema; claims disabled to preserve rewards. Account={}: {}",
               accountId, error.what());
      return;
    }
  }
  ServerRollPeriod();
  After(0, [this, accountId] { ServerApplySeasonRestore(accountId); });  // once all of it is loaded
}

void PlayerWeeklyContractsOnline::Save(int32_t accountId) {
  if (!AreCounted()) return;
  SaveState state = {.week = weekKey,
                     .month = monthKey,
                     .entries = WorkFor(false),
                     .lastWeeks = lastWeeks_,
                     .lastMonths = lastMonths_};
  std::ranges::move(WorkFor(true), std::back_inserter(state.entries));
  PlayerSaveUtility::SaveString(accountId, kContracts, ToJson(state));
}

// Operators give back a month's work that was lost, in a file with a line for each account and deed:
// "1024 sink_npc 300". The file of the month that it is counts, though a captain's may be one of a wrong
// clock. No captain stays ashore because the server may not read it.
Routine PlayerWeeklyContractsOnline::ServerApplySeasonRestore(int32_t accountId) {
  constexpr double kWritten = 10;  // a file may be on its way: its lines count once they stay as they are
  const std::string month = MonthKey(Clock::Current().UtcNow()), mark = "SeasonRestore_" + month;
  if (PlayerSaveUtility::LoadInt(accountId, mark) == 1) co_return;
  const Path file = LiveConfig::Dir() / ("season_restore_" + month + ".txt");
  LostDeeds deeds;
  try {
    for (bool isWritten = false; !isWritten;) {
      const auto reading = InBackground([file, accountId] { return ReadLostDeeds(file, accountId); });
      LostDeeds now = co_await reading;
      if (now.empty()) co_return;  // a line that comes later counts at the next sign-in
      isWritten = now == deeds;
      deeds = std::move(now);
      if (!isWritten) co_await RealSeconds{kWritten};
    }
  } catch (const std::exception& error) {
    LogError("[WeeklyContracts] nobody's work is given back: {}", error.what());
    co_return;
  }
  // Meanwhile he may have gone on to another ship, or the month may be over.
  if (Captain::AccountToSave(object()) != accountId || MonthKey(Clock::Current().UtcNow()) != month)
    co_return;
  for (const auto& [key, amount] : deeds) {
    for (const WeeklyContract& contract : Contracts()) {
      if (contract.monthly && contract.eventKey == key) Add(contract, amount);
    }
  }
  PlayerSaveUtility::SaveTogether([&] {
    PlayerSaveUtility::SaveInt(accountId, mark, 1);
    Save(accountId);
  });
  ActivityLog::Event(this, "weekly.restore", month);
}

// ---- Counting

int32_t PlayerWeeklyContractsOnline::Count(const std::string& id) const {
  const int32_t* count = progress.Find(id);
  return count ? *count : 0;
}

bool PlayerWeeklyContractsOnline::Unlocked(const WeeklyContract& contract) const {
  const auto* level = Sibling<PlayerLevelOnline>();
  return level && level->currentLevel >= contract.minimumLevel;
}

bool PlayerWeeklyContractsOnline::IsClaimable(const WeeklyContract& contract) const {
  return Unlocked(contract) && Count(contract.id) >= contract.count && !Claimed(contract.id);
}

void PlayerWeeklyContractsOnline::ServerForward(const Object& captain, std::string_view key, int32_t amount) {
  if (auto* contracts = captain.Get<PlayerWeeklyContractsOnline>()) contracts->ServerAddProgress(key, amount);
}

void PlayerWeeklyContractsOnline::ServerAddProgress(std::string_view key, int32_t amount) {
  if (!ServerGuard() || !AreCounted() || amount < 1) return;
  const auto counts = [key](const WeeklyContract& contract) { return contract.eventKey == key; };
  if (std::ranges::none_of(Contracts(), counts)) return;  // most hits
  ServerRollPeriod();
  bool hasChanged = false;
  for (const WeeklyContract& contract : Contracts()) {
    if (counts(contract)) hasChanged |= Add(contract, amount);
  }
  if (hasChanged) ServerSaveSoon();
}

bool PlayerWeeklyContractsOnline::Add(const WeeklyContract& contract, int64_t amount) {
  const int32_t before = Count(contract.id);
  if (amount < 1 || !Unlocked(contract) || Claimed(contract.id) || before >= contract.count) return false;
  progress.Set(contract.id, static_cast<int32_t>(std::min<int64_t>(contract.count, before + amount)));
  return true;
}

// ---- Rewards

void PlayerWeeklyContractsOnline::CmdClaim(std::string expectedPeriod, std::string id) {
  const std::string_view status = ServerClaim(expectedPeriod, id);
  if (connection()) ToOwner<&PlayerWeeklyContractsOnline::TargetResult>(std::string(status));
}

std::string_view PlayerWeeklyContractsOnline::ServerClaim(const std::string& expectedPeriod,
                                                          const std::string& id) {
  if (!ServerGuard() || !AreCounted()) return "not_ready";
  ServerRollPeriod();
  const WeeklyContract* contract = Contracts().Find(id);
  if (!contract) return "not_complete";
  if (expectedPeriod != PeriodKey(*contract)) return "period_changed";
  if (!IsClaimable(*contract)) return Claimed(id) ? "already_claimed" : "not_complete";
  bool isGiven = false;
  PlayerSaveUtility::SaveTogether([&] {
    const auto context = ActivityLog::Context("contract", id);
    isGiven = Delivery::Give(object(), RewardOf(*contract)) == DeliveryResult::Given;
    if (!isGiven) return;
    claimed.Set(id, true);
    ServerSave();
  });
  if (!isGiven) return "capacity";
  ActivityLog::Event(this, "weekly.claim", expectedPeriod + ": " + id);
  return "ok";
}

void PlayerWeeklyContractsOnline::TargetResult(std::string status) {
  if (status == "already_claimed") return;  // the second click of two
  if (status == "ok") UIAudioManager::Play("SFX/quest_done");
  RewardMessageUI::Notify(
      status == "ok" ? HudUi::L("Haftalık ödül alındı.", "Weekly reward claimed.")
      : status == "period_changed"
          ? HudUi::L("Bu dönem sona erdi. Yeni kontratlar başladı.",
                     "This period is over. New contracts have begun.")
          : HudUi::L("Ödül şu an verilemiyor (bakiye sınırı). Daha sonra tekrar dene.",
                     "The reward cannot be given right now (balance limit). Try again later."));
}
