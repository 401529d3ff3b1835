#include <algorithm>
#include <cmath>

#include "common/maps/HarborZone.h"
#include "common/maps/MapLocationOnline.h"
#include "common/maps/MapRulesOnline.h"
#include "common/maps/ShipMovement.h"
#include "game/combat/PlayerShipSkinOnline.h"
#include "game/economy/PlayerStealthOnline.h"
#include "game/server/PlayerSessionSaveOnline.h"
#include "game/staff/AdminSystem.h"
#include "game/staff/CaptainsShipParts.h"

namespace {

bool IsAdminTeleportableMap(int32_t mapNumber, int32_t mapLayer) {
  return MapRulesOnline::IsSeaMap(mapNumber, mapLayer) || MapRulesOnline::IsHuntMap(mapNumber, mapLayer);
}

constexpr const char* kNoSuchMap = "Geçersiz harita.";

}  // namespace

void AdminSystem::ServerPlaceShip(Object& ship, int32_t mapNumber, int32_t mapLayer, Vec2 place) {
  if (MapRulesOnline::IsSpecialMap(mapNumber, mapLayer)) ServerRememberSeaMap(ship);
  PartOf<ShipMovement>(ship).ServerPlaceOnMap(mapNumber, mapLayer, place);
}

bool AdminSystem::ServerSendShipToMap(Object& ship, int32_t mapNumber, int32_t mapLayer) {
  if (!IsAdminTeleportableMap(mapNumber, mapLayer)) return false;
  // Well away from the edges, which lead on to the next maps.
  const MapGridLayout& grid = *MapGridLayout::Instance();
  const Vec2 middle = grid.GetMapBounds(mapNumber, mapLayer).Center();
  ServerPlaceShip(ship, mapNumber, mapLayer, middle + (grid.RandomPlace(mapNumber, mapLayer) - middle) / 2);
  return true;
}

// ---- To a captain, and he to the staff

void AdminSystem::CmdAdminTeleportToPlayer(int32_t targetAccountId) {
  DoTo(targetAccountId, [this](Object& ship, const std::string& name) {
    const auto& there = PartOf<MapLocationOnline>(ship);
    ServerPlaceShip(object(), there.mapNumber, there.mapLayer, ship.position().Flat());
    return Format("{0} oyuncusunun yanına ışınlandın.", name);
  });
}

void AdminSystem::CmdAdminBringPlayer(int32_t targetAccountId) {
  DoTo(targetAccountId, [this](Object& ship, const std::string& name) {
    const auto& here = PartOf<MapLocationOnline>(object());
    ServerPlaceShip(ship, here.mapNumber, here.mapLayer, object().position().Flat());
    return Format("{0} yanına getirildi.", name);
  });
}

// ---- To a map, a point or the harbour

void AdminSystem::CmdAdminTeleportSelfToMap(int32_t mapNumber, int32_t mapLayer) {
  Answer(ServerSendShipToMap(object(), mapNumber, mapLayer)
             ? Format("{0}/{1} haritasına ışınlandın.", mapNumber, mapLayer)
             : kNoSuchMap);
}

void AdminSystem::CmdAdminSendPlayerToMap(int32_t targetAccountId, int32_t mapNumber, int32_t mapLayer) {
  DoTo(targetAccountId, [=](Object& ship, const std::string& name) {
    return ServerSendShipToMap(ship, mapNumber, mapLayer)
               ? Format("{0} → {1}/{2} haritasına gönderildi.", name, mapNumber, mapLayer)
               : kNoSuchMap;
  });
}

void AdminSystem::CmdAdminTeleportSelfToPoint(Vec2 point) {
  constexpr float kFromTheRim = 2;
  if (!std::isfinite(point.x) || !std::isfinite(point.y)) return;
  const auto& here = PartOf<MapLocationOnline>(object());
  const Rect sea = MapGridLayout::Instance()->GetMapBounds(here.mapNumber, here.mapLayer);
  PartOf<ShipMovement>(object()).ServerPlaceOnMap(here.mapNumber, here.mapLayer,
                                                  sea.Grown(-kFromTheRim).Clamp(point));
}

void AdminSystem::CmdAdminSendToHarbor(int32_t targetAccountId) {
  const int32_t account = targetAccountId < 1 ? Captain::Of(object()).account : targetAccountId;
  DoTo(account, [](Object& ship, const std::string& name) -> std::string {
    const auto berth = HarborZone::TryGetBerth();
    if (!berth) return kNoSuchMap;
    ServerPlaceShip(ship, HarborZone::MapNumber, HarborZone::MapLayer, *berth);
    return Format("{0} limana gönderildi.", name);
  });
}

// ---- Hidden, unharmed, fast

void AdminSystem::CmdAdminSetInvisible(int32_t targetAccountId, bool state) {
  DoTo(targetAccountId, [state](Object& ship, const std::string& name) {
    auto& stealth = PartOf<PlayerStealthOnline>(ship);
    if (!state) {
      stealth.ServerBreakInvisible();
      return Format("{0} görünmezliği kapatıldı.", name);
    }
    stealth.ServerHide(kHiddenSeconds, PlayerStealthOnline::By::Staff);
    return Format("{0} görünmez yapıldı.", name);
  });
}

void AdminSystem::CmdAdminSetSelfGod(bool state) {
  auto& stats = PartOf<PlayerStatsOnline>(object());
  stats.adminGodMode = state;
  if (state) stats.ServerAdminRestoreFull();
  Answer(state ? "God Mode açıldı." : "God Mode kapatıldı.");
}

void AdminSystem::CmdAdminSetSelfSpeed(float multiplier) {
  if (!std::isfinite(multiplier)) return;
  multiplier = std::clamp(multiplier, 0.25f, 10.0f);
  PartOf<ShipMovement>(object()).speedMultiplier = multiplier;
  Answer(Format("Gemi hız çarpanı {0:0.##} yapıldı.", multiplier));
}

void AdminSystem::EndPrivileges() {
  ServerEndSpectate();
  PartOf<PlayerStatsOnline>(object()).adminGodMode = false;
  PartOf<PlayerStealthOnline>(object()).ServerBreakInvisible();
  PartOf<ShipMovement>(object()).speedMultiplier = 1;
  PartOf<PlayerShipSkinOnline>(object()).ServerLeaveStaffSkin();
}
