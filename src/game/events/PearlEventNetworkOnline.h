// Tells players how long the hours with more pearls still last: their own clocks may be wrong.
#pragma once

#include "net/NetworkComponent.h"

class PearlEventNetworkOnline : public NetworkComponent {
 public:
  // For the play screen; 0 while there is no event.
  static double SecondsRemaining();

  void OnServerStart() override;

 private:
  void ServerRefreshState();

  Synced<double> endsAt_{this};  // network time
};
