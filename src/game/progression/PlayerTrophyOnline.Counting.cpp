// How trophies are won. Every hit of every captain comes through here.
#include <algorithm>

#include "base/Format.h"
#include "base/Numbers.h"
#include "common/content/Catalogue.h"
#include "common/content/Databases.h"
#include "common/content/TrophyDefinition.h"
#include "common/content/TrophyProgressKeys.h"
#include "common/localization/LocalizationManager.h"
#include "common/saving/ActivityLog.h"
#include "common/saving/SavedText.h"
#include "common/windows/RewardMessageUI.h"
#include "game/economy/PlayerWorkshopOnline.h"
#include "game/progression/PlayerBattleRankOnline.h"
#include "game/progression/PlayerDailyMissionsOnline.h"
#include "game/progression/PlayerLevelOnline.h"
#include "game/progression/PlayerQuestOnline.h"
#include "game/progression/PlayerTrophyOnline.h"
#include "game/progression/PlayerWeeklyContractsOnline.h"
#include "game/progression/TrophyText.h"
#include "net/Network.h"

namespace {

// Counts and requirements are matched by position, so counts must not be longer than the trophy's
// list. No counts at all means full.
bool IsFull(const TrophyDefinition& trophy, const std::vector<int32_t>& counts) {
  for (size_t i = 0; i < counts.size(); ++i) {
    if (counts[i] < trophy.unlockRequirements[i].requiredCount) return false;
  }
  return true;
}

}  // namespace

// The one entry for progress that adds up: daily missions, weekly contracts, workshop, quests and
// trophies all get the same key and count. The amount is capped to 32 bits first, so 3,000,000,000
// arrives as 2,147,483,647 and doesn't wrap to a negative number.
void PlayerTrophyOnline::ServerAdd(const Object& captain, std::string_view key, int64_t amount) {
  if (key.empty() || amount < 1) return;
  const auto count = static_cast<int32_t>(std::min<int64_t>(amount, INT32_MAX));
  if (auto* missions = captain.Get<PlayerDailyMissionsOnline>()) missions->ServerAddProgress(key, count);
  PlayerWeeklyContractsOnline::ServerForward(captain, key, count);
  PlayerWorkshopOnline::ServerForward(captain, key, count);
  if (auto* quests = captain.Get<PlayerQuestOnline>()) quests->ServerNotifyProgress(key, count);
  if (auto* trophies = captain.Get<PlayerTrophyOnline>()) trophies->Count(key, count, false);
}

// For values that are reached and not collected, such as a level. Reporting the same value again
// changes nothing, and only trophies hear of it.
void PlayerTrophyOnline::ServerAtLeast(const Object& captain, std::string_view key, int32_t value) {
  if (auto* trophies = captain.Get<PlayerTrophyOnline>()) trophies->Count(key, value, true);
}

// Adds value to each matching requirement or, with isAtLeast, raises it to value. Trophies already
// unlocked are passed over. Levels are set for all trophies won before the single save, and the
// log and the client hear of them after it.
void PlayerTrophyOnline::Count(std::string_view key, int32_t value, bool isAtLeast) {
  if (!ServerGuard() || !IsLoaded()) return;
  std::vector<const TrophyDefinition*> won;
  bool hasChanged = false;
  for (const TrophyDefinition& trophy : ContentOf<Catalogue<TrophyDefinition>>()) {
    const auto& requirements = trophy.unlockRequirements;
    const auto isMeant = [key](const TrophyRequirement& requirement) {
      return TrophyProgressKeys::AreSame(requirement.requirementKey, key);
    };
    if (std::ranges::none_of(requirements, isMeant) || IsTrophyUnlocked(trophy.trophyId)) continue;
    const std::vector<int32_t> before = GetRequirementProgress(trophy);
    std::vector<int32_t> counts = before;
    for (size_t i = 0; i < counts.size(); ++i) {
      // Caps a count at its requirement without ever lowering it. Of 100 required, 95 plus 10
      // gives 100; a count of 120, from a time when more was asked, stays 120.
      const int32_t most = std::max(counts[i], requirements[i].requiredCount);
      if (isMeant(requirements[i]))
        counts[i] = std::min(most, isAtLeast ? std::max(counts[i], value) : SaturatingAdd(counts[i], value));
    }
    // A trophy whose counts don't move isn't checked for being full either. ReportOnceLoaded
    // therefore unlocks those that are already full when they load.
    if (counts == before) continue;
    hasChanged = true;
    trophyProgress.Set(trophy.trophyId, SavedText::OfCounts(counts));
    if (IsFull(trophy, counts)) won.push_back(&trophy);
  }
  if (!hasChanged) return;
  // Progress alone comes with nearly every hit, so its save may wait. A won trophy is saved at
  // once.
  if (won.empty()) return ServerSaveSoon();
  for (const TrophyDefinition* trophy : won) trophyLevels.Set(trophy->trophyId, 1);
  ServerSave();
  for (const TrophyDefinition* trophy : won) {
    ActivityLog::Event(this, "trophy.unlock", "Kupa açıldı: " + trophy->displayName);
    if (connection()) ToOwner<&PlayerTrophyOnline::TargetOnTrophyUnlocked>(trophy->trophyId);
  }
}

// What was reached before the trophies were there, or while they asked for more.
Routine PlayerTrophyOnline::ReportOnceLoaded() {
  co_await Until{[this] { return IsLoaded() && AreAllLoaded(object()); }};
  for (const TrophyDefinition& trophy : ContentOf<Catalogue<TrophyDefinition>>()) {
    if (IsTrophyUnlocked(trophy.trophyId) || !IsFull(trophy, GetRequirementProgress(trophy))) continue;
    trophyLevels.Set(trophy.trophyId, 1);
    ServerSave();
    ActivityLog::Event(this, "trophy.unlock", "Kupa açıldı: " + trophy.displayName);
  }
  if (const auto* level = Sibling<PlayerLevelOnline>())
    Count(TrophyProgressKeys::Level, level->currentLevel, true);
  if (const auto* rank = Sibling<PlayerBattleRankOnline>())
    Count(TrophyProgressKeys::BattleRank, rank->battleRankId, true);
  if (const auto* quests = Sibling<PlayerQuestOnline>())
    Count(TrophyProgressKeys::QuestComplete, quests->CompletedQuestCount(), true);
}

// Goes through Count requirement by requirement, so each trophy won gets the usual log entry and
// notice. Returns how many were newly unlocked, not how many there are.
int32_t PlayerTrophyOnline::ServerAdminCompleteAllTrophies() {
  const int32_t before = UnlockedTrophyCount();
  for (const TrophyDefinition& trophy : ContentOf<Catalogue<TrophyDefinition>>()) {
    for (const TrophyRequirement& requirement : trophy.unlockRequirements)
      Count(requirement.requirementKey, requirement.requiredCount, true);
  }
  return UnlockedTrophyCount() - before;
}

// Only the id travels; the message and the trophy's name are put together on the client. An id the
// client doesn't know shows nothing.
void PlayerTrophyOnline::TargetOnTrophyUnlocked(std::string trophyId) {
  const TrophyDefinition* trophy = TrophyDatabase::GetTrophy(trophyId);
  if (!trophy) return;
  RewardMessageUI::Notify(FormatOrRaw(
      LocalizationManager::L("TROPHY_UNLOCKED_MESSAGE", "Yeni Zafer Hatırası açıldı: {0}!"),
      TrophyText::Name(*trophy)));
}
