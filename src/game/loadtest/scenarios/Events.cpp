#include "common/content/Catalogues.h"
#include "common/maps/MapLocationOnline.h"
#include "common/maps/ShipMovement.h"
#include "game/combat/PlayerShipSkinOnline.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/events/HalloweenEventManager.h"
#include "game/events/PlayerEventPuzzleOnline.h"
#include "game/loadtest/scenarios/Scenarios.h"
#include "game/npc/NpcCombatController.h"
#include "game/npc/NpcPatrolController.h"
#include "game/npc/NpcSpawner.h"
#include "game/progression/EventQuestManager.h"

namespace {

// Both bots beside one ship, which nothing sinks.
Routine Meet(Scenario& scenario, Ref<NpcIdentityOnline> npc) {
  npc->Sibling<NpcPatrolController>()->ServerPausePatrol(600);
  const auto& there = *npc->Sibling<MapLocationOnline>();
  for (const int32_t bot : {kA, kB}) {
    scenario.Of<PlayerStatsOnline>(bot).adminGodMode = true;
    scenario.Teleport(bot, there.mapNumber, there.mapLayer,
                      npc->object().position().Flat() + Vec2{bot == kA ? 4.0f : -4.0f, 3});
  }
  co_await RealSeconds{3};
}

}  // namespace

Routine PlayFreedom(Scenario& scenario) {
  co_await scenario.BotsJoin(2, 6);
  const Ref<NpcIdentityOnline> npc = scenario.FindNpc(kA, "Freedom");
  co_await Meet(scenario, npc);
  npc->Sibling<NpcCombatController>()->SetEnabled(false);  // it would sail where it likes
  npc->Sibling<NpcPatrolController>()->ServerPausePatrol(600);
  const Vec2 home = npc->object().position().Flat();
  for (const auto& [name, way] : {std::pair("up-right", Vec2{5, 5}),
                                  {"up-left", Vec2{-5, 5}},
                                  {"down-left", Vec2{-5, -5}},
                                  {"down-right", Vec2{5, -5}}}) {
    npc->Sibling<ShipMovement>()->ForceSetPosition(home);
    npc->Sibling<ShipMovement>()->MoveToWorldServer(home + way);
    co_await RealSeconds{4};
    scenario.Row(fmt::format("heading_{}", name), "sailed={:.1f}u",
                 Distance(home, npc->object().position().Flat()));
  }
  const auto gold = [&](int32_t bot) { return scenario.Of<PlayerWalletOnline>(bot).gold.Get(); };
  const int64_t goldOfA = gold(kA), goldOfB = gold(kB);
  const int32_t half = npc->maxHp / 2;
  npc->ServerTakeDamage(half + npc->maxHp / 5, scenario.Ship(kA).Get<NetworkIdentity>());
  co_await RealSeconds{4};
  scenario.Row("damaged", "hp={}/{} torn={}", npc->currentHp, npc->maxHp, npc->LooksDamaged());
  npc->ServerTakeDamage(npc->currentHp, scenario.Ship(kB).Get<NetworkIdentity>());
  co_await RealSeconds{2};
  scenario.Row("sunk", "gone={} gold A +{} B +{} (expect 7 to 3)", !npc || npc->currentHp < 1,
               gold(kA) - goldOfA, gold(kB) - goldOfB);
  scenario.Done();
}

Routine PlayHalloween(Scenario& scenario) {
  auto& event = *Content().halloween;
  event.eventActive = true;
  co_await scenario.BotsJoin(2, 6);
  auto& manager = *HalloweenEventManager::Instance();
  manager.ServerRefresh();
  const auto& here = scenario.Of<MapLocationOnline>(kA);
  NpcIdentityOnline& admiral = NpcSpawner::Instance()->SpawnNpcAt(
      *Content().npcs.Find(event.bands.at(0).admiralPrefab), scenario.Ship(kA).position().Flat() + Vec2{8, 0},
      here.mapNumber, here.mapLayer);
  admiral.isEventNpc = true;
  const Ref<NpcIdentityOnline> npc = admiral;
  co_await Meet(scenario, npc);
  npc->ServerTakeDamage(npc->maxHp * int64_t{6} / 10, scenario.Ship(kA).Get<NetworkIdentity>());
  co_await RealSeconds{10};
  if (!npc) throw std::runtime_error("the admiral is gone");
  scenario.Row("crew", "{} minions={} (expect 6 or 7)", npc->npcName, manager.GetMinions(*npc).size());
  npc->ServerTakeDamage(npc->currentHp, scenario.Ship(kA).Get<NetworkIdentity>());

  auto& puzzle = scenario.Of<PlayerEventPuzzleOnline>(kA);
  for (int piece = 1; piece <= PlayerEventPuzzleOnline::PieceCount; ++piece) {
    puzzle.ServerGrantMissingPiece();
    co_await RealSeconds{4};
    scenario.Row(fmt::format("piece_{}", piece), "total={} mask={}", puzzle.PieceTotal(), puzzle.pieceMask);
  }
  // The bot asks for the ship.
  for (int i = 0; i < 180 && !puzzle.claimed; ++i) co_await RealSeconds{0.5};
  scenario.Row("claimed", "{} ship={}", puzzle.claimed,
               scenario.Of<PlayerShipSkinOnline>(kA).HasSpecialSkin(manager.rewardSpecialSkinId));

  auto& quests = *EventQuestManager::Instance();
  const std::string today = quests.todaysEventQuestIds;
  quests.ServerForceAdvanceDay();
  scenario.Row("next_day", "{} -> {} (expect others)", today, quests.todaysEventQuestIds);
  scenario.Done();
}
