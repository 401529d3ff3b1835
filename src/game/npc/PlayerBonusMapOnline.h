// A captain's runs of bonus maps and their prizes. There are none yet.
#pragma once

#include "net/NetworkComponent.h"

class PlayerBonusMapOnline : public NetworkComponent {
 public:
  float DamageBonusPercent() const { return 0; }
};
