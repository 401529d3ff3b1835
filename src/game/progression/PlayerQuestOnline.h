// A captain's quests: those under way with what has been done for each goal, and those completed. What the
// captain does counts by itself. A quest whose reward does not fit waits for room, and is paid then.
//
// Quests of events are there for a day (EventQuestManager), and may come again on another.
#pragma once

#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "base/Vector.h"
#include "common/content/QuestDefinition.h"
#include "common/saving/PlayerModule.h"

class PlayerQuestOnline : public PlayerModule {
 public:
  static constexpr int32_t MaxActive = 2;  // besides those of events, where these have places of their own

  // By quest, a count for each goal: "3,0".
  SyncedMap<std::string, std::string> activeQuests{this};
  SyncedMap<std::string, bool> completedQuests{this};
  Synced<std::string> eventQuestCompletedId{this};  // today's: "2026-12-22|event_quest1;event_quest2"

  // ---- Questions, on either side
  bool IsQuestActive(const std::string& questId) const { return activeQuests.Find(questId); }
  bool IsQuestCompleted(const std::string& questId) const { return completedQuests.Find(questId); }
  int32_t CompletedQuestCount() const { return static_cast<int32_t>(completedQuests.Size()); }
  bool IsEventQuestDoneToday(std::string_view questId) const;
  bool HasFreeSlotFor(const QuestDefinition& quest) const;
  std::vector<int32_t> GetProgress(const QuestDefinition& quest) const;
  // What is still to be done for the quests under way.
  std::vector<const QuestGoal*> OpenGoals() const;
  // Where a coordinate lies, if that is on the ship's map.
  std::optional<Vec2> PlaceOf(std::string_view coordinate) const;
  // Those that a window offers: under way, or open to the captain now.
  std::vector<const QuestDefinition*> GetVisibleQuests() const;

  // ---- Orders of the owner. A refusal is silent
  void CmdAcceptQuest(std::string questId) { ServerTryAcceptQuest(questId); }
  void CmdAbandonQuest(std::string questId);

  // ---- Server: what the captain does
  void ServerNotifyKill(const std::string& targetName, QuestGoalType killedType);
  void ServerNotifyGlitter();
  void ServerNotifyProgress(std::string_view key, int32_t amount);
  bool ServerTryAcceptQuest(const std::string& questId);
  // The day is over: what was not finished is gone.
  void ServerExpireEventQuests();
  // Once everything of the account is loaded: what older versions of the rules still owe it.
  void ServerRepairProgress(int32_t accountId);
  // By staff: all quests but those of events, with their rewards. Returns how many.
  int32_t ServerAdminCompleteAllQuests();

  // ---- What the own client shows
  void TargetOnQuestAccepted(std::string questId);
  void TargetOnQuestCompleted(std::string questId);
  void TargetQuestRewardHeld(std::string questId);

  bool IsForOwnerOnly() const override { return true; }
  void OnServerStart() override {
    Every(1, 1, [this] { LookAround(); });
  }

 private:
  void Load(int32_t accountId) override;
  void Save(int32_t accountId) override;
  bool MayTake(const QuestDefinition& quest) const;
  bool IsOffered(const QuestDefinition& quest) const;
  void MarkEventQuestDoneToday(const std::string& questId);
  // Adds to the goals that `matches` names.
  template <class Matches>
  void Count(int64_t amount, Matches matches);
  void ServerCompleteQuest(const QuestDefinition& quest);
  void Reward(const QuestDefinition& quest);
  // For places to reach, and rewards that wait for room.
  void LookAround();

  std::set<std::string> held_;
};
