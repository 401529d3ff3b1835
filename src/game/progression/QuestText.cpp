#include "game/progression/QuestText.h"

#include "base/Format.h"
#include "base/Text.h"
#include "common/content/QuestGoalDisplay.h"
#include "common/localization/LocalizationManager.h"
#include "game/hud/SlotIcon.h"

std::string QuestText::Name(const QuestDefinition& quest) {
  return LocalizationManager::L("QUEST_NAME_" + ToUpper(quest.questId), quest.displayName);
}

std::string QuestText::Description(const QuestDefinition& quest) {
  return LocalizationManager::L("QUEST_DESC_" + ToUpper(quest.questId), quest.description);
}

std::string QuestText::Goal(const QuestGoal& goal, int32_t count) {
  return Format("{0}: {1} / {2}", QuestGoalDisplay::Action(goal), SlotIcon::Grouped(count),
                SlotIcon::Grouped(goal.requiredCount));
}
