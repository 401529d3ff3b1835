// Until when a captain is a premium member.
#pragma once

#include "common/saving/PlayerModule.h"
#include "engine/Clock.h"

class PlayerPremiumOnline : public PlayerModule {
 public:
  Synced<int64_t> premiumExpireUnix{this};

  bool IsPremium() const { return premiumExpireUnix > ToUnixSeconds(Clock::Current().UtcNow()); }

 private:
  void Load(int32_t accountId) override;
  void Save(int32_t accountId) override;
};
