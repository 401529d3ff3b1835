// A captain's quests. Nobody accepts or completes any yet.
#pragma once

#include <string_view>

#include "common/content/QuestDefinition.h"
#include "net/NetworkComponent.h"

class PlayerQuestOnline : public NetworkComponent {
 public:
  int32_t CompletedQuestCount() const { return 0; }
  // What the captain does counts for the goals of the quests that are under way.
  void ServerNotifyKill(const std::string& /*targetName*/, QuestGoalType) {}
  void ServerNotifyProgress(std::string_view /*key*/, int32_t /*amount*/) {}
  bool ServerTryAcceptQuest(std::string_view) { return false; }
};
