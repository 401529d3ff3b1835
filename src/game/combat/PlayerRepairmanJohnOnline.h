// The hired repairman: he works on the hull by himself, also under fire, but not while the guns do.
#pragma once

#include "net/NetworkComponent.h"

class PlayerRepairmanJohnOnline : public NetworkComponent {
 public:
  Synced<bool> johnRepairActive{this};

  int32_t healAmount = 2500;
  float tickSeconds = 3;

  void OnServerStart() override;

 private:
  void Work();
  bool ShouldRepair() const;

  double nextHeal_ = 0;
};
