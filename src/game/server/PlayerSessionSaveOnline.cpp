#include "game/server/PlayerSessionSaveOnline.h"

#include "engine/Program.h"
#include "game/accounts/PlayerIdentityOnline.h"
#include "game/accounts/PlayerModule.h"
#include "game/maps/HarborZone.h"
#include "game/maps/WorldBlocker.h"
#include "game/server/PlayerSaveUtility.h"

void ServerSaveShip(Object& ship) {
  if (auto* session = ship.Get<PlayerSessionSaveOnline>()) session->ServerSaveLast();
  for (PlayerModule* module : ship.GetAllBelow<PlayerModule>(Object::Which::All)) module->ServerSave();
}

void PlayerSessionSaveOnline::OnServerStart() {
  // The login loads the session; this only catches one that forgot.
  After(8, [this] { ServerLoadSession(); });
  if (autoSaveSeconds > 0) Every(autoSaveSeconds, autoSaveSeconds, [this] { ServerSaveNow(); });
}

void PlayerSessionSaveOnline::OnServerStop() { ServerSaveLast(); }

// ---- Loading

void PlayerSessionSaveOnline::ServerLoadSession() {
  const auto* player = object().Get<PlayerIdentityOnline>();
  if (sessionLoaded_ || !player || !player->MaySave()) return;
  sessionLoaded_ = true;
  if (PlayerSaveUtility::LoadInt(player->playerId, "HasSave") == 1) LoadPlace(player->playerId);
  else StartInHarbour();
}

void PlayerSessionSaveOnline::LoadPlace(int32_t accountId) {
  const Vec3 here = object().position();
  const Vec2 saved = {PlayerSaveUtility::LoadFloat(accountId, "PosX", here.x), PlayerSaveUtility::LoadFloat(accountId, "PosY", here.y)};
  object().SetPosition(WorldBlocker::GetNearestWater(saved));
}

void PlayerSessionSaveOnline::StartInHarbour() {
  const auto harbour = HarborZone::TryGetPoint();
  if (!harbour) return;
  const Vec2 start = *harbour + Program::Current().random->InUnitDisc() * 2.4f;
  object().SetPosition(WorldBlocker::GetNearestWater(start));
}

// ---- Saving

void PlayerSessionSaveOnline::ServerSaveNow() {
  const double wait = lastSaveTime_ + MinSecondsBetweenImmediateSaves - Program::Current().clock.NetworkTime();
  if (wait <= 0) return Write();
  if (std::exchange(saveIsDue_, true)) return;
  After(wait, [this] {
    if (saveIsDue_) Write();
  });
}

void PlayerSessionSaveOnline::ServerSaveLast() { Write(); }

void PlayerSessionSaveOnline::Write() {
  saveIsDue_ = false;
  const auto* player = object().Get<PlayerIdentityOnline>();
  // Before the session is loaded the ship knows nothing that is worth keeping.
  if (!sessionLoaded_ || !player || !player->MaySave()) return;
  lastSaveTime_ = Program::Current().clock.NetworkTime();
  const int32_t accountId = player->playerId;
  const Vec3 place = object().position();
  PlayerSaveUtility::SaveInt(accountId, "HasSave", 1);
  PlayerSaveUtility::SaveFloat(accountId, "PosX", place.x);
  PlayerSaveUtility::SaveFloat(accountId, "PosY", place.y);
  PlayerSaveUtility::Flush(accountId);
}
