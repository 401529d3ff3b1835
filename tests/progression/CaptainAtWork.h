// A server with the game's own tables, and a captain who does what quests, missions and contracts ask,
// through the calls that the game itself makes.
#pragma once

#include <gtest/gtest.h>

#include "common/content/Catalogues.h"
#include "common/content/QuestCoordinates.h"
#include "common/content/TrophyProgressKeys.h"
#include "common/maps/MapGridLayout.h"
#include "common/maps/MapLocationOnline.h"
#include "common/maps/OnlineSeaMap.h"
#include "common/maps/SeaWorld.h"
#include "common/maps/ShipMovement.h"
#include "common/saving/PlayerSaveUtility.h"
#include "engine/Clock.h"
#include "engine/Program.h"
#include "engine/Scene.h"
#include "game/accounts/PlayerIdentityOnline.h"
#include "game/accounts/PlayerShip.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/npc/EnemyTemplates.h"
#include "game/npc/MonsterIdentityOnline.h"
#include "game/npc/NpcIdentityOnline.h"
#include "game/progression/EventQuestManager.h"
#include "game/progression/PlayerLevelOnline.h"
#include "game/progression/PlayerQuestOnline.h"
#include "game/progression/PlayerTrophyOnline.h"
#include "game/progression/PlayerWeeklyContractsOnline.h"
#include "game/server/PlayerSessionSaveOnline.h"
#include "net/MemoryTransport.h"
#include "net/Network.h"
#include "progression/OwnSea.h"

class CaptainAtWork : public OwnServer {
 protected:
  CaptainAtWork() {
    SetClock("2026-12-14 12:00");  // a Monday
    Network::Current().StartServer(wires.Listen());
    BuildSeaWorld(program.scene, Content());
    RegisterPlayerShip(program.scene);
    RegisterEnemies(program.scene);
    RegisterEventQuests(program.scene);
    StartEvents();
    SignIn();
  }

  void SetClock(std::string_view moment) { program.clock.TurnByHand(*ParseTime(moment, "yyyy-MM-dd HH:mm")); }
  void StartEvents() { Network::Current().Spawn(program.scene.Instantiate(EventQuestManager::Template)); }
  void SignIn() {
    if (ship) {
      ship->Destroy();
      Run(0.2);
    }
    ship = &program.scene.Instantiate(kPlayerShipTemplate);
    Of<PlayerIdentityOnline>().playerId = 7;
    Network::Current().Spawn(*ship);
    for (const auto& part : ship->components()) {
      if (auto* module = CastComponent<PlayerModule>(part.get())) module->ServerLoad(7);
    }
    Of<PlayerSessionSaveOnline>().ServerLoadSession();
    Run(5);
  }
  void Run(double seconds) {
    for (double time = 0; time < seconds - 1e-6; time += 0.1) {
      program.clock.Advance(0.1);
      program.RunFrame();
    }
  }
  int64_t Gold() { return Of<PlayerWalletOnline>().gold; }

  // ---- Deeds

  void Sail(std::string_view coordinate) {
    const auto to = *QuestCoordinates::TryParse(coordinate);
    const OnlineSeaMap& sea = *MapGridLayout::Instance()->GetMap(to.MapNumber, to.MapLayer);
    Of<ShipMovement>().ServerPlaceOnMap(
        to.MapNumber, to.MapLayer,
        {sea.GetWorldXForColumn(to.Column) + 1, sea.GetWorldYForRowIndex(to.Row) - 1});
    Run(1.5);
  }
  // Its gold and pearls would hide what quests pay.
  template <class Foe>
  void Sink(Foe& foe, int32_t hit = INT32_MAX) {
    Network::Current().Spawn(foe.object());
    foe.rewardGold = foe.rewardPearl = 0;
    while (foe.currentHp > 0) foe.ServerTakeDamage(hit, &ship->Get<ShipMovement>()->identity());
    foe.object().Destroy();
  }
  void SinkNpc(std::string_view name, int32_t hit = INT32_MAX) {
    for (const NpcTemplate& npc : Content().npcs) {
      if (npc.npcName == name) return Sink(MakeNpcShip(program.scene, npc, {}), hit);
    }
    FAIL() << "no ship is called " << name;
  }
  void KillMonster(std::string_view name, int32_t hit = INT32_MAX) {
    Sink(MakeSeaMonster(program.scene, *Content().monsters.Find(name), {}), hit);
  }
  void Do(std::string_view key) {
    using Keys = TrophyProgressKeys;
    const std::string_view name = key.substr(key.find(':') + 1);
    auto& quests = Of<PlayerQuestOnline>();
    if (key == "glitter_pickup") {  // GlitterPickupOnline
      PlayerTrophyOnline::ServerAdd(*ship, key, 1);
      quests.ServerNotifyGlitter();
    } else if (key.starts_with("sink:")) {
      SinkNpc(Keys::NameOfStable(name));
    } else if (key.starts_with("kill:")) {
      KillMonster(name);
    } else if (key == Keys::SinkNpc || key == "damage_npc") {
      SinkNpc("Sea Saint");
    } else if (key == Keys::KillMonster || key == "damage_monster") {
      KillMonster("Scorchtail Salamander");
    } else if (key == Keys::HitNpc) {
      SinkNpc("Red Korsar", 10);
    } else if (key == Keys::HitMonster) {
      KillMonster("Jadeshell Turtle", 10);
    } else if (key == "workshop_craft" || key.starts_with("bonusmap")) {
      quests.ServerNotifyProgress(key, 1);  // PlayerWorkshopOnline, PlayerBonusMapOnline
      PlayerWeeklyContractsOnline::ServerForward(*ship, key, 1);
    } else {
      PlayerTrophyOnline::ServerAdd(*ship, key, 1);
    }
  }
  void Do(const QuestGoal& goal) {
    switch (goal.goalType) {
      case QuestGoalType::KillMonster:
        return KillMonster(goal.targetName);
      case QuestGoalType::KillNPC:
        return SinkNpc(goal.targetName);
      case QuestGoalType::CollectGlitter:
        return Do("glitter_pickup");
      case QuestGoalType::ReachCoord:
        return Sail(goal.targetName);
      case QuestGoalType::ProgressEvent:
        return Do(goal.targetName);
      case QuestGoalType::KillPlayer:
        return Of<PlayerQuestOnline>().ServerNotifyKill("Ömer", goal.goalType);
    }
  }
};
