// The three castles of a captain's ship: slots, the skills in them, and what they add to everything he does.
// Whoever counts asks Get, on the server as on clients.
#pragma once

#include "common/content/CastleDatabase.h"
#include "common/saving/PlayerModule.h"

class PlayerCastleOnline : public PlayerModule {
 public:
  // In the stat's own unit; 0 for a ship without castles.
  static float Get(const Object& ship, CastleStat stat);

 private:
  void Load(int32_t) override {}
  void Save(int32_t) override {}
};
