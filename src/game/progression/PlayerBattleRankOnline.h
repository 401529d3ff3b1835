// A captain's rank in battles against other captains.
#pragma once

#include "net/NetworkComponent.h"

class PlayerBattleRankOnline : public NetworkComponent {
 public:
  Synced<int32_t> battleRankId{this};
};
