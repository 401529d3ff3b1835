#include "game/store/PlayerPremiumOnline.h"

#include <algorithm>

#include "base/Format.h"
#include "common/localization/LocalizationManager.h"
#include "common/saving/PlayerSaveUtility.h"
#include "common/windows/ServerNotice.h"
#include "game/combat/PlayerTimedBuffOnline.h"
#include "net/Network.h"

int64_t PlayerPremiumOnline::RemainingSeconds() const {
  return std::max<int64_t>(0, premiumExpireUnix - ToUnixSeconds(Clock::Current().UtcNow()));
}

int64_t PlayerPremiumOnline::ExtendedBy(int64_t days, int64_t end) {
  constexpr int64_t kDay = 86'400;
  return std::max(end, ToUnixSeconds(Clock::Current().UtcNow())) + days * kDay;
}

void PlayerPremiumOnline::AddPremiumDays(int32_t days) {
  if (!ServerGuard() || days < 1) return;
  ServerLoadFirst();
  premiumExpireUnix = ExtendedBy(days, premiumExpireUnix);
  ServerSave();
  if (auto* buffs = Sibling<PlayerTimedBuffOnline>()) buffs->ServerSyncRepairmanJohnToPremium();
  ServerNotice::ToOwner(
      identity(),
      FormatOrRaw(LocalizationManager::L("PREMIUM_DAYS_ADDED", "{0} Gün Premium hesabına eklendi."), days));
}

void PlayerPremiumOnline::Load(int32_t accountId) {
  premiumExpireUnix = PlayerSaveUtility::LoadLong(accountId, "PremiumExpire");
}

void PlayerPremiumOnline::Save(int32_t accountId) {
  PlayerSaveUtility::SaveLong(accountId, "PremiumExpire", premiumExpireUnix);
}
