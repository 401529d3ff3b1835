// The hired repairman: he works on the hull by himself, also under fire, but not while the guns do.
#pragma once

#include "net/NetworkComponent.h"

class PlayerRepairmanJohnOnline : public NetworkComponent {
 public:
  void OnServerStart() override;

 private:
  void Work();
  bool ShouldRepair() const;

  int seconds_ = -1;  // since he began, or since his last repair
};
