// What a captain's ship looks like. There is no choice of skins yet.
#pragma once

#include "game/combat/ShipSkinDefinition.h"
#include "net/NetworkComponent.h"

class PlayerShipSkinOnline : public NetworkComponent {
 public:
  Synced<int32_t> selectedSkinId{this};
  const ShipSkinDefinition* GetSkin(int32_t) const { return nullptr; }
};
