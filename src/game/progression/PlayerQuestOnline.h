// A captain's quests. Nobody completes any yet.
#pragma once

#include "net/NetworkComponent.h"

class PlayerQuestOnline : public NetworkComponent {
 public:
  int32_t CompletedQuestCount() const { return 0; }
};
