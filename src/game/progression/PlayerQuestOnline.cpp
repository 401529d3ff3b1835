/*
 * Runs a captain's quests on the server, from taking them through counting to the reward, and
 * tells the own client what happened. Progress is kept as text in activeQuests; Count turns it
 * into numbers, raises the goals that match, writes the text back and hands finished quests to
 * ServerCompleteQuest. A quest whose reward has no room stays active with full counts until
 * LookAround gets it through. Event quests also hang on EventQuestManager: its day decides whether
 * one is still offered, so the day is brought up to date before one is taken or paid.
 */
#include "game/progression/PlayerQuestOnline.h"

#include <algorithm>

#include "base/Format.h"
#include "base/Text.h"
#include "common/content/Catalogue.h"
#include "common/content/Databases.h"
#include "common/content/EventDefinitions.h"
#include "common/content/QuestCoordinates.h"
#include "common/content/QuestGoalDisplay.h"
#include "common/content/TrophyProgressKeys.h"
#include "common/localization/HudUi.h"
#include "common/localization/LocalizationManager.h"
#include "common/maps/MapGridLayout.h"
#include "common/maps/MapLocationOnline.h"
#include "common/maps/OnlineSeaMap.h"
#include "common/operators/BetaBoost.h"
#include "common/saving/ActivityLog.h"
#include "common/saving/PlayerSaveUtility.h"
#include "common/saving/SavedText.h"
#include "common/saving/TrailData.h"
#include "common/windows/RewardMessageUI.h"
#include "common/windows/UIAudioManager.h"
#include "game/progression/EventQuestManager.h"
#include "game/progression/PlayerLevelOnline.h"
#include "game/progression/PlayerTrophyOnline.h"
#include "game/progression/QuestText.h"
#include "game/progression/RewardUtil.h"
#include "game/progression/TrophyBonusManager.h"
#include "net/Network.h"

namespace {

constexpr float kReach = 4;  // units around a place that a quest names

// Needs a count for each goal, in the goals' order; callers ask SavedText::Counts for that many.
// Where 3 and 1 are required, 3,0 is not done and 3,1 is. A quest without goals would be done at
// once.
bool IsDone(const QuestDefinition& quest, const std::vector<int32_t>& counts) {
  for (size_t i = 0; i < quest.goals.size(); ++i) {
    if (counts[i] < quest.goals[i].requiredCount) return false;
  }
  return true;
}

std::string QuestData(const QuestDefinition& quest) {
  return TrailData({{"quest", quest.questId}});
}

}  // namespace

// ---- Saving

void PlayerQuestOnline::Load(int32_t accountId) {
  activeQuests.Clear();
  completedQuests.Clear();
  for (const auto& [questId, progress] :
       SavedText::Pairs(PlayerSaveUtility::LoadString(accountId, "Quest_Active"))) {
    const QuestDefinition* quest = QuestDatabase::GetQuest(questId);
    // A quest that the database no longer knows is dropped here, and the next save writes the list
    // without it.
    if (!quest) continue;
    // Of a quest that has got other goals since, what was done for the old ones counts for nothing.
    const bool isOfTheseGoals = Split(progress, ',').size() == quest->goals.size();
    // Only the number of goals is compared: "3,0" for a quest that now has three goals has two
    // parts, so the quest starts again from three zeros.
    const std::vector<int32_t> nothing(quest->goals.size());
    activeQuests.Set(questId, isOfTheseGoals ? progress : SavedText::OfCounts(nothing));
  }
  const std::string completed = PlayerSaveUtility::LoadString(accountId, "Quest_Completed");
  for (const std::string_view questId : Split(completed, ';')) {
    // Save puts a ';' behind each id, the last one too, so an empty piece at the end must not
    // become a quest.
    if (!questId.empty()) completedQuests.Set(std::string(questId), true);
  }
  eventQuestCompletedId = PlayerSaveUtility::LoadString(accountId, "Quest_EventCompleted");
  // Has to come last: whether an event quest is stale depends on activeQuests and on
  // eventQuestCompletedId, both filled above.
  ServerExpireEventQuests();
}

void PlayerQuestOnline::Save(int32_t accountId) {
  std::string completed;
  // The value beside the id is not looked at: being in the map is what makes a quest completed, as
  // in IsQuestCompleted.
  for (const auto& [questId, isDone] : completedQuests) completed += questId + ';';
  PlayerSaveUtility::SaveString(accountId, "Quest_Active", SavedText::OfPairs(activeQuests));
  PlayerSaveUtility::SaveString(accountId, "Quest_Completed", completed);
  PlayerSaveUtility::SaveString(accountId, "Quest_EventCompleted", eventQuestCompletedId.Get());
}

// ---- Which quests

std::vector<int32_t> PlayerQuestOnline::GetProgress(const QuestDefinition& quest) const {
  const std::string* progress = activeQuests.Find(quest.questId);
  return SavedText::Counts(progress ? *progress : std::string(), quest.goals.size());
}

// The pointers lead into the quest definitions, not into this module, so later progress does not
// disturb them. A quest that only waits for room adds nothing, as its counts are full.
std::vector<const QuestGoal*> PlayerQuestOnline::OpenGoals() const {
  std::vector<const QuestGoal*> open;
  for (const auto& [questId, progress] : activeQuests) {
    const QuestDefinition* quest = QuestDatabase::GetQuest(questId);
    if (!quest) continue;
    const std::vector<int32_t> counts = SavedText::Counts(progress, quest->goals.size());
    for (size_t i = 0; i < counts.size(); ++i) {
      if (counts[i] < quest->goals[i].requiredCount) open.push_back(&quest->goals[i]);
    }
  }
  return open;
}

// Splits "2026-12-22|event_quest1;event_quest2" at the bar and compares the first part with the
// manager's day. A list of another day therefore counts for nothing and need not be cleared. Whole
// ids are compared, so event_quest1 does not stand for event_quest10. Without a manager or a bar
// the answer is false.
bool PlayerQuestOnline::IsEventQuestDoneToday(std::string_view questId) const {
  const EventQuestManager* events = EventQuestManager::Instance();
  const std::string_view done = eventQuestCompletedId.Get();
  const size_t bar = done.find('|');
  return events && bar != done.npos && done.substr(0, bar) == events->eventDayKey.Get() &&
         std::ranges::count(Split(done.substr(bar + 1), ';'), questId) > 0;
}

void PlayerQuestOnline::MarkEventQuestDoneToday(const std::string& questId) {
  // The manager is there: ServerCompleteQuest gets here for an event quest only after IsOffered
  // has found it.
  const std::string today = EventQuestManager::Instance()->eventDayKey.Get() + '|';
  const std::string& before = eventQuestCompletedId;
  // On the same day "2026-12-22|event_quest1" grows by ";event_quest2". On the next day the old
  // text lacks today's beginning and is replaced as a whole.
  eventQuestCompletedId = before.starts_with(today) ? before + ';' + questId : today + questId;
}

bool PlayerQuestOnline::HasFreeSlotFor(const QuestDefinition& quest) const {
  const auto& rotation = ContentOf<EventQuestRotation>();
  int32_t used = 0;
  for (const auto& [questId, progress] : activeQuests) {
    const QuestDefinition* other = QuestDatabase::GetQuest(questId);
    // Adds 1 or 0. With shared places each active quest takes one; with separate places only those
    // of the same kind do. With two ordinary quests and one of an event under way, another
    // ordinary one then finds 2 used and is refused, while another event quest finds 1. A quest
    // without a definition counts as ordinary.
    used += !rotation.eventQuestsUseOwnSlots || (other && other->isEventQuest) == quest.isEventQuest;
  }
  const bool hasOwnSlot = quest.isEventQuest && rotation.eventQuestsUseOwnSlots;
  return used < (hasOwnSlot ? rotation.maxActiveEventQuests : MaxActive);
}

// Today, and not done yet.
bool PlayerQuestOnline::IsOffered(const QuestDefinition& quest) const {
  if (!quest.isEventQuest) return !IsQuestCompleted(quest.questId);
  const EventQuestManager* events = EventQuestManager::Instance();
  return events && events->IsTodaysEventQuest(quest.questId) && !IsEventQuestDoneToday(quest.questId);
}

bool PlayerQuestOnline::MayTake(const QuestDefinition& quest) const {
  if (IsQuestActive(quest.questId) || !IsOffered(quest)) return false;
  // All must be completed; a blank id in the list asks for nothing.
  if (!std::ranges::all_of(quest.prerequisiteQuestIds,
                           [this](const std::string& id) { return IsBlank(id) || IsQuestCompleted(id); }))
    return false;
  const auto* level = Sibling<PlayerLevelOnline>();
  // Event quests skip the rules about levels, but not the prerequisites above.
  if (quest.isEventQuest) return true;
  if (!level) return !quest.isLevelTest;
  if (!quest.isLevelTest) return level->currentLevel >= quest.requiredLevel;
  // A test is open only at exactly its level and with that level's XP full: one for level 6 is
  // closed at 6 with too little XP, and closed again at 7.
  return level->currentLevel == quest.requiredLevel &&
         level->questXp >= level->GetRequiredXpForCurrentLevel();
}

std::vector<const QuestDefinition*> PlayerQuestOnline::GetVisibleQuests() const {
  const auto* level = Sibling<PlayerLevelOnline>();
  std::vector<const QuestDefinition*> visible;
  for (const QuestDefinition& quest : ContentOf<Catalogue<QuestDefinition>>()) {
    // Narrower than MayTake: a captain of level 5 may still take an ordinary quest of level 3, but
    // sees it here only if it is marked for higher levels. Quests under way are listed whatever
    // their level.
    const bool isOfLevel = !level || quest.isEventQuest || quest.availableAtHigherLevels ||
                           level->currentLevel == quest.requiredLevel;
    if (IsQuestActive(quest.questId) || (isOfLevel && MayTake(quest))) visible.push_back(&quest);
  }
  return visible;
}

bool PlayerQuestOnline::ServerTryAcceptQuest(const std::string& questId) {
  if (!ServerGuard()) return false;
  // Before MayTake, which judges event quests by the manager's current day.
  EventQuestManager::ServerEnsureCurrentDay();
  const QuestDefinition* quest = QuestDatabase::GetQuest(questId);
  // Without goals a quest would count as done, and LookAround would pay it on its next round.
  if (!quest || quest->goals.empty() || !MayTake(*quest) || !HasFreeSlotFor(*quest)) return false;
  activeQuests.Set(questId, SavedText::OfCounts(std::vector<int32_t>(quest->goals.size())));
  ServerSave();
  ActivityLog::Event(this, "quest.accept", "Görev aldı: " + quest->displayName, AuditSeverity::Info,
                     QuestData(*quest));
  if (connection()) ToOwner<&PlayerQuestOnline::TargetOnQuestAccepted>(questId);
  return true;
}

void PlayerQuestOnline::CmdAbandonQuest(std::string questId) {
  const QuestDefinition* quest = QuestDatabase::GetQuest(questId);
  // Remove also tells whether the quest was under way, so giving up one that is not changes and
  // logs nothing.
  if (!quest || !activeQuests.Remove(questId)) return;
  // Otherwise the captain would not be told again if the quest is taken once more and its reward
  // has no room.
  held_.erase(questId);
  ServerSave();
  ActivityLog::Event(this, "quest.abandon", "Görevden vazgeçti: " + questId, AuditSeverity::Info,
                     QuestData(*quest));
}

void PlayerQuestOnline::ServerExpireEventQuests() {
  const EventQuestManager* events = EventQuestManager::Instance();
  // As long as the day's quests are not read, nobody knows whether these are over.
  if (!ServerGuard() || !events || events->eventDayKey->empty()) return;
  // Collected first, because removing entries while walking through activeQuests would upset the
  // loop.
  std::vector<std::string> stale;
  for (const auto& [questId, progress] : activeQuests) {
    const QuestDefinition* quest = QuestDatabase::GetQuest(questId);
    if (quest && quest->isEventQuest && !IsOffered(*quest)) stale.push_back(questId);
  }
  for (const std::string& questId : stale) activeQuests.Remove(questId);
  if (!stale.empty()) ServerSave();
}

// ---- Counting

template <class Matches>
void PlayerQuestOnline::Count(int64_t amount, Matches matches) {
  if (!ServerGuard() || !IsLoaded() || amount < 1) return;
  // First all are counted: what is completed then may count for the others again.
  std::vector<std::pair<const QuestDefinition*, std::vector<int32_t>>> changed;
  for (const auto& [questId, progress] : activeQuests) {
    const QuestDefinition* quest = QuestDatabase::GetQuest(questId);
    if (!quest) continue;
    // Works on a copy of the numbers; activeQuests stays untouched until the walk through it is
    // over.
    std::vector<int32_t> counts = SavedText::Counts(progress, quest->goals.size());
    bool hasChanged = false;
    for (size_t i = 0; i < counts.size(); ++i) {
      const QuestGoal& goal = quest->goals[i];
      // Full goals are passed over before `matches` is asked, so a quest that waits for its reward
      // is not counted as changed.
      if (counts[i] >= goal.requiredCount || !matches(goal)) continue;
      // Capped in 64 bits before it is narrowed, so a huge amount cannot overflow. With 8 of 10
      // done and a boosted amount of 5, the result is 10, not 13.
      counts[i] = static_cast<int32_t>(
          std::min<int64_t>(goal.requiredCount, counts[i] + BetaBoost::QuestCount(amount)));
      hasChanged = true;
    }
    if (hasChanged) changed.emplace_back(quest, std::move(counts));
  }
  if (changed.empty()) return;
  for (const auto& [quest, counts] : changed) activeQuests.Set(quest->questId, SavedText::OfCounts(counts));
  ServerSaveSoon();
  // Goes through its own list, since completing a quest removes it from activeQuests. Should a
  // quest have been completed in the meantime, IsOffered in ServerCompleteQuest turns the second
  // attempt away.
  for (const auto& [quest, counts] : changed) {
    if (IsDone(*quest, counts)) ServerCompleteQuest(*quest);
  }
}

void PlayerQuestOnline::ServerNotifyKill(const std::string& targetName, QuestGoalType killedType) {
  Count(1,
        [&](const QuestGoal& goal) { return QuestGoalDisplay::MatchesKill(goal, targetName, killedType); });
}

void PlayerQuestOnline::ServerNotifyGlitter() {
  Count(1, [](const QuestGoal& goal) { return goal.goalType == QuestGoalType::CollectGlitter; });
}

void PlayerQuestOnline::ServerNotifyProgress(std::string_view key, int32_t amount) {
  if (activeQuests.Size() == 0) return;  // it comes with every hit
  Count(amount, [key](const QuestGoal& goal) {
    return goal.goalType == QuestGoalType::ProgressEvent && goal.targetName == key;
  });
}

std::optional<Vec2> PlayerQuestOnline::PlaceOf(std::string_view coordinate) const {
  const auto address = QuestCoordinates::TryParse(coordinate);
  const auto* location = Sibling<MapLocationOnline>();
  const MapGridLayout* grid = MapGridLayout::Instance();
  if (!address || !location || !grid || !location->IsOn(address->MapNumber, address->MapLayer))
    return std::nullopt;
  const OnlineSeaMap* sea = grid->GetMap(address->MapNumber, address->MapLayer);
  if (!sea) return std::nullopt;
  // The middle of the cell: half a width is added to the column's X and half a height taken from
  // the row's Y. With X 100, Y 50 and a cell of 20 by 10 this is 110, 45.
  return Vec2{sea->GetWorldXForColumn(address->Column) + sea->cellWidth / 2,
              sea->GetWorldYForRowIndex(address->Row) - sea->cellHeight / 2};
}

void PlayerQuestOnline::LookAround() {
  if (activeQuests.Size() == 0) return;
  // Each round near the place counts again until the goal is full, so a goal that requires more
  // than 1 can be filled by staying there.
  Count(1, [this](const QuestGoal& goal) {
    if (goal.goalType != QuestGoalType::ReachCoord) return false;
    const auto place = PlaceOf(goal.targetName);
    return place && Distance(*place, object().position().Flat()) <= kReach;
  });
  // A copy, because ServerCompleteQuest takes entries out of activeQuests during the loop.
  const std::vector<OrderedMap<std::string, std::string>::Entry> active(activeQuests.begin(),
                                                                        activeQuests.end());
  for (const auto& [questId, progress] : active) {
    const QuestDefinition* quest = QuestDatabase::GetQuest(questId);
    // Count skips full goals and so never comes back to a quest that waits for room; this check
    // does.
    if (quest && IsDone(*quest, SavedText::Counts(progress, quest->goals.size())))
      ServerCompleteQuest(*quest);
  }
}

// ---- Reward

void PlayerQuestOnline::ServerCompleteQuest(const QuestDefinition& quest) {
  if (quest.isEventQuest) EventQuestManager::ServerEnsureCurrentDay();
  // An event quest must still be under way, as the new day may have ended it. An ordinary one need
  // not be: ServerAdminCompleteAllQuests completes quests that were never taken.
  if (!IsOffered(quest) || (quest.isEventQuest && !IsQuestActive(quest.questId))) return;
  if (!RewardUtil::CanGrantAll(object(), quest.rewards)) {
    // The insert succeeds only the first time, so the captain gets one message although LookAround
    // keeps trying.
    if (held_.insert(quest.questId).second && connection())
      ToOwner<&PlayerQuestOnline::TargetQuestRewardHeld>(quest.questId);
    return;
  }
  // The reward and the end of the quest reach the disk together: nobody is paid twice.
  PlayerSaveUtility::SaveTogether([&] {
    held_.erase(quest.questId);
    // The id belongs to the definition and not to the map's entry, so it can still be used after
    // this.
    activeQuests.Remove(quest.questId);
    if (quest.isEventQuest)
      MarkEventQuestDoneToday(quest.questId);
    else
      completedQuests.Set(quest.questId, true);
    ServerSave();
    // After the quest is closed: whatever the goods set off, IsOffered already refuses to pay it
    // again.
    Reward(quest);
  });
  ActivityLog::Event(this, "quest.complete", "Görev tamamladı: " + quest.displayName, AuditSeverity::Info,
                     QuestData(quest));
  if (connection()) ToOwner<&PlayerQuestOnline::TargetOnQuestCompleted>(quest.questId);
  PlayerTrophyOnline::ServerAdd(object(), TrophyProgressKeys::QuestComplete, 1);
}

void PlayerQuestOnline::Reward(const QuestDefinition& quest) {
  const auto context = ActivityLog::Context("quest", quest.displayName);
  Delivery::Give(object(), RewardUtil::GoodsOf(quest.rewards));
  auto* level = Sibling<PlayerLevelOnline>();
  // The goods are given even without a level module; only the XP and the level test need one.
  if (!level) return;
  // The trophy bonus is applied first, and the beta boost to its result.
  level->ServerAddQuestXp(BetaBoost::Xp(
      TrophyBonusManager::Boost(object(), TrophyStat::QuestXpPercent, RewardUtil::QuestXpOf(quest.rewards))));
  if (quest.isLevelTest) level->ServerTryLevelUp();
}

int32_t PlayerQuestOnline::ServerAdminCompleteAllQuests() {
  if (!ServerGuard() || !IsLoaded()) return 0;
  int32_t count = 0;
  // Walks through the catalogue, not activeQuests, so completing quests does not disturb the loop.
  for (const QuestDefinition& quest : ContentOf<Catalogue<QuestDefinition>>()) {
    if (quest.isEventQuest || IsQuestCompleted(quest.questId)) continue;
    ServerCompleteQuest(quest);
    ++count;
  }
  return count;
}

// Two of the quests once paid too little. And whoever passed a level's test without rising rises now.
void PlayerQuestOnline::ServerRepairProgress(int32_t accountId) {
  constexpr std::string_view kMark = "ProgressionXpRepair_v1";
  auto* level = Sibling<PlayerLevelOnline>();
  if (!ServerGuard() || !IsLoaded() || !level) return;
  if (PlayerSaveUtility::LoadInt(accountId, kMark) != 1) {
    // The mark and the XP are saved together, so the XP is neither paid twice nor lost behind a
    // mark already set. Both quests give 31,000, neither gives 0, and the mark is set in each
    // case.
    PlayerSaveUtility::SaveTogether([&] {
      PlayerSaveUtility::SaveInt(accountId, kMark, 1);
      level->ServerAddQuestXp((IsQuestCompleted("lv6_quest6") ? 28'000 : 0) +
                              (IsQuestCompleted("lv7_quest7") ? 3'000 : 0));
    });
  }
  // Reads currentLevel afresh on each call, as the loop below changes it.
  const auto hasPassedTest = [&] {
    return std::ranges::any_of(QuestDatabase::GetQuestsForLevel(level->currentLevel), [&](auto* quest) {
      return quest->isLevelTest && IsQuestCompleted(quest->questId);
    });
  };
  // Runs whether or not the mark was set before. With the tests of levels 6 and 7 passed, a
  // captain of level 6 can rise to 8; the loop ends at a level whose test is not passed, or when
  // ServerTryLevelUp refuses.
  while (hasPassedTest() && level->ServerTryLevelUp()) {
  }
}

// ---- On the own client

void PlayerQuestOnline::TargetOnQuestAccepted(std::string questId) {
  UIAudioManager::Play("SFX/quest");
  const QuestDefinition* quest = QuestDatabase::GetQuest(questId);
  // If the client does not know the quest, its id stands in for the name, so the message still
  // appears.
  RewardMessageUI::Notify(
      FormatOrRaw(LocalizationManager::L("QUEST_ACCEPTED_MESSAGE", "Görev kabul edildi: {0}"),
                  quest ? QuestText::Name(*quest) : questId));
}

void PlayerQuestOnline::TargetOnQuestCompleted(std::string questId) {
  const QuestDefinition* quest = QuestDatabase::GetQuest(questId);
  if (!quest) return;
  if (!quest->isLevelTest) UIAudioManager::Play("SFX/quest_done");  // the new level has its own
  RewardMessageUI::Celebrate(
      FormatOrRaw(LocalizationManager::L("QUEST_COMPLETED_MESSAGE", "Görev tamamlandı: {0}"),
                  QuestText::Name(*quest)),
      RewardUtil::Labels(quest->rewards));
}

void PlayerQuestOnline::TargetQuestRewardHeld(std::string questId) {
  const QuestDefinition* quest = QuestDatabase::GetQuest(questId);
  if (!quest) return;
  // The name is put in after the text has been chosen, so each translation has to keep its {0}.
  RewardMessageUI::Notify(Format(
      HudUi::L("{0}: hedefler tamam, ama ödül deponuza sığmıyor. Yer açınca görev otomatik tamamlanacak.",
               "{0}: objectives done, but the reward does not fit your storage. The quest completes "
               "automatically once there is room."),
      QuestText::Name(*quest)));
}
