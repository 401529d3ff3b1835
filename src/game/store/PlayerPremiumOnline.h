// Until when a captain is a premium member. The session keeps it.
#pragma once

#include "engine/Program.h"
#include "net/NetworkComponent.h"

class PlayerPremiumOnline : public NetworkComponent {
 public:
  Synced<int64_t> premiumExpireUnix{this};

  bool IsPremium() const { return premiumExpireUnix > ToUnixSeconds(Program::Current().clock.UtcNow()); }
};
