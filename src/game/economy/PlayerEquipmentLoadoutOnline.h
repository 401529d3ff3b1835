// A captain's saved setups of cannons, sails and pirates. There are none yet; only the rule that every change
// of equipment follows.
#pragma once

#include "net/NetworkComponent.h"

class PlayerEquipmentLoadoutOnline : public NetworkComponent {
 public:
  // True, and the captain is told why, while the ship fights.
  static bool ServerBlockManualEquipChange(const Object& ship);
  void TargetMessage(std::string turkish, std::string english);
};
