#include "game/server/PlayerSessionSaveOnline.h"

#include <algorithm>

#include "base/Random.h"
#include "common/Captain.h"
#include "common/maps/HarborZone.h"
#include "common/maps/MapLocationOnline.h"
#include "common/maps/MapRulesOnline.h"
#include "common/maps/ShipMovement.h"
#include "common/saving/PlayerModule.h"
#include "common/saving/PlayerSaveUtility.h"
#include "engine/Clock.h"
#include "engine/Object.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/npc/NpcSpawner.h"

void ServerSaveShip(Object& ship) {
  if (auto* session = ship.Get<PlayerSessionSaveOnline>()) session->ServerSaveLast();
}

void PlayerSessionSaveOnline::OnServerStart() {
  // The login loads the session; this only catches one that forgot.
  After(8, [this] { ServerLoadSession(); });
  // Captains who came together, after a restart for instance, do not save together.
  const float first = autoSaveSeconds * (1 - static_cast<float>(netId() % 64) / 128);
  if (autoSaveSeconds > 0) Every(first, autoSaveSeconds, [this] { ServerSaveNow(); });
}

void PlayerSessionSaveOnline::OnServerStop() {
  ServerSaveLast();
}

MapGridLayout::MapId ServerSeaMapFor(int32_t accountId, MapGridLayout::MapId map) {
  if (!MapRulesOnline::IsSpecialMap(map.mapNumber, map.mapLayer)) return map;
  const MapGridLayout::MapId before = {
      std::max(1, PlayerSaveUtility::LoadInt(accountId, "PreHuntMapNumber", 1)),
      std::max(1, PlayerSaveUtility::LoadInt(accountId, "PreHuntMapLayer", 1))};
  return MapRulesOnline::IsSpecialMap(before.mapNumber, before.mapLayer) ? MapGridLayout::MapId{1, 1}
                                                                         : before;
}

void ServerRememberSeaMap(const Object& ship) {
  const int32_t account = Captain::AccountToSave(ship);
  const auto* location = ship.Get<MapLocationOnline>();
  if (account < 1 || !location || MapRulesOnline::IsSpecialMap(location->mapNumber, location->mapLayer))
    return;
  PlayerSaveUtility::SaveInt(account, "PreHuntMapNumber", location->mapNumber);
  PlayerSaveUtility::SaveInt(account, "PreHuntMapLayer", location->mapLayer);
  PlayerSaveUtility::Flush(account);
}

// ---- Loading

void PlayerSessionSaveOnline::ServerLoadSession() {
  const int32_t account = Captain::AccountToSave(object());
  if (sessionLoaded_ || account < 1) return;
  sessionLoaded_ = true;
  isFirstVoyage_ = !PlayerSaveUtility::HasSailedBefore(account);
  if (isFirstVoyage_)
    StartInHarbour();
  else
    LoadPlace(account);
  ServerGiveWhatIsDue();
}

void PlayerSessionSaveOnline::LoadPlace(int32_t accountId) {
  const MapGridLayout::MapId saved = {PlayerSaveUtility::LoadInt(accountId, "MapNumber", 1),
                                      PlayerSaveUtility::LoadInt(accountId, "MapLayer", 1)};
  const auto sea = ServerSeaMapFor(accountId, saved);
  const Vec3 here = object().position();
  Vec2 place = {PlayerSaveUtility::LoadFloat(accountId, "PosX", here.x),
                PlayerSaveUtility::LoadFloat(accountId, "PosY", here.y)};
  // A place on a special map is far outside this one.
  if (sea != saved) place = NpcSpawner::FindCalmPlace(sea.mapNumber, sea.mapLayer, object());
  Sibling<ShipMovement>()->ServerPlaceOnMap(sea.mapNumber, sea.mapLayer, place);
}

void PlayerSessionSaveOnline::StartInHarbour() {
  const Vec2 berth = HarborZone::TryGetBerth().value_or(object().position().Flat());
  Sibling<ShipMovement>()->ServerPlaceOnMap(HarborZone::MapNumber, HarborZone::MapLayer, berth);
}

// ---- Saving

void PlayerSessionSaveOnline::ServerSaveNow() {
  const double wait = lastSaveTime_ + MinSecondsBetweenImmediateSaves - Clock::Current().NetworkTime();
  if (wait <= 0) return Write();
  if (std::exchange(saveIsDue_, true)) return;
  After(wait, [this] {
    if (saveIsDue_) Write();
  });
}

void PlayerSessionSaveOnline::ServerSaveLast() {
  Write();
}

void PlayerSessionSaveOnline::Write() {
  saveIsDue_ = false;
  for (PlayerModule* module : object().GetAllBelow<PlayerModule>(Object::Which::All)) module->ServerSave();
  const int32_t accountId = Captain::AccountToSave(object());
  // Until everything is loaded the captain has not sailed, and a new one is still new to the other modules.
  if (!sessionLoaded_ || accountId < 1 || !PlayerModule::AreAllLoaded(object())) return;
  lastSaveTime_ = Clock::Current().NetworkTime();
  const auto& location = *Sibling<MapLocationOnline>();
  const auto* hull = Sibling<PlayerStatsOnline>();
  MapGridLayout::MapId map = {location.mapNumber, location.mapLayer};
  Vec2 place = object().position().Flat();
  int32_t hp = hull ? hull->currentHp.Get() : 1;
  // Who leaves a sunk ship finds it in the harbour, unless he is back while it still lies there.
  if (hull && hull->isDead) {
    map = {HarborZone::MapNumber, HarborZone::MapLayer};
    place = HarborZone::TryGetBerth().value_or(place);
    hp = hull->HpAfterSinking();
  }
  PlayerSaveUtility::SaveInt(accountId, "HasSave", 1);
  PlayerSaveUtility::SaveFloat(accountId, "PosX", place.x);
  PlayerSaveUtility::SaveFloat(accountId, "PosY", place.y);
  PlayerSaveUtility::SaveInt(accountId, "MapNumber", map.mapNumber);
  PlayerSaveUtility::SaveInt(accountId, "MapLayer", map.mapLayer);
  PlayerSaveUtility::SaveInt(accountId, "Hp", std::max(1, hp));
  PlayerSaveUtility::Flush(accountId);
}
