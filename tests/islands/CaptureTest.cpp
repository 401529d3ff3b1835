#include "Siege.h"

using testing::Contains, testing::HasSubstr, testing::IsEmpty;

TEST_F(Siege, AnIslandGoesToWhoDidMost) {
  Found(kAli, "Kara Bayrak", "KB");
  Found(kVeli, "Mavi", "MV");
  const auto fall = [&](std::vector<std::pair<int32_t, int32_t>> hits) {
    for (const auto& [account, damage] : hits) Hit(*Towers().front(), account, damage);
    while (!Towers().empty()) Hit(*Towers().front(), 0);
    world.Run(1s);
    return In(world.server(), [&] { return Islands().GetOwnerGuildId(kIsland); });
  };
  const struct {
    const char* what;
    std::vector<std::pair<int32_t, int32_t>> hits;
    int32_t owner;  // his guild; 0 for nobody
    const char* news;
  } sieges[] = {
      {"the most", {{kAli, 1000}, {kVeli, 1001}}, kVeli, "4/1 Filo Adası [MV] tarafından ele geçirildi."},
      {"of equals the first; what it did for the last siege is forgotten",
       {{kAli, 500}, {kAli, 500}},
       kAli,
       "4/1 Filo Adası [KB] tarafından ele geçirildi."},
      {"its owners cannot take it again", {{kAli, 7999}, {kVeli, 1}}, kVeli, "4/1 Filo Adası [MV]"},
      {"nobody's guild", {}, 0, "4/1 Filo Adası sahipsiz kaldı."}};
  for (const auto& siege : sieges) {
    SCOPED_TRACE(siege.what);
    ASSERT_EQ(Towers().size(), 6);
    EXPECT_EQ(fall(siege.hits), siege.owner > 0 ? GuildOf(siege.owner) : 0);
    EXPECT_THAT(read[ali], Contains(HasSubstr(siege.news)));
    for (Program* client : {ali, veli}) {
      const auto discount =
          In(*client, [&] { return IslandManager::GetGuildMarketDiscount(GuildOf(kVeli)); });
      EXPECT_FLOAT_EQ(discount, siege.owner == kVeli ? 0.05f : 0) << "every client knows it";
    }
    world.Run(5s);
  }
  Hit(*Towers().front(), kAli, 1000);
  In(world.server(), [&] { Of<PlayerGuildOnline>(kAli).CmdLeaveGuild(); });
  EXPECT_EQ(fall({{kVeli, 1}}), GuildOf(kVeli)) << "a guild that has ended wins nothing";
}

TEST_F(Siege, WhoeverOwnsAnIslandHearsAtOnceThatItIsAttacked) {
  Found(kAli, "Kara Bayrak", "KB");
  Found(kVeli, "Mavi", "MV");
  In(world.server(), [&] { Islands().ServerGiveIsland(kIsland, GuildOf(kAli)); });
  world.Run(1s);
  const auto warnings = [&](Program* owner) {
    return std::ranges::count(read[owner], "⚠ 4/1 filo adanız saldırı altında.");
  };
  for (const auto& [owner, attacker] : {std::pair(ali, kVeli), {veli, kAli}}) {
    Hit(*Towers().front(), attacker, 1);
    world.Run(1s);
    EXPECT_EQ(warnings(owner), 1);
    while (!Towers().empty()) Hit(*Towers().front(), attacker);
    world.Run(6s);
  }
}

TEST_F(Siege, NobodyCheatsTheVictorByEndingHisGuild) {
  Found(kAli, "Kara Bayrak", "KB");
  Found(kVeli, "Mavi", "MV");
  In(world.server(), [&] { Islands().ServerGiveIsland(kIsland, GuildOf(kAli)); });
  world.Run(1s);
  while (!Towers().empty()) Hit(*Towers().front(), kVeli);
  In(world.server(), [&] { Of<PlayerGuildOnline>(kAli).CmdLeaveGuild(); });
  world.Run(1s);
  EXPECT_EQ(In(world.server(), [&] { return Islands().GetOwnerGuildId(kIsland); }), GuildOf(kVeli));
}

TEST_F(Siege, AnOwnerWhoEndsHisGuildLosesOnlyTheIsland) {
  Found(kAli, "Kara Bayrak", "KB");
  Found(kVeli, "Mavi", "MV");
  const auto slot = [&](int32_t number) {
    return In(world.server(), [&] { return Islands().GetTowerSlotSnapshot(kIsland, number); });
  };
  In(world.server(), [&] {
    const int32_t owner = GuildOf(kAli);
    Islands().ServerGiveIsland(kIsland, owner);
    int64_t cost = 0;
    std::string refusal;
    Islands().ServerUpdateSlotHp(kIsland, 11, 5000);
    EXPECT_TRUE(Islands().ServerBuildOrChangeTower(owner, kIsland, 2, 1, refusal)) << refusal;
    EXPECT_TRUE(Islands().ServerRepairTower(owner, kIsland, 11, cost, refusal)) << refusal;
  });
  world.Run(1s);
  Hit(*Towers()[0], kVeli);
  Hit(*Towers()[0], kVeli, 3000);
  const auto standing = Towers();
  ASSERT_EQ(standing.size(), 5);

  In(world.server(), [&] { Of<PlayerGuildOnline>(kAli).CmdLeaveGuild(); });
  world.Run(2min);
  EXPECT_THAT(read[veli], Contains("4/1 Filo Adası sahipsiz kaldı."));
  EXPECT_EQ(Towers(), standing) << "no tower is new";
  EXPECT_EQ(standing[0]->FighterName(), "Leviathan (2)");
  EXPECT_EQ(standing[0]->currentHp, kTowerHp - 3000);
  EXPECT_FALSE(slot(2).hasTower) << "nobody goes on building";
  EXPECT_EQ(slot(11).currentHp, 5000) << "nor repairing";

  while (!Towers().empty()) Hit(*Towers().front(), 0);
  world.Run(1s);
  EXPECT_EQ(In(world.server(), [&] { return Islands().GetOwnerGuildId(kIsland); }), GuildOf(kVeli))
      << "what he did under the old owner counts";
}
