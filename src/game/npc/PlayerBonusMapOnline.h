// A captain's runs of bonus maps and their prizes. There are none yet.
#pragma once

#include <string>

#include "net/NetworkComponent.h"

class PlayerBonusMapOnline : public NetworkComponent {
 public:
  float DamageBonusPercent() const { return 0; }

  // ---- In the player's language
  static std::string MapName(int32_t index);
  static std::string MapTitle(int32_t mapNumber);
};
