// A dizzy crew hears no orders; the ship sails on.
#pragma once

#include "net/NetworkComponent.h"

class PlayerDizzyEffectOnline : public NetworkComponent {
 public:
  Synced<bool> isDizzy{this};
};
