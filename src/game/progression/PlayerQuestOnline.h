// A captain's quests. Nobody accepts or completes any yet.
#pragma once

#include <string_view>

#include "net/NetworkComponent.h"

class PlayerQuestOnline : public NetworkComponent {
 public:
  int32_t CompletedQuestCount() const { return 0; }
  bool ServerTryAcceptQuest(std::string_view) { return false; }
};
