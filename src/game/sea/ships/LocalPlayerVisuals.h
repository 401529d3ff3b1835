// What players see only of their own ship: a ring on the water around it, and how far its weapons are loaded.
#pragma once

#include "net/NetworkComponent.h"

class LocalPlayerVisuals : public NetworkComponent {
 public:
  void OnOwnerStart() override;
};
