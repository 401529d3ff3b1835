// How a captain's ship sinks, and comes back to sea.
#include <algorithm>

#include "base/Numbers.h"
#include "common/Captain.h"
#include "common/maps/HarborZone.h"
#include "common/maps/MapLocationOnline.h"
#include "common/maps/ShipMovement.h"
#include "common/saving/ActivityLog.h"
#include "game/combat/PlayerCombatOnline.h"
#include "game/combat/PlayerSlowEffectOnline.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/npc/NpcSpawner.h"
#include "game/server/PlayerSessionSaveOnline.h"
#include "net/Network.h"

static constexpr float kLeftAfterSinking = 0.1f;

void PlayerStatsOnline::Die() {
  isDead = true;
  currentHp = 0;
  ServerPlayExplosion();
  if (auto* movement = Sibling<ShipMovement>()) {
    movement->speedMultiplier = 1.0f;
    movement->hpPenaltyMultiplier = 1.0f;
    movement->StopNow();
  }
  if (auto* combat = Sibling<PlayerCombatOnline>()) combat->ServerForceStopAttack();
  serverDied.Raise();
}

void PlayerStatsOnline::ServerSinkByDuelSurrender(const std::string& opponentName) {
  if (!ServerGuard() || isDead || adminGodMode) return;
  lastKillerName = opponentName;
  ActivityLog::Event(this, "pvp.sunk", "Düelloda pes etti ve battı — rakip: " + opponentName);
  Die();
}

void PlayerStatsOnline::ServerAdminRestoreFull() {
  if (!ServerGuard()) return;
  isDead = false;
  currentHp = maxHp.Get();
  stowed_.hp = stowed_.hull;
  if (auto* slow = Sibling<PlayerSlowEffectOnline>()) slow->ServerClearSlow();
}

// ---- Back at sea

void PlayerStatsOnline::CmdRequestRespawn() {
  if (isDead) ServerRespawnRandom();
}

void PlayerStatsOnline::CmdRequestRespawnAtHarbor() {
  if (!isDead) return;
  const auto berth = HarborZone::TryGetBerth();
  if (!berth) return ServerRespawnRandom();
  RespawnOn(HarborZone::MapNumber, HarborZone::MapLayer, *berth);
}

void PlayerStatsOnline::ServerRespawnRandom() {
  if (!ServerGuard()) return;
  const auto* location = Sibling<MapLocationOnline>();
  MapGridLayout::MapId here = {1, 1};
  if (location) here = {location->mapNumber, location->mapLayer};
  const auto [number, layer] = ServerSeaMapFor(Captain::AccountToSave(object()), here);
  RespawnOn(number, layer, NpcSpawner::FindCalmPlace(number, layer, object()));
}

void PlayerStatsOnline::RespawnOn(int32_t mapNumber, int32_t mapLayer, Vec2 place) {
  if (auto* movement = Sibling<ShipMovement>()) movement->ServerPlaceOnMap(mapNumber, mapLayer, place);
  ServerBeginNewLife();
  currentHp = HpAfterSinking();
  stowed_.hp = ScaleHalfEven(stowed_.hull, kLeftAfterSinking);
  isDead = false;
}

int32_t PlayerStatsOnline::HpAfterSinking() const {
  return std::max(1, ScaleHalfEven(maxHp.Get(), kLeftAfterSinking));
}
