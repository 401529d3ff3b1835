#include "Siege.h"

using testing::Contains, testing::ElementsAre, testing::HasSubstr;

TEST_F(Siege, OfficersFillAnIslandBeforeTheyImproveIt) {
  Found(kAli, "Kara Bayrak", "KB");
  const int32_t owner = GuildOf(kAli);
  In(world.server(), [&] { Islands().ServerGiveIsland(kIsland, owner); });
  world.Run(1s);
  const struct {
    const char* what;
    int32_t guild, slot, tier;
    const char* refusal;  // empty when it is built
  } orders[] = {{"somebody else's", owner + 1, 2, 0, "Bu ada filona ait değil."},
                {"no such place", owner, 13, 0, "Kule verisi bulunamadı."},
                {"no such tower", owner, 2, 2, "Kule verisi bulunamadı."},
                {"it stands there", owner, 1, 0, "Bu kule zaten seçili."},
                {"others are empty", owner, 1, 1, "Önce adadaki boş kule slotlarını"},
                {"an empty place", owner, 2, 1, ""},
                {"it is being built", owner, 2, 1, "Bu kule zaten seçili."}};
  for (const auto& order : orders) {
    SCOPED_TRACE(order.what);
    std::string refusal;
    const bool isBuilt = In(world.server(), [&] {
      return Islands().ServerBuildOrChangeTower(order.guild, kIsland, order.slot, order.tier, refusal);
    });
    EXPECT_EQ(isBuilt, refusal.empty());
    EXPECT_TRUE(refusal.starts_with(order.refusal)) << refusal;
  }
  In(world.server(), [&] {
    EXPECT_NEAR(Islands().GetTowerSlotSnapshot(kIsland, 2).buildFinishTime - Clock::Current().NetworkTime(),
                30 * 60, 2);
  });
  std::vector<std::string> answers;
  In(*ali, [&] {
    PlayerGuildOnline::TowerActionAnswered().SubscribeForever(
        [&answers](bool, const std::string& answer) { answers.push_back(answer); });
  });
  for (const int32_t slot : {1, 4})
    In(world.server(), [&] { Of<PlayerGuildOnline>(kAli).CmdBuildOrChangeGuildTower(kIsland, slot, 1); });
  world.Run(300ms);
  EXPECT_THAT(answers, ElementsAre(HasSubstr("boş kule slotlarını"), "Filo bankasında yeterli altın yok."))
      << "money is no help where nothing can be built";
  const IslandTowerIdentity* damaged = Towers().front();
  Hit(*Towers().front(), 0, 5000);
  Hit(*Towers().back(), 0);
  world.frameStep = 0.1;
  world.Run(29min);
  EXPECT_EQ(Towers().size(), 5);
  world.Run(1min + 6s);
  ASSERT_EQ(Towers().size(), 7);
  EXPECT_EQ(Towers()[0], damaged) << "whoever fires at it goes on";
  EXPECT_EQ(damaged->currentHp, 3000);
  EXPECT_EQ(Towers()[1]->FighterName(), "[KB] Hydra (2)");
  EXPECT_EQ(Towers()[1]->currentHp, 9000);
  EXPECT_EQ(In(world.server(), [&] { return Islands().GetTowerSlotSnapshot(kIsland, 11).currentHp; }),
            kTowerHp)
      << "the one that fell is back";
}

TEST_F(Siege, TowersAreRepairedWhileNobodyFires) {
  Found(kAli, "Kara Bayrak", "KB");
  const int32_t owner = GuildOf(kAli);
  In(world.server(), [&] {
    Islands().repairHpPerTick = 3000;
    Islands().ServerGiveIsland(kIsland, owner);
  });
  world.Run(1s);
  IslandTowerIdentity& tower = *Towers().front();
  const auto repair = [&] {
    int64_t cost = 0;
    std::string refusal;
    In(world.server(), [&] { Islands().ServerRepairTower(owner, kIsland, 1, cost, refusal); });
    return refusal;
  };
  EXPECT_EQ(repair(), "Kule zaten tamirli.");
  Hit(tower, kVeli, 5000);
  world.Run(59s);
  EXPECT_THAT(repair(), HasSubstr("Kule saldırı altında"));
  world.Run(2s);
  EXPECT_EQ(repair(), "");
  world.Run(62s);
  EXPECT_EQ(tower.currentHp, 6000);
  Hit(tower, kVeli, 100);
  world.Run(62s);
  EXPECT_THAT(read[ali], Contains(HasSubstr("4/1 adasındaki kuleniz saldırı altında — tamir durdu.")));
  EXPECT_EQ(tower.currentHp, 5900);
  EXPECT_EQ(repair(), "");
  world.Run(62s);
  EXPECT_EQ(tower.currentHp, kTowerHp);
  EXPECT_THAT(read[ali], Contains("4/1 adasındaki kulenizin tamiri tamamlandı."));
}

TEST_F(Siege, ATowerTakesItsTimeWhateverTheClockSays) {
  Found(kAli, "Kara Bayrak", "KB");
  const int32_t owner = GuildOf(kAli);
  In(world.server(), [&] { Islands().ServerGiveIsland(kIsland, owner); });
  const auto jump = [this](std::chrono::hours by) {
    world.server().clock.SetUtc(world.server().clock.UtcNow() + by);
    world.Run(10s);
  };
  world.frameStep = 1;
  int32_t slot = 0;
  const auto seen = [&] {
    return In(world.server(), [&] { return Islands().GetTowerSlotSnapshot(kIsland, slot); });
  };
  const auto build = [&] {
    do ++slot;
    while (seen().hasTower);
    std::string refusal;
    EXPECT_TRUE(In(world.server(), [&] {
      return Islands().ServerBuildOrChangeTower(owner, kIsland, slot, 1, refusal);
    })) << refusal;
  };
  for (const auto by : {1h, 8760h, -1h, -8760h}) {
    SCOPED_TRACE(by.count());
    build();
    jump(by);
    jump(-by);
    world.Run(29min);
    EXPECT_TRUE(seen().isBuilding);
    world.Run(1min);
    EXPECT_FALSE(seen().isBuilding);
  }
  jump(8760h);
  build();
  world.StopServer();
  world.StartServer();  // the clock is right again
  world.Run(29min);
  EXPECT_TRUE(seen().isBuilding);
  world.Run(2min);
  EXPECT_FALSE(seen().isBuilding);
}
