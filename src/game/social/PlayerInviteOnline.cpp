#include "game/social/PlayerInviteOnline.h"

#include "base/Time.h"
#include "common/saving/PlayerSaveUtility.h"
#include "engine/Clock.h"

void PlayerInviteOnline::ServerMarkNewAccount(int32_t accountId) {
  if (accountId < 1 || PlayerSaveUtility::HasKey(accountId, "Invite_NewAt")) return;
  PlayerSaveUtility::SaveLong(accountId, "Invite_NewAt", ToUnixSeconds(Clock::Current().UtcNow()));
  PlayerSaveUtility::Flush(accountId);
}
