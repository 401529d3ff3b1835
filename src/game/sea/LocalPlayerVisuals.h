// Shows the players which ship is theirs: a ring on the water around it.
#pragma once

#include "net/NetworkComponent.h"

class LocalPlayerVisuals : public NetworkComponent {
 public:
  void OnOwnerStart() override;
};
