// Whether others see a captain's ship. While it is hidden, other captains, NPC ships and towers neither see
// nor choose it, and no other client is told where it is. The stealth light hides it for an hour; its own
// shots and boarders give it away.
#pragma once

#include "net/NetworkComponent.h"

class PlayerStealthOnline : public NetworkComponent {
 public:
  Synced<bool> invisibleActive{this};
  Synced<double> invisibleEndTime{this};  // network time

  static bool IsHidden(const Object& ship);

  // ---- Server
  void ServerHide(double seconds);
  // After a volley, a harpoon's hit, a boarding and the start of a duel.
  void ServerBreakInvisible();

  void OnServerStop() override { invisibleActive = false; }

 private:
  void Hide(bool isHidden);
};
