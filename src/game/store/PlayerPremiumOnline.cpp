#include "game/store/PlayerPremiumOnline.h"

#include "common/saving/PlayerSaveUtility.h"

void PlayerPremiumOnline::Load(int32_t accountId) {
  premiumExpireUnix = PlayerSaveUtility::LoadLong(accountId, "PremiumExpire");
}

void PlayerPremiumOnline::Save(int32_t accountId) {
  PlayerSaveUtility::SaveLong(accountId, "PremiumExpire", premiumExpireUnix);
}
