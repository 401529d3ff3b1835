// Until when a captain is a premium member. The session keeps it.
#pragma once

#include "net/NetworkComponent.h"

class PlayerPremiumOnline : public NetworkComponent {
 public:
  Synced<int64_t> premiumExpireUnix{this};
};
