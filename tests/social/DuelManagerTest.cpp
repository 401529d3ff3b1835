#include "Company.h"
#include "common/content/Databases.h"
#include "common/content/UsableItemDefinition.h"
#include "common/maps/MapLocationOnline.h"
#include "common/maps/OwnShip.h"
#include "common/saving/PlayerSaveUtility.h"
#include "engine/Scene.h"
#include "game/combat/view/PlayerTargeting.h"
#include "game/economy/PlayerItemInventoryOnline.h"
#include "game/economy/PlayerStealthOnline.h"
#include "game/hud/TopPanelUI.h"
#include "game/npc/EnemyTemplates.h"
#include "game/npc/NpcIdentityOnline.h"
#include "game/server/ServerRestartManager.h"

namespace {

constexpr int64_t kPurse = 5'000'000, kStake = 500'000;

struct Duels : Company {
  Duels() {
    In(world.server(), [&] {
      for (const int32_t account : {kAli, kVeli}) {
        Of<PlayerWalletOnline>(account).ServerSetCurrencies(kPurse, 0);
        Of<PlayerLevelOnline>(account).currentLevel = 3;
      }
    });
  }
  void Begin(std::optional<int64_t> stake = {}) {
    EXPECT_EQ(Answer(*ali, DuelOp::Challenge, "Veli", stake), "DUEL_SENT");
    News(*veli);
    In(*veli, [] { SocialNet::AcceptDuel(); });
    EXPECT_EQ(News(*veli), "DUEL_STARTED");
    EXPECT_EQ(News(*ali), "DUEL_STARTED");
  }
  // As after a restart, on a day that has brought that much already.
  void GoOnAfter(const std::string& counts) {
    In(world.server(), [&] {
      Program& server = world.server();
      server.files.WriteAtomicAsync(server.dataFolder / "duel_counters.txt", "2026-06-15\n" + counts);
      auto& before = *server.scene.First<DuelManager>();
      before.object().Add<DuelManager>();
      before.object().Remove(before);
    });
  }
  // What each has won, beside what lies in escrow.
  std::string Won() {
    return In(world.server(), [&] {
      std::string text;
      for (const int32_t account : {kAli, kVeli}) {
        text += std::to_string(Of<PlayerWalletOnline>(account).gold - kPurse);
        if (const int64_t held = PlayerSaveUtility::LoadLong(account, "DuelEscrow"))
          text += "+" + std::to_string(held);
        text += account == kAli ? " " : "";
      }
      return text;
    });
  }
};

}  // namespace

TEST_F(Duels, WithoutLossesLeaveNobodyHurt) {
  Begin();
  world.Run(30s);
  In(world.server(), [&] { Stats(kAli).currentHp = 900; });
  Attack(*veli, kAli);
  world.Run(2s);
  EXPECT_EQ(Stats(kAli).currentHp, 700);
  Attack(*ali, kVeli);
  world.Run(1s);
  In(world.server(), [&] { Guns(kVeli).nextFireTime = 0; });
  world.Run(100ms);
  EXPECT_EQ(Stats(kAli).pendingDamage, 200) << "one more is on its way when it ends";
  In(world.server(), [&] { Stats(kVeli).currentHp = 150; });
  world.Run(3s);
  EXPECT_EQ(Stats(kAli).currentHp, 900) << "what the other one took is given back, and nothing comes after";
  EXPECT_EQ(Stats(kVeli).currentHp, 150);
  EXPECT_EQ(News(*ali), "DUEL_WON");
  EXPECT_EQ(News(*veli), "DUEL_LOST");
  EXPECT_EQ(Won(), "10000 0");
  EXPECT_FALSE(In(*ali, [] { return SocialNet::Now().Duel.active; }));
}

TEST_F(Duels, GiveBackNothingThatIsRepairedAlready) {
  Begin();
  Attack(*ali, kVeli);
  world.Run(2s);
  In(world.server(), [&] {
    Stats(kVeli).ServerHeal(1000);
    Stats(kVeli).ServerTakeDamage(900);  // by another one
  });
  In(*veli, [] { SocialNet::SendDuel(DuelOp::Surrender); });
  world.Run(200ms);
  EXPECT_EQ(Stats(kVeli).currentHp, 100);
}

TEST_F(Duels, EndTheLosersFireAlsoInWatersOfWar) {
  Begin();
  In(*ali, [aim = NetworkRef::To(Stats(kVeli))] {
    auto* targeting = OfOwnShip<PlayerTargeting>();
    targeting->SelectTarget(aim.Get()->object().Get<Combatant>());
    targeting->Attack();
  });
  world.Run(2s);
  EXPECT_EQ(Stats(kVeli).currentHp, 800);
  In(world.server(), [&] { Stats(kAli).currentHp = 150; });
  Attack(*veli, kAli);
  world.network.line.delay = 0.1;
  ASSERT_TRUE(world.RunUntil([&] { return !DuelManager::IsDueling(Ship(kAli)); }));
  Attack(*ali, kVeli);  // he has not heard of the end
  world.Run(6s);
  EXPECT_FALSE(Guns(kAli).autoAttacking);
  EXPECT_EQ(Stats(kVeli).currentHp, 1000);
}

TEST_F(Duels, EndNoFightWithOthers) {
  for (Program* program : {&world.server(), ali})
    In(*program, [] { Content().npcs.Add({.templateName = "Calm", .maxHp = 100000, .detectionRange = 0}); });
  const Combatant& pirate = In(world.server(), [&]() -> Combatant& {
    auto& ship = MakeNpcShip(world.server().scene, Content().npcs[0], kMiddle - Vec2(5, 0));
    ship.object().Get<MapLocationOnline>()->ServerSetMap(3, 1);
    Network::Current().Spawn(ship.object());
    return ship;
  });
  Begin();
  In(*ali, [aim = NetworkRef::To(pirate)] {
    auto* targeting = OfOwnShip<PlayerTargeting>();
    targeting->SelectTarget(aim.Get()->object().Get<Combatant>());
    targeting->Attack();
  });
  In(*ali, [] { SocialNet::SendDuel(DuelOp::Surrender, {}, false, 0); });
  ASSERT_TRUE(world.RunUntil([&] { return !DuelManager::IsDueling(Ship(kAli)); }));
  world.Run(2s);
  EXPECT_TRUE(Guns(kAli).autoAttacking);
}

TEST_F(Duels, GiveTheWinnerBothStakes) {
  Begin(kStake);
  EXPECT_EQ(Won(), "-500000+500000 -500000+500000");
  world.Run(30s);
  In(world.server(), [&] { Stats(kVeli).currentHp = 1; });
  Attack(*veli, kAli);
  world.Run(2s);
  Attack(*ali, kVeli);
  ASSERT_TRUE(world.RunUntil([&] { return Stats(kVeli).isDead.Get(); }));
  EXPECT_EQ(Won(), "530000 -500000");
  EXPECT_EQ(Of<PlayerShipProfileOnline>(kAli).bounty + Of<PlayerCombatOnline>(kAli).autoAttacking, 0);
  EXPECT_EQ(told[ali].back().b, "1030000");
  EXPECT_EQ(In(*veli, [&] { return SocialNet::NoticeText(told[veli].back()); }),
            "Düelloyu Ali kazandı — bahsin gitti: 500.000 altın");
}

TEST_F(Duels, EndWhateverHappens) {
  const struct {
    const char* how;
    std::function<void()> happens;
    const char *won, *news;
  } kEnds[] = {
      {"he gives up", [&] { In(*veli, [] { SocialNet::SendDuel(DuelOp::Surrender); }); }, "500000 -500000",
       "DUEL_WON DUEL_SURRENDERED"},
      {"he sails to another map",
       [&] {
         Place(kVeli, 4, {66, 198 + 132});
       },
       "500000 -500000", "DUEL_WON DUEL_FORFEIT"},
      {"another one sinks him", [&] { In(world.server(), [&] { Stats(kVeli).ServerTakeDamage(5000); }); },
       "0 0", "DUEL_THIRD_PARTY"},
      {"nobody wins", [&] { world.Run(180s); }, "0 0", "DUEL_DRAW"},
      {"he loses his line", [&] { world.Drop(*veli); }, "500000 -500000", "DUEL_WON DUEL_FORFEIT"},
  };
  for (const auto& end : kEnds) {
    In(world.server(), [&] {
      Clock& clock = Clock::Current();
      clock.SetUtc(clock.UtcNow() + std::chrono::hours(24));
      for (const int32_t account : {kAli, kVeli}) {
        Of<PlayerWalletOnline>(account).ServerSetCurrencies(kPurse, 0);
        Stats(account).ServerAdminRestoreFull();
      }
    });
    Place(kVeli, 3, kMiddle);
    Begin(kStake);
    end.happens();
    world.Run(1200ms);
    EXPECT_EQ(Won(), end.won) << end.how;
    EXPECT_EQ(News(*ali), end.news) << end.how;
    EXPECT_EQ(Of<PlayerShipProfileOnline>(kVeli).duelOpponent, 0u) << end.how;
  }
}

TEST_F(Duels, AreADrawWhenTheServerRestarts) {
  Begin(kStake);
  In(world.server(), [] { ServerRestartManager::Instance()->DoShutdown(); });
  world.Run(1200ms);
  world.Drop(*veli);  // somebody is always the first to leave
  world.Run(1200ms);
  EXPECT_EQ(Won(), "0 0");
}

// His challenge still stands for half a minute.
TEST_F(Duels, AreNotLostByWhoWasLeavingAlready) {
  In(world.server(), [this] {
    Content().items.Add({.itemId = "talisman", .isTeleportTalisman = true});
    Of<PlayerItemInventoryOnline>(kAli).ServerAddItem("talisman", 1);
  });
  const auto challenge = [&](int64_t stake = kStake) {
    return Answer(*ali, DuelOp::Challenge, "Veli", stake);
  };
  const auto beginToLeave = [&] {
    In(*ali, [] { Scene::Current().First<TopPanelUI>()->StartLogoutCountdown(); });
    world.Run(9s);
  };
  EXPECT_EQ(challenge(), "DUEL_SENT");
  beginToLeave();
  EXPECT_EQ(challenge(1), "DUEL_PENDING") << "Veli still reads the first one";
  EXPECT_EQ(challenge(), "DUEL_SENT") << "he stays after all";
  Place(kAli, 3, kMiddle + Vec2(0, 1));  // which ends the countdown
  world.Run(100ms);
  beginToLeave();
  In(*veli, [] { SocialNet::AcceptDuel(); });
  EXPECT_EQ(News(*veli), "DUEL_EXPIRED");
  Place(kAli, 3, kMiddle);
  EXPECT_EQ(challenge(), "DUEL_SENT");
  In(*ali, [] {
    OfOwnShip<PlayerItemInventoryOnline>()->ToServer<&PlayerItemInventoryOnline::CmdUseItem>("talisman");
  });
  world.Run(10s);
  In(*veli, [] {
    Scene::Current().First<TopPanelUI>()->StartLogoutCountdown();
    SocialNet::AcceptDuel();
  });
  world.Run(35s);
  ASSERT_TRUE(world.ShipOf(kVeli)) << "he stays for it";
  EXPECT_EQ(Won(), "-500000+500000 -500000+500000") << "the duel goes on";
}

TEST_F(Duels, DoNotBeginWithWhoHasSunkSinceHeAskedForIt) {
  EXPECT_EQ(Answer(*ali, DuelOp::Challenge, "Veli", kStake), "DUEL_SENT");
  In(world.server(), [&] {
    Stats(kAli).ServerTakeDamage(5000);
    Stats(kAli).ServerRespawnRandom();
  });
  Place(kAli, 3, kMiddle);
  In(*veli, [] { SocialNet::AcceptDuel(); });
  EXPECT_EQ(News(*veli), "DUEL_EXPIRED");
}

TEST_F(Duels, BeginOnlyByTheRules) {
  const auto challenge = [&](std::optional<int64_t> stake = {}) {
    return Answer(*ali, DuelOp::Challenge, "Veli", stake);
  };
  const auto onServer = [&](auto change) { In(world.server(), change); };
  EXPECT_EQ(challenge(1'000'001), "DUEL_BAD_STAKE");
  EXPECT_EQ(challenge(-5), "DUEL_BAD_STAKE");
  Place(kVeli, 3, kMiddle + Vec2(41, 0));
  EXPECT_EQ(challenge(), "DUEL_TOO_FAR");
  Place(kVeli, 3, kMiddle);
  onServer([&] { Of<PlayerLevelOnline>(kVeli).currentLevel = 2; });
  EXPECT_EQ(challenge(0), "DUEL_SENT") << "a stake of nothing is none";
  EXPECT_EQ(challenge(), "DUEL_PENDING");
  EXPECT_EQ(Answer(*veli, DuelOp::Accept, "5", 1), "DUEL_TERMS");
  EXPECT_EQ(challenge(100), "DUEL_STAKE_LEVEL");
  onServer([&] { Of<PlayerLevelOnline>(kVeli).currentLevel = 3; });
  EXPECT_EQ(challenge(kStake), "DUEL_SENT");
  onServer([&] { Of<PlayerWalletOnline>(kVeli).ServerSetCurrencies(kStake - 1, 0); });
  In(*veli, [] { SocialNet::AcceptDuel(); });
  EXPECT_EQ(News(*veli) + " " + News(*ali), "DUEL_NO_GOLD DUEL_NO_GOLD");
  EXPECT_EQ(Answer(*veli, DuelOp::SetInvites, "off"), "DUEL_INVITES_SYNC DUEL_INVITES_OFF");
  EXPECT_EQ(challenge(), "DUEL_TARGET_INVITES_OFF");
  Answer(*veli, DuelOp::SetInvites);
  GoOnAfter("t6\t2999999\n");
  EXPECT_EQ(challenge(2), "DUEL_STAKE_DAILY") << "of the three million a day he has one gold left";
  onServer([] { ConnectionIp::TestOverride.Get() = [](int) { return "10.0.0.1"; }; });
  EXPECT_EQ(challenge(100), "DUEL_SAME_IP");
  EXPECT_EQ(challenge(), "DUEL_SENT");
  Answer(*veli, DuelOp::Decline);
  EXPECT_EQ(challenge(), "DUEL_WAIT");
  world.Run(30s);
  onServer([&] { Stats(kVeli).ServerTakeDamage(5000); });
  EXPECT_EQ(challenge(), "DUEL_TARGET_BUSY");
}

TEST_F(Duels, AreFoughtOnPeacefulMapsInTheOpen) {
  const Vec2 quiet = {66 + 264, 66};
  Place(kAli, 2, quiet);
  Place(kVeli, 2, quiet + Vec2(5, 0));
  In(world.server(), [&] {
    Content().items.Add({.itemId = "light", .displayName = "Işık", .isTortugaLight = true});
    Of<PlayerItemInventoryOnline>(kVeli).ServerAddItem("light", 1);
    Of<PlayerStealthOnline>(kAli).ServerHide(60);
  });
  Begin();
  EXPECT_FALSE(Of<PlayerStealthOnline>(kAli).invisibleActive);
  In(*veli, [] {
    auto* items = Network::Current().localPlayer()->object().Get<PlayerItemInventoryOnline>();
    items->ToServer<&PlayerItemInventoryOnline::CmdUseItem>("light");
  });
  EXPECT_EQ(News(*veli), "DUEL_NO_INVISIBLE");
  EXPECT_EQ(Of<PlayerItemInventoryOnline>(kVeli).GetItemAmount("light"), 1);
  EXPECT_TRUE(In(*ali, [&] {
    const auto& own = *Network::Current().localPlayer()->object().Get<PlayerCombatOnline>();
    return own.MayShootAt(*NetworkRef{Stats(kVeli).netId()}.Get()->object().Get<Combatant>());
  })) << "his own client knows";
  Attack(*ali, kVeli);
  world.Run(2s);
  EXPECT_EQ(Stats(kVeli).currentHp, 800);
}

TEST_F(Duels, OfAPairEarnThreeTimesADayAndNothingWithoutAFight) {
  world.frameStep = 0.1;
  const auto fight = [&](bool isOneSided) {
    In(world.server(), [&] {
      for (const int32_t account : {kAli, kVeli}) Stats(account).ServerAdminRestoreFull();
    });
    Begin();
    world.Run(30s);
    if (!isOneSided) Attack(*veli, kAli);
    world.Run(2s);
    In(world.server(), [&] { Stats(kVeli).currentHp = 150; });
    Attack(*ali, kVeli);
    EXPECT_TRUE(world.RunUntil([&] { return !DuelManager::IsDueling(Ship(kAli)); }));
    News(*ali);
    News(*veli);
    return Won();
  };
  EXPECT_EQ(fight(true), "0 0") << "the winner has lost nothing";
  for (const char* won : {"10000 0", "20000 0", "30000 0", "30000 0"}) EXPECT_EQ(fight(false), won);
  GoOnAfter("w5\t10\n");
  EXPECT_EQ(fight(false), "30000 0") << "he has won ten times today";
}
