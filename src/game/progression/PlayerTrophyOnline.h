// A captain's trophies. Nobody wins any yet; what a captain does is reported here all the same, and goes to
// whoever counts it.
#pragma once

#include <string_view>

#include "net/NetworkComponent.h"

class PlayerTrophyOnline : public NetworkComponent {
 public:
  bool trophyDataLoaded = false;
  int32_t UnlockedTrophyCount() const { return 0; }
  // A deed of the captain, by one of TrophyProgressKeys; an empty key is none.
  static void ServerAdd(const Object& captain, std::string_view key, int32_t amount);
};
