#include "game/npc/NpcSpawner.h"

#include <algorithm>

#include "base/Format.h"
#include "base/Numbers.h"
#include "base/Random.h"
#include "base/Text.h"
#include "common/content/Catalogues.h"
#include "common/content/IslandTowerDefinition.h"
#include "common/content/NpcTemplate.h"
#include "common/maps/HarborZone.h"
#include "common/maps/MapGridLayout.h"
#include "common/maps/MapLocationOnline.h"
#include "common/maps/ShipMovement.h"
#include "common/maps/WorldBlocker.h"
#include "engine/Clock.h"
#include "engine/Scene.h"
#include "game/combat/CombatRange.h"
#include "game/events/WinterEvent.h"
#include "game/islands/IslandTowerIdentity.h"
#include "game/npc/EnemyTemplates.h"
#include "game/npc/NpcCombatController.h"
#include "game/npc/NpcPatrolController.h"
#include "game/server/ServerRestartManager.h"
#include "net/Network.h"

NpcSpawner::NpcSpawner()
    : EnemySpawner({.edgePadding = 2,
                    .passes = {{.tries = 40, .shore = 2, .spacing = 8, .fromCaptains = 35},
                               {.tries = 100, .shore = 1, .spacing = 0, .fromCaptains = 0}},
                    .leastShore = 1}) {}

NpcSpawner* NpcSpawner::Instance() {
  return Scene::Current().First<NpcSpawner>();
}

void NpcSpawner::OnCreate() {
  npcList = *Content().rosters;
  admiralRules = *Content().admirals;
}

void NpcSpawner::FillRoster() {
  for (const NpcSpawnEntry& row : npcList) AddToRoster(row.npcPrefab, row.count, row.mapNumber, row.mapLayer);
  StartTimedAdmirals();
  Every(sweepInterval, sweepInterval, [this] { TendGuests(); });
  if (ServerRestartManager* restart = ServerRestartManager::Instance()) {
    restart->explodeDamagedNpcs.Subscribe(*this, [this] {
      for (Enemy* enemy : scene().All<Enemy>()) enemy->ServerForceExplodeForRestart();
    });
  }
}

bool NpcSpawner::IsInCombat(const Enemy& npc) {
  const auto* combat = npc.object().Get<NpcCombatController>();
  return combat && combat->HasLiveTarget();
}

Enemy& NpcSpawner::Make(const std::string& prefab, Vec2 place) {
  return MakeNpcShip(scene(), *ContentOf<Catalogue<NpcTemplate>>().Find(prefab), place);
}

bool NpcSpawner::AllowsSpawn(const Virtual& npc) const {
  return !ContentOf<Catalogue<NpcTemplate>>().Find(npc.prefab)->winterEventOnly || WinterEvent::IsActive();
}

// A ship that got into an island, or has pushed against a shore for a while, is put on open water.
void NpcSpawner::Tend(Virtual& npc) {
  constexpr float kComesOn = 0.3f, kShore = 1.5f;
  constexpr double kPatience = 8;
  auto* movement = npc.live->object().Get<ShipMovement>();
  const Vec2 place = npc.live->object().position().Flat();
  const double now = Clock::Current().GameTime();
  const bool isAground = WorldBlocker::IsBlocked(place);
  if (!isAground) {
    if (npc.stuckSince < 0 || !movement->IsMoving() || Distance(place, npc.stuckPos) > kComesOn) {
      npc.stuckPos = place;
      npc.stuckSince = now;
      return;
    }
    if (now - npc.stuckSince < kPatience || !WorldBlocker::IsBlockedRadius(place, kShore)) return;
  }
  const Vec2 water = WorldBlocker::GetNearestClearWater(place, kShore);
  movement->ForceSetPosition(water);
  npc.stuckSince = now;
  // Only a ship on land tells of a fault of the charts.
  WriteLog(isAground ? LogLevel::Warning : LogLevel::Info,
           fmt::format("[NpcSpawner] {} {}/{}: {:.1f} {:.1f} -> {:.1f} {:.1f}, {}", npc.live->InternalName(),
                       npc.mapNumber, npc.mapLayer, place.x, place.y, water.x, water.y,
                       isAground ? "Adanın içindeki NPC suya taşındı" : "Kıyıda sıkışan NPC açığa alındı"));
}

Vec2 NpcSpawner::FindCalmPlace(int32_t mapNumber, int32_t mapLayer, const Object& ship) {
  constexpr int kPlaces = 20;
  std::vector<Vec2> wild;
  if (NpcSpawner* spawner = Instance()) {
    for (const Virtual& npc : spawner->RosterOf(mapNumber, mapLayer)) {
      if (npc.alive && !npc.live) wild.push_back(npc.pos);
    }
  }
  for (const NpcIdentityOnline* npc : Scene::Current().All<NpcIdentityOnline>()) {
    if (npc->object().Get<MapLocationOnline>()->IsOn(mapNumber, mapLayer))
      wild.push_back(npc->object().position().Flat());
  }
  std::vector<const IslandTowerIdentity*> guns;
  for (const IslandTowerIdentity* tower : Scene::Current().All<IslandTowerIdentity>()) {
    if (tower->object().Get<MapLocationOnline>()->IsOn(mapNumber, mapLayer) && !tower->ServerSpares(ship))
      guns.push_back(tower);
  }
  const auto isUnderGuns = [&guns](Vec2 place) {
    return std::ranges::any_of(guns, [place](const IslandTowerIdentity* tower) {
      return Distance(tower->object().position().Flat(), place) <=
             std::max(tower->Definition().detectionRange, CombatRange::LongestGuns);
    });
  };
  using Calm = std::pair<bool, float>;  // out of reach of guns, and how far the nearest ship is
  Vec2 calmest;
  Calm most = {false, -1};
  for (int i = 0; i < kPlaces; ++i) {
    const Vec2 place = WorldBlocker::GetNearestClearWater(
        MapGridLayout::Instance()->RandomPlace(mapNumber, mapLayer), WorldBlocker::ShipClearance);
    float nearest = INFINITY;
    for (const Vec2 enemy : wild) nearest = std::min(nearest, Distance(enemy, place));
    const Calm calm = {!isUnderGuns(place), nearest};
    if (calm <= most) continue;
    calmest = place;
    most = calm;
  }
  return calmest;
}

// ---- What staff and events bring

std::vector<const NpcTemplate*> NpcSpawner::GetAdminSpawnablePrefabs() const {
  std::vector<const NpcTemplate*> found;
  const auto add = [&found](const std::string& name) {
    const NpcTemplate* npc = ContentOf<Catalogue<NpcTemplate>>().Find(name);
    if (npc && std::ranges::find(found, npc) == found.end()) found.push_back(npc);
  };
  for (const NpcSpawnEntry& row : npcList) add(row.npcPrefab);
  for (const AdmiralSpawnRule& rule : admiralRules) add(rule.admiralPrefab);
  return found;
}

Vec2 NpcSpawner::GetNearPosition(Vec2 center, float radius, int32_t mapNumber, int32_t mapLayer) const {
  const Rect bounds = GetBoundsFor(mapNumber, mapLayer);
  for (int i = 0; i < 30; ++i) {
    const Vec2 way = Random::Current().Direction() * std::max(radius, 0.5f);
    const Vec2 place = bounds.Clamp(center + way);
    if (!WorldBlocker::IsBlockedRadius(place, 1)) return place;
  }
  return WorldBlocker::GetNearestClearWater(center, 1);
}

NpcIdentityOnline& NpcSpawner::SpawnNpcAt(const NpcTemplate& npc, Vec2 place, int32_t mapNumber,
                                          int32_t mapLayer, const Prepare& prepare) {
  Enemy& guest = Spawn(npc.templateName, place, mapNumber, mapLayer, [&prepare](Enemy& ship) {
    if (prepare) prepare(static_cast<NpcIdentityOnline&>(ship));
  });
  guests_.push_back(
      {.prefab = npc.templateName, .mapNumber = mapNumber, .mapLayer = mapLayer, .live = guest});
  return static_cast<NpcIdentityOnline&>(guest);
}

NpcIdentityOnline& NpcSpawner::SpawnNpcAnywhere(const NpcTemplate& npc, int32_t mapNumber, int32_t mapLayer,
                                                const Prepare& prepare) {
  const float distance = NpcPatrolController::OutOfSightOfHarbor(npc.detectionRange);
  const auto harbor = HarborZone::TryGetPoint();
  Vec2 place = GetRandomSpawnPosition(mapNumber, mapLayer);
  for (int left = 30; left > 0 && harbor && Distance(place, *harbor) < distance; --left)
    place = GetRandomSpawnPosition(mapNumber, mapLayer);
  return SpawnNpcAt(npc, place, mapNumber, mapLayer, [&](NpcIdentityOnline& ship) {
    ship.object().Get<NpcPatrolController>()->distanceFromHarbor = distance;
    if (prepare) prepare(ship);
  });
}

void NpcSpawner::TendGuests() {
  std::erase_if(guests_, [](const Virtual& guest) { return !guest.live; });
  for (Virtual& guest : guests_) Tend(guest);
}

int32_t NpcSpawner::ServerAdminSpawnNear(std::string_view name, Vec2 center, int32_t mapNumber,
                                         int32_t mapLayer, int32_t count) {
  if (!ServerGuard()) return 0;
  const auto known = GetAdminSpawnablePrefabs();
  const auto npc = std::ranges::find(known, name, &NpcTemplate::templateName);
  if (npc == known.end()) return 0;
  count = std::clamp(count, 1, 20);
  for (int i = 0; i < count; ++i) {
    const float radius = Random::Current().Range(3, 6);
    SpawnNpcAt(**npc, GetNearPosition(center, radius, mapNumber, mapLayer), mapNumber, mapLayer);
  }
  return count;
}

NpcIdentityOnline& NpcSpawner::ServerAdminSpawnBoss(const NpcTemplate& npc, Vec2 center, int32_t mapNumber,
                                                    int32_t mapLayer, std::string_view displayName,
                                                    float hpMultiplier) {
  const float radius = Random::Current().Range(4, 7);
  NpcIdentityOnline& boss =
      SpawnNpcAt(npc, GetNearPosition(center, radius, mapNumber, mapLayer), mapNumber, mapLayer);
  if (!IsBlank(displayName)) boss.npcName = std::string(Trim(displayName));
  if (hpMultiplier > 0 && !NearlyEqual(hpMultiplier, 1)) {
    constexpr int32_t kMost = 1'073'741'823;
    boss.maxHp = std::clamp(ScaleHalfEven(boss.maxHp.Get(), hpMultiplier), 1, kMost);
    boss.currentHp = boss.maxHp.Get();
  }
  return boss;
}

NpcIdentityOnline& NpcSpawner::ServerSpawnBossNearMapCenter(const NpcTemplate& npc, int32_t mapNumber,
                                                            int32_t mapLayer, std::string_view displayName,
                                                            float hpMultiplier) {
  return ServerAdminSpawnBoss(npc, GetBoundsFor(mapNumber, mapLayer).Center(), mapNumber, mapLayer,
                              displayName, hpMultiplier);
}

int32_t NpcSpawner::ServerAdminClearMap(int32_t mapNumber, int32_t mapLayer) {
  if (!ServerGuard()) return 0;
  for (Virtual& npc : RosterOf(mapNumber, mapLayer)) {
    if (!npc.alive) continue;
    npc.alive = false;
    npc.respawnAt = Clock::Current().NetworkTime() + respawnDelay;
  }
  int32_t cleared = 0;
  for (const NpcIdentityOnline* npc : scene().All<NpcIdentityOnline>()) {
    if (npc->ownerSpawner.Get() != this || !npc->object().Get<MapLocationOnline>()->IsOn(mapNumber, mapLayer))
      continue;
    npc->object().Destroy();
    ++cleared;
  }
  return cleared;
}

std::string NpcSpawner::ServerRefreshRowsFor(const std::set<std::string>& templates) {
  if (!ServerGuard()) return {};
  int32_t removed = 0, added = 0;
  for (const NpcIdentityOnline* npc : scene().All<NpcIdentityOnline>()) {
    if (npc->ownerSpawner.Get() != this || !templates.contains(npc->Template().templateName)) continue;
    npc->object().Destroy();
    ++removed;
  }
  removed += RemoveFromRoster([&](const Virtual& npc) { return templates.contains(npc.prefab); });
  for (const NpcSpawnEntry& row : npcList) {
    if (!templates.contains(row.npcPrefab)) continue;
    AddToRoster(row.npcPrefab, row.count, row.mapNumber, row.mapLayer);
    added += std::max(row.count, 0);
  }
  return Format("removed {0}, added {1}{2}", removed, added,
                virtualizePopulation ? " (virtual, appear near players)" : "");
}
