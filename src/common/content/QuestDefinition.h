#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "common/content/QuestReward.h"

enum class QuestGoalType : int32_t {
  KillMonster,
  KillNPC,
  KillPlayer,
  CollectGlitter,
  ReachCoord,
  ProgressEvent
};
ENUM_NAMES(QuestGoalType, KillMonster, KillNPC, KillPlayer, CollectGlitter, ReachCoord, ProgressEvent)

struct QuestGoal {
  QuestGoalType goalType = QuestGoalType::KillMonster;
  std::string targetName;  // a monster, an npcName, a coordinate such as "1/1:BE 26", or a progress key
  int32_t requiredCount = 1;
};
JSON_RECORD(QuestGoal, goalType, targetName, requiredCount)

struct QuestDefinition {
  std::string questId;
  std::string displayName;
  std::string displayNameEnglish;
  int32_t requiredLevel = 1;
  std::string description;
  std::string descriptionEnglish;
  std::vector<QuestGoal> goals;
  std::vector<QuestReward> rewards;
  std::string icon;
  bool isLevelTest = false;   // completing it raises the player's level
  bool isEventQuest = false;  // offered only on days when the rotation has it
  std::vector<std::string> prerequisiteQuestIds;
  bool availableAtHigherLevels = false;
  int32_t recommendedLevel = 0;
};
JSON_RECORD(QuestDefinition, questId, displayName, displayNameEnglish, requiredLevel, description,
            descriptionEnglish, goals, rewards, icon, isLevelTest, isEventQuest, prerequisiteQuestIds,
            availableAtHigherLevels, recommendedLevel)
