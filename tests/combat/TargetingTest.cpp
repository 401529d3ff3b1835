#include <functional>

#include "combat/Fight.h"
#include "common/maps/HarborZone.h"
#include "common/maps/MapGridLayout.h"
#include "common/maps/MapLocationOnline.h"
#include "common/maps/MapRulesOnline.h"
#include "common/maps/OwnShip.h"
#include "engine/Input.h"
#include "engine/Scene.h"
#include "game/accounts/PlayerShipProfileOnline.h"
#include "game/combat/PlayerHarpoonOnline.h"
#include "game/combat/view/PlayerTargeting.h"
#include "game/economy/PlayerItemInventoryOnline.h"
#include "game/economy/PlayerStealthOnline.h"
#include "game/hud/HotbarPanelUI.h"
#include "game/hud/TopPanelUI.h"
#include "game/npc/EnemyTemplates.h"
#include "game/npc/MonsterIdentityOnline.h"
#include "game/npc/NpcIdentityOnline.h"
#include "game/social/PlayerGuildOnline.h"
#include "game/social/SocialNet.h"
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

// What Ali's screen says.
testing::AssertionResult Says(Fight& fight, const std::string& words) {
  const std::string screen = In(*fight.ali, [] { return Scene::Current().Describe(); });
  return screen.find(words) == screen.npos ? testing::AssertionFailure() << "no word of it"
                                           : testing::AssertionSuccess();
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

  for (const auto& [away, stillWants] : {std::pair(2s, true), {20s, false}}) {
    In(world.server(), [this] { Stats(kVeli).currentHp = 1000; });
    press("F");
    world.Run(1s);
    Place(kVeli, 3, kMiddle + Vec2(18, 0));
    world.Run(away);
    Place(kVeli, 3, kMiddle + Vec2(5, 0));
    world.Run(1s);
    EXPECT_EQ(Guns(kAli).autoAttacking, stillWants) << "after " << away.count() << " s out of sight";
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

TEST_F(Fight, WhoHidesOrLeavesDoesNotBeginItAnew) {
  In(world.server(), [this] {
    Content().items.Add({.itemId = "talisman", .isTeleportTalisman = true});
    Of<PlayerItemInventoryOnline>(kAli).ServerAddItem("talisman", 1);
  });
  const std::pair<const char*, std::function<void()>> endings[] = {
      {"hides", [this] { In(world.server(), [this] { Of<PlayerStealthOnline>(kAli).ServerHide(3600); }); }},
      {"logs out",
       [this] { In(*ali, [] { Scene::Current().First<TopPanelUI>()->StartLogoutCountdown(); }); }},
      {"leaves the map", [this] {
         In(*ali, [] {
           OfOwnShip<PlayerItemInventoryOnline>()->ToServer<&PlayerItemInventoryOnline::CmdUseItem>(
               "talisman");
         });
       }}};
  for (const auto& [what, end] : endings) {
    In(*ali, [aim = NetworkRef::To(Stats(kVeli))] {
      OfOwnShip<PlayerTargeting>()->SelectTarget(aim.Get()->object().Get<Combatant>());
      OfOwnShip<PlayerTargeting>()->Attack();
    });
    world.Run(1s);
    ASSERT_TRUE(Guns(kAli).autoAttacking);
    Place(kVeli, 3, kMiddle + Vec2(13, 0));
    world.Run(3s);
    end();
    world.Run(1s);
    Place(kVeli, 3, kMiddle + Vec2(5, 0));
    world.Run(1s);
    EXPECT_FALSE(Guns(kAli).autoAttacking) << "who " << what;
  }
}

TEST_F(Fight, WhoLeavesTheMapIsNotHeldUpByHisOwnGuns) {
  In(world.server(), [this] {
    Content().items.Add({.itemId = "talisman", .isTeleportTalisman = true});
    Of<PlayerItemInventoryOnline>(kAli).ServerAddItem("talisman", 1);
  });
  In(*ali, [aim = NetworkRef::To(Stats(kVeli))] {
    OfOwnShip<PlayerTargeting>()->SelectTarget(aim.Get()->object().Get<Combatant>());
    OfOwnShip<PlayerTargeting>()->Attack();
  });
  world.Run(2s);
  ASSERT_TRUE(Guns(kAli).autoAttacking);
  In(*ali, [] {
    OfOwnShip<PlayerItemInventoryOnline>()->ToServer<&PlayerItemInventoryOnline::CmdUseItem>("talisman");
  });
  world.Run(1s);
  EXPECT_FALSE(Guns(kAli).autoAttacking);
}

TEST_F(Fight, WhoLeavesABonusMapFiresOnAtItsWaves) {
  constexpr int32_t kMap = MapRulesOnline::BonusMapFirst;
  const Vec2 place = MapGridLayout::Instance()->GetMapBounds(kMap, 1).Center();
  for (Program* program : {&world.server(), ali})
    In(*program, [] { Content().npcs.Add({.templateName = "Wave", .maxHp = 100000, .detectionRange = 0}); });
  Place(kAli, kMap, place);
  const Combatant& wave = In(world.server(), [&]() -> Combatant& {
    auto& ship = MakeNpcShip(world.server().scene, Content().npcs[0], place + Vec2(5, 0));
    ship.object().Get<MapLocationOnline>()->ServerSetMap(kMap, 1);
    Network::Current().Spawn(ship.object());
    return ship;
  });
  world.Run(1s);
  In(*ali, [aim = NetworkRef::To(wave)] {
    OfOwnShip<PlayerTargeting>()->SelectTarget(aim.Get()->object().Get<Combatant>());
    OfOwnShip<PlayerTargeting>()->Attack();
  });
  world.Run(1s);
  ASSERT_TRUE(Guns(kAli).autoAttacking);
  In(*ali, [] {
    OfOwnShip<PlayerItemInventoryOnline>()->ToServer<&PlayerItemInventoryOnline::CmdRequestLeaveHuntMap>();
  });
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
  EXPECT_TRUE(Says(*this, "Q tamiri bitirir"));
  In(world.server(), [this] { Stats(kAli).ServerTakeDamage(10, nullptr); });
  world.Run(1s);
  EXPECT_TRUE(Says(*this, "Hasar aldın")) << "the repair has ended";
}

TEST_F(Fight, AVolleyOfFewGunsIsExplainedOnceInAFight) {
  for (Program* program : {&world.server(), ali}) {
    In(*program, [] {
      Content().cannons.Add({.cannonId = "long", .hitChancePercent = 100, .range = 14, .reloadSeconds = 5});
    });
  }
  In(world.server(), [this] { Of<PlayerCannonInventoryOnline>(kAli).equippedCannons.Set("long", 2); });
  const auto isExplained = [this] { return Says(*this, "Hedefe yetişen topların: 2 / 12"); };
  Attack(*ali, kVeli);
  world.Run(1s);
  EXPECT_FALSE(isExplained());
  Place(kVeli, 3, kMiddle + Vec2(13, 0));
  world.Run(5s);
  EXPECT_TRUE(isExplained());
  world.Run(10s);
  EXPECT_FALSE(isExplained()) << "the next volleys";
  EXPECT_TRUE(Guns(kAli).autoAttacking);
}

TEST_F(Fight, WithoutShotTheOrderWaitsAMomentForAnotherKind) {
  int orders = 0;
  In(world.server(), [&] {
    PlayerCombatOnline::AttackOrdered().SubscribeForever([&](const PlayerCombatOnline&) { ++orders; });
  });
  for (const auto seconds : {20s, 5s}) {
    In(world.server(), [&] { Of<PlayerAmmoInventoryOnline>(kAli).ServerRemoveAmmo("iron", 1000); });
    In(*ali, [aim = NetworkRef::To(Stats(kVeli))] {
      OfOwnShip<PlayerTargeting>()->SelectTarget(aim.Get()->object().Get<Combatant>());
      OfOwnShip<PlayerTargeting>()->Attack();
    });
    orders = 0;
    world.Run(seconds);
    EXPECT_EQ(orders, 1) << "who gives many looks like a bot";
    In(world.server(), [&] { Of<PlayerAmmoInventoryOnline>(kAli).ServerAddAmmo("iron", 1000); });
    world.Run(2s);
    EXPECT_EQ(Guns(kAli).autoAttacking, seconds == 5s);
  }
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

TEST_F(Fight, ALongerLineReachesMonstersFartherAwayThanShipsAreSeen) {
  for (Program* program : {&world.server(), ali}) {
    In(*program, [] {
      Content().harpoons.Add({.harpoonId = "steel", .damage = 10});
      Content().monsters.Add({.monsterName = "Turtle"});
    });
  }
  Fortify(kAli, CastleStat::HarpoonRangePercent, 15);
  In(*ali, [] { Content().castles->skills = {{.stat = CastleStat::HarpoonRangePercent, .values = {15}}}; });
  constexpr Vec2 kThere = kMiddle - Vec2(16.5f, 0);
  MonsterIdentityOnline* turtle = nullptr;
  In(world.server(), [&] {
    turtle = &MakeSeaMonster(world.server().scene, Content().monsters[0], kThere);
    turtle->object().Get<MapLocationOnline>()->ServerSetMap(3, 1);
    Network::Current().Spawn(turtle->object());
    Of<PlayerHarpoonOnline>(kAli).ServerAddHarpoon("steel", 9);
    Of<PlayerHarpoonOnline>(kAli).ServerSelectHarpoon("steel");
  });
  world.Run(1s);
  ClickAt(*this, kThere);
  In(*ali, [] { OfOwnShip<PlayerTargeting>()->Attack(); });
  world.Run(1s);
  EXPECT_EQ(turtle->currentHp, 4990);
}

TEST_F(Fight, AHuntEndsWithAWordWhenTheHarpoonsDo) {
  for (Program* program : {&world.server(), ali}) {
    In(*program, [] {
      for (const char* kind : {"hunting", "steel"}) Content().harpoons.Add({.harpoonId = kind, .damage = 10});
      Content().monsters.Add({.monsterName = "Turtle"});
    });
  }
  auto& harpoons = Of<PlayerHarpoonOnline>(kAli);
  In(world.server(), [&] {
    auto& turtle = MakeSeaMonster(world.server().scene, Content().monsters[0], kMiddle + Vec2(3, 3));
    turtle.object().Get<MapLocationOnline>()->ServerSetMap(3, 1);
    Network::Current().Spawn(turtle.object());
    harpoons.ServerAddHarpoon("steel", 1);
    harpoons.ServerSelectHarpoon("steel");
    harpoons.ServerFireAt(turtle);
  });
  world.Run(6s);
  EXPECT_FALSE(harpoons.autoFiring);
  EXPECT_TRUE(Says(*this, "Marketten zıpkın al"));
  In(world.server(), [&] {
    harpoons.ServerAddHarpoon("hunting", 50);
    harpoons.ServerFireAt(*world.server().scene.First<MonsterIdentityOnline>());
  });
  world.Run(500ms);
  EXPECT_TRUE(Says(*this, "Başka bir zıpkın seç"));
}

TEST_F(Fight, WhatCannotBeFiredIsToldWhy) {
  constexpr Vec2 kPeace = {90, 90};  // on map 1/1
  for (Program* program : {&world.server(), ali}) {
    In(*program, [] {
      Content().items.Add({.itemId = "fire", .isProjectileItem = true, .maxRange = 8, .damage = 100});
      Content().npcs.Add({.templateName = "Pirate", .npcName = "Pirate", .npcType = 1});
    });
  }
  In(world.server(), [&] {
    Of<PlayerItemInventoryOnline>(kAli).ServerAddItem("fire", 5);
    auto& pirate = MakeNpcShip(world.server().scene, Content().npcs[0], kPeace + Vec2(7, 0));
    pirate.object().Get<MapLocationOnline>()->ServerSetMap(1, 1);
    Network::Current().Spawn(pirate.object());
  });
  const auto throwAtNext = [&] {
    const std::string name = In(*ali, [] {
      auto& targeting = *Network::Current().localPlayer()->object().Get<PlayerTargeting>();
      targeting.CycleTarget(1);
      HotbarPanelUI::Use(HotbarAction::Item, "fire");
      return targeting.CurrentTarget()->FighterName();
    });
    world.Run(2s);  // it has landed
    return name;
  };
  Place(kVeli, 3, kMiddle + Vec2(9, 0));
  world.Run(1s);
  EXPECT_EQ(throwAtNext(), "Veli");
  EXPECT_TRUE(Says(*this, "Hedef menzil dışında"));
  EXPECT_EQ(Stats(kVeli).currentHp, 1000);
  Place(kVeli, 3, kMiddle + Vec2(5, 0));
  world.Run(1s);
  throwAtNext();
  EXPECT_EQ(Stats(kVeli).currentHp, 900);

  Place(kAli, 1, kPeace);
  Place(kVeli, 1, kPeace + Vec2(3, 0));
  world.Run(1s);
  EXPECT_EQ(throwAtNext(), "Pirate") << "whom he may fight comes first";
  EXPECT_EQ(throwAtNext(), "Veli");
  EXPECT_TRUE(Says(*this, "Bu haritada kaptanlar birbirine saldıramaz"));

  Place(kAli, 1, In(world.server(), [] { return *HarborZone::TryGetPoint(); }));
  world.Run(1s);
  In(*ali, [] { Network::Current().localPlayer()->object().Get<PlayerTargeting>()->Attack(); });
  EXPECT_TRUE(Says(*this, "Liman güvenli bölgedir")) << "whatever the distance";
}

TEST_F(Fight, TabFindsFriendsLastAlsoWhereCaptainsFight) {
  for (Program* program : {&world.server(), ali})
    In(*program, [] { Content().npcs.Add({.templateName = "Calm", .npcType = 1, .detectionRange = 0}); });
  In(world.server(), [&] {
    auto& calm = MakeNpcShip(world.server().scene, Content().npcs[0], kMiddle + Vec2(7, 0));
    calm.object().Get<MapLocationOnline>()->ServerSetMap(3, 1);
    Network::Current().Spawn(calm.object());
  });
  const auto setGuilds = [&](int32_t guild) {
    In(world.server(), [&] {
      for (const int32_t captain : {kAli, kVeli}) Of<PlayerGuildOnline>(captain).guildId = guild;
    });
  };
  const struct {
    const char* what;
    std::function<void()> prepare;
    bool comesFirst;
  } others[] = {{"a stranger", [] {}, true},
                {"a guildmate", [&] { setGuilds(1); }, false},
                {"in a duel with him",
                 [&] {
                   In(world.server(),
                      [&] { Of<PlayerShipProfileOnline>(kAli).duelOpponent = Stats(kVeli).netId(); });
                 },
                 true},
                {"of his group",
                 [&] {
                   setGuilds(0);
                   In(world.server(), [&] { Of<PlayerShipProfileOnline>(kAli).duelOpponent = 0; });
                   In(*ali, [] { SocialNet::Send(GroupOp::Invite, "Veli"); });
                   world.Run(1s);
                   In(*veli, [] { SocialNet::AnswerInvite(GroupOp::Accept); });
                 },
                 false}};
  for (const auto& [what, prepare, comesFirst] : others) {
    prepare();
    world.Run(1s);
    In(*ali, [&] {
      auto* targeting = OfOwnShip<PlayerTargeting>();
      targeting->SelectTarget(nullptr);
      targeting->CycleTarget(1);
      EXPECT_EQ(targeting->CurrentTarget()->kind() == Combatant::Kind::CaptainsShip, comesFirst) << what;
    });
  }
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
