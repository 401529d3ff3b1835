#include "game/store/PlayerPremiumOnline.h"

#include <algorithm>

#include "base/Format.h"
#include "common/localization/LocalizationManager.h"
#include "common/saving/PlayerSaveUtility.h"
#include "common/windows/ServerNotice.h"
#include "game/combat/PlayerTimedBuffOnline.h"
#include "game/economy/Shelf.h"
#include "net/Network.h"

constexpr int64_t kMostDays = 1'000'000;  // at once

int64_t PlayerPremiumOnline::RemainingSeconds() const {
  return std::max<int64_t>(0, premiumExpireUnix - Clock::UnixNow());
}

int64_t PlayerPremiumOnline::ExtendedBy(int64_t days, int64_t end) {
  constexpr int64_t kDay = 86'400;
  return std::max(end, Clock::UnixNow()) + days * kDay;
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

Shelf PlayerPremiumOnline::ShelfFor(const Goods&) {
  return {kMostDays, [this](int64_t days, Caller) { AddPremiumDays(static_cast<int32_t>(days)); }};
}

Shelf PlayerPremiumOnline::ShelfAshore(int32_t accountId, const Goods&) {
  return {kMostDays, [accountId](int64_t days, Caller) {
            const int64_t end = ExtendedBy(days, PlayerSaveUtility::LoadLong(accountId, "PremiumExpire"));
            PlayerSaveUtility::SaveLong(accountId, "PremiumExpire", end);
            PlayerTimedBuffOnline::SyncRepairmanJohnAshore(accountId, end);
          }};
}

void PlayerPremiumOnline::Load(int32_t accountId) {
  premiumExpireUnix = PlayerSaveUtility::LoadLong(accountId, "PremiumExpire");
  if (auto* buffs = Sibling<PlayerTimedBuffOnline>()) buffs->ServerSyncRepairmanJohnToPremium();
}

void PlayerPremiumOnline::Save(int32_t accountId) {
  PlayerSaveUtility::SaveLong(accountId, "PremiumExpire", premiumExpireUnix);
}
