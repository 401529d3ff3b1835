#include "game/accounts/PlayerModule.h"

#include "engine/Object.h"
#include "game/accounts/PlayerIdentityOnline.h"
#include "game/server/PlayerSaveUtility.h"

void PlayerModule::ServerLoad(int32_t accountId) {
  if (isLoaded_) return;
  Load(accountId);
  isLoaded_ = true;
}

void PlayerModule::ServerLoadFirst() {
  const auto* player = object().Get<PlayerIdentityOnline>();
  if (player && player->MaySave()) ServerLoad(player->playerId);
}

void PlayerModule::ServerSave() {
  const auto* player = object().Get<PlayerIdentityOnline>();
  if (!isLoaded_ || !player || !player->MaySave()) return;
  Save(player->playerId);
  PlayerSaveUtility::Flush(player->playerId);
}
