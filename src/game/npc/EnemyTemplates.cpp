#include "game/npc/EnemyTemplates.h"

#include "base/Random.h"
#include "common/maps/MapLocationOnline.h"
#include "common/maps/ShipMovement.h"
#include "common/maps/ShipNetworkSync.h"
#include "engine/Program.h"
#include "engine/Scene.h"
#include "game/npc/MonsterIdentityOnline.h"
#include "game/npc/NpcCombatController.h"
#include "game/npc/NpcIdentityOnline.h"
#include "game/npc/NpcPatrolController.h"
#include "game/npc/view/EnemyView.h"
#include "game/sea/ships/ShipDistanceFade.h"
#include "game/sea/ships/ShipGlowTrailFx.h"
#include "game/sea/ships/ShipRemoteFollower.h"
#include "game/sea/ships/ShipSpriteController.h"
#include "game/sea/ships/ShipWake.h"

namespace {

constexpr std::string_view kNpcShip = "NpcShip", kSeaMonster = "SeaMonster";

void AddViews(Object& enemy) {
  enemy.Add<ShipSpriteController>("Ships/npc_1");
  enemy.Add<ShipDistanceFade>();
  EnemyView::AddTo(enemy);
}

}  // namespace

void RegisterEnemies(Scene& scene) {
  scene.RegisterTemplate(std::string(kNpcShip), [](Object& ship) {
    ship.Add<NetworkIdentity>();
    ship.Add<NpcIdentityOnline>();
    ship.Add<MapLocationOnline>();
    ship.Add<ShipNetworkSync>();
    auto& movement = ship.Add<ShipMovement>();
    movement.isNpc = true;
    movement.zigzagTightness = 2;
    ship.Add<NpcPatrolController>();
    ship.Add<NpcCombatController>();
    if (!Program::Current().showsInterface) return;
    ship.Add<ShipRemoteFollower>();
    ShipWake::AddTo(ship);
    AddViews(ship);
    ship.Add<ShipGlowTrailFx>();
  });
  scene.RegisterTemplate(std::string(kSeaMonster), [](Object& monster) {
    monster.Add<NetworkIdentity>();
    monster.Add<MonsterIdentityOnline>();
    monster.Add<MapLocationOnline>();
    monster.Add<ShipNetworkSync>();
    if (!Program::Current().showsInterface) return;
    AddViews(monster);
    monster.Get<ShipDistanceFade>()->ShowFromAfar();
  });
}

NpcIdentityOnline& MakeNpcShip(Scene& scene, const NpcTemplate& npc, Vec2 place) {
  Object& ship = scene.Instantiate(kNpcShip, place);
  auto& patrol = *ship.Get<NpcPatrolController>();
  patrol.minDistance = npc.minDistance;
  patrol.maxDistance = npc.maxDistance;
  patrol.edgePadding = npc.edgePadding;
  patrol.waitAfterReach = npc.waitAfterReach;
  ship.Get<NpcCombatController>()->Take(npc);
  auto& identity = *ship.Get<NpcIdentityOnline>();
  identity.ServerBecome(npc);
  return identity;
}

MonsterIdentityOnline& MakeSeaMonster(Scene& scene, const MonsterTemplate& monster, Vec2 place) {
  Object& object = scene.Instantiate(kSeaMonster, place);
  object.Get<ShipNetworkSync>()->dir = Random::Current().Direction();
  auto& identity = *object.Get<MonsterIdentityOnline>();
  identity.ServerBecome(monster);
  return identity;
}
