#include <gmock/gmock.h>

#include "combat/Fight.h"
#include "common/maps/MapLocationOnline.h"
#include "engine/Input.h"
#include "engine/Scene.h"
#include "game/accounts/PlayerShipProfileOnline.h"
#include "game/combat/PlayerHarpoonOnline.h"
#include "game/combat/view/PlayerTargeting.h"
#include "game/economy/PlayerStealthOnline.h"
#include "game/npc/EnemyTemplates.h"
#include "game/npc/MonsterIdentityOnline.h"
#include "game/social/PlayerGuildOnline.h"
#include "render/Camera.h"

namespace {

// Ali's client.
void ClickAt(Fight& fight, Vec2 place) {
  In(*fight.ali, [place] {
    Input::Current().mouse = Camera::Main()->ToScreen(place);
    Input::Current().PressButton(0);
  });
  fight.world.Run(20ms);
  In(*fight.ali, [] {
    Input::Current().ReleaseButton(0);
    Input::Current().EndFrame();
  });
  fight.world.Run(100ms);
}

TEST_F(Fight, ACaptainAimsAndFiresByKeys) {
  const auto press = [this](const char* key) {
    In(*ali, [key] { Input::Current().PressKey(key); });
    world.Run(20ms);
    In(*ali, [key] {
      Input::Current().ReleaseKey(key);
      Input::Current().EndFrame();
    });
  };
  press("F");
  world.Run(3s);
  EXPECT_EQ(Stats(kVeli).currentHp, 1000);  // at nobody

  press("Tab");
  press("F");
  world.Run(3s);
  EXPECT_LT(Stats(kVeli).currentHp, 1000);
  In(*ali, [] {
    const auto* targeting = Network::Current().localPlayer()->object().Get<PlayerTargeting>();
    EXPECT_EQ(targeting->CurrentTarget()->FighterName(), "Veli");
    EXPECT_TRUE(targeting->IsAttacking());
  });

  Place(kVeli, 3, kMiddle + Vec2(14, 0));
  world.Run(1s);
  press("F");
  world.Run(8s);
  const int32_t before = Stats(kVeli).currentHp;
  Place(kVeli, 3, kMiddle + Vec2(5, 0));
  world.Run(3s);
  EXPECT_LT(Stats(kVeli).currentHp, before) << "as soon as he is near";

  const auto isWaiting = [this] {
    return In(*ali, [] {
      return Network::Current().localPlayer()->object().Get<PlayerTargeting>()->AwaitedTarget() != nullptr;
    });
  };
  for (const bool stillWants : {true, false}) {
    Place(kVeli, 3, kMiddle + Vec2(13, 0));
    world.Run(8s);
    EXPECT_FALSE(Guns(kAli).autoAttacking);
    EXPECT_TRUE(isWaiting());
    if (!stillWants) press("PageUp");
    Place(kVeli, 3, kMiddle + Vec2(5, 0));
    world.Run(1s);
    EXPECT_EQ(Guns(kAli).autoAttacking, stillWants) << "when he comes back";
    EXPECT_FALSE(isWaiting());
  }
}

TEST_F(Fight, ClicksBesideTheTargetSteerPastIt) {
  const Vec2 ship = kMiddle + Vec2(5, 0), beside = ship + Vec2(0.6f, 0);
  const auto click = [this](Vec2 place) { ClickAt(*this, place); };
  const auto target = [this] {
    return In(*ali, [] {
      const auto* chosen = Network::Current().localPlayer()->object().Get<PlayerTargeting>()->CurrentTarget();
      return chosen ? chosen->FighterName() : "";
    });
  };
  const auto sails = [this] { return Of<ShipMovement>(kAli).HasRoute(); };

  click(ship + Vec2(3, 0));
  EXPECT_EQ(target(), "");
  EXPECT_TRUE(sails());
  Place(kAli, 3, kMiddle);
  click(beside);
  click(beside);  // in haste
  EXPECT_EQ(target(), "Veli");
  EXPECT_FALSE(sails());

  world.Run(1s);
  click(ship);
  EXPECT_FALSE(sails()) << "onto the ship itself";
  click(beside);
  EXPECT_TRUE(sails());
  EXPECT_EQ(target(), "Veli");
}

TEST_F(Fight, AClickSailsToAGuildmateUnlessHeIsToBeFought) {
  for (const bool areDueling : {true, false}) {
    In(world.server(), [&] {
      for (const auto& [captain, mate] : {std::pair(kAli, kVeli), {kVeli, kAli}}) {
        Of<PlayerGuildOnline>(captain).guildId = 1;
        Of<PlayerShipProfileOnline>(captain).duelOpponent = areDueling ? Stats(mate).netId() : 0;
      }
    });
    world.Run(200ms);
    ClickAt(*this, kMiddle + Vec2(5, 0));
    EXPECT_EQ(Of<ShipMovement>(kAli).HasRoute(), !areDueling);
  }
}

TEST_F(Fight, WhoChasesAShipFiresOnceTheServerSeesItInReach) {
  world.network.line = {.delay = 0.15};
  Place(kVeli, 3, kMiddle + Vec2(12.3f, 0));
  world.Run(1s);
  ClickAt(*this, kMiddle + Vec2(20, 0));
  world.Run(30ms);
  In(world.server(), [this] { Of<ShipMovement>(kVeli).MoveToWorldServer(kMiddle + Vec2(40, 0)); });
  world.Run(1s);
  In(*ali, [aim = NetworkRef::To(Stats(kVeli))] {
    auto* targeting = Network::Current().localPlayer()->object().Get<PlayerTargeting>();
    targeting->SelectTarget(aim.Get()->object().Get<Combatant>());
    EXPECT_TRUE(targeting->IsTargetInReach()) << "so it seems";
    targeting->Attack();
  });
  world.Run(1500ms);
  EXPECT_FALSE(Guns(kAli).autoAttacking);
  In(world.server(), [this] { Of<ShipMovement>(kVeli).StopNow(); });
  world.Run(2s);
  EXPECT_TRUE(Guns(kAli).autoAttacking);
}

TEST_F(Fight, AClickThatComesTooLateForTheRepairIsAnswered) {
  In(world.server(), [this] { Stats(kAli).currentHp = 500; });
  world.network.line = {.delay = 0.1};
  world.Run(1s);
  In(*ali, [] { Input::Current().PressKey("Q"); });
  world.Run(50ms);
  In(*ali, [] {
    Input::Current().mouse = Camera::Main()->ToScreen(kMiddle + Vec2(0, 5));
    Input::Current().PressButton(0);
  });
  world.Run(20ms);
  In(*ali, [] { Input::Current().EndFrame(); });
  world.Run(1s);
  EXPECT_FALSE(Of<ShipMovement>(kAli).HasRoute());
  EXPECT_THAT(In(*ali, [] { return Scene::Current().Describe(); }), testing::HasSubstr("Q tamiri bitirir"));
}

TEST_F(Fight, HarpoonsFlyAtTheNextMonsterOnceOneIsReady) {
  for (Program* program : {&world.server(), ali}) {
    In(*program, [] {
      Content().harpoons.Add({.harpoonId = "steel", .damage = 10});
      Content().monsters.Add({.monsterName = "Turtle"});
    });
  }
  std::vector<MonsterIdentityOnline*> turtles;
  In(world.server(), [&] {
    for (const float aside : {-3.0f, 3.0f}) {
      auto& turtle = MakeSeaMonster(world.server().scene, Content().monsters[0], kMiddle + Vec2(aside, 3));
      turtle.object().Get<MapLocationOnline>()->mapNumber = 3;
      turtle.object().Get<MapLocationOnline>()->mapLayer = 1;
      Network::Current().Spawn(turtle.object());
      turtles.push_back(&turtle);
    }
    Of<PlayerHarpoonOnline>(kAli).ServerAddHarpoon("steel", 9);
    Of<PlayerHarpoonOnline>(kAli).ServerSelectHarpoon("steel");
  });
  world.Run(500ms);
  const auto attack = [&](const MonsterIdentityOnline& turtle) {
    In(*ali, [id = turtle.netId()] {
      auto* targeting = Network::Current().localPlayer()->object().Get<PlayerTargeting>();
      targeting->SelectTarget(NetworkRef{id}.Get()->object().Get<Combatant>());
      targeting->Attack();
    });
    world.Run(1s);
  };
  attack(*turtles[0]);
  EXPECT_EQ(turtles[0]->currentHp, 4990);
  attack(*turtles[1]);
  EXPECT_EQ(turtles[1]->EffectiveRemainingHp(), 5000) << "within three seconds";
  world.Run(3s);
  EXPECT_EQ(turtles[1]->currentHp, 4990);
  EXPECT_EQ(turtles[0]->currentHp, 4990);

  In(*ali, [] {  // the turtles are nearer, but they can wait
    auto* targeting = Network::Current().localPlayer()->object().Get<PlayerTargeting>();
    targeting->SelectTarget(nullptr);
    targeting->CycleTarget(1);
    EXPECT_EQ(targeting->CurrentTarget()->FighterName(), "Veli");
  });
}

TEST_F(Fight, WhatIsOutOfSightCannotBeChosen) {
  const auto chosen = [this] {
    return In(*ali, [] {
      auto* targeting = Network::Current().localPlayer()->object().Get<PlayerTargeting>();
      targeting->SelectTarget(nullptr);
      targeting->CycleTarget(1);
      return targeting->CurrentTarget() != nullptr;
    });
  };
  EXPECT_TRUE(chosen());
  Place(kVeli, 3, kMiddle + Vec2(16, 0));
  world.Run(1s);
  EXPECT_FALSE(chosen()) << "far away";
  Place(kVeli, 3, kMiddle + Vec2(5, 0));
  world.Run(1s);
  EXPECT_TRUE(chosen());
  In(world.server(), [this] { Of<PlayerStealthOnline>(kVeli).ServerHide(60); });
  world.Run(200ms);
  EXPECT_FALSE(chosen()) << "invisible";
}

}  // namespace
