#include "Siege.h"
#include "common/content/IslandTowerDefinition.h"
#include "common/maps/MapLocationOnline.h"
#include "common/maps/OwnShip.h"
#include "game/combat/view/PlayerTargeting.h"
#include "game/economy/PlayerStealthOnline.h"
#include "game/npc/EnemyTemplates.h"
#include "game/npc/NpcIdentityOnline.h"
#include "game/progression/PlayerTrophyOnline.h"

TEST_F(Siege, TowersKnowTheirFriends) {
  Found(kAli, "Kara Bayrak", "KB");
  Found(kVeli, "Mavi", "MV");
  const int32_t owner = GuildOf(kAli);
  const struct {
    const char* what;
    float away;
    std::function<void()> prepare;
    bool isShotAt, hurts;
  } captains[] = {{"seen, but out of reach", 13, [] {}, false, true},
                  {"near", 9, [] {}, true, true},
                  {"hidden", 9, [&] { Of<PlayerStealthOnline>(kVeli).ServerHide(60); }, false, true},
                  {"of a guild that is called a friend", 9,
                   [&] {
                     Of<PlayerStealthOnline>(kVeli).ServerBreakInvisible();
                     EXPECT_EQ(GuildManagerOnline::Instance()->ServerSetRelation(kAli, "mv", true), "");
                   },
                   false, true},
                  {"of a guild that has taken the tag of a friend", 9,
                   [&] {
                     auto& guilds = *GuildManagerOnline::Instance();
                     EXPECT_EQ(guilds.ServerSetRelation(kAli, "SR", true), "");
                     EXPECT_EQ(guilds.ServerChangeTag(kVeli, "SR"), "");
                   },
                   true, true},
                  {"nobody knows yet whose", 9, [&] { Of<PlayerGuildOnline>(kVeli).guildDataLoaded = false; },
                   false, false},
                  {"of the guild itself", 9,
                   [&] {
                     Of<PlayerGuildOnline>(kVeli).guildDataLoaded = true;
                     Of<PlayerGuildOnline>(kVeli).guildId = owner;
                   },
                   false, false}};
  In(world.server(), [&] { Islands().ServerGiveIsland(kIsland, owner); });
  world.Run(1s);
  for (const auto& captain : captains) {
    SCOPED_TRACE(captain.what);
    In(world.server(), captain.prepare);
    Place(kVeli, 4, Towers().front()->object().position().Flat() - Vec2(captain.away, 0));
    world.Run(6s);
    EXPECT_EQ(Stats(kVeli).currentHp < Stats(kVeli).maxHp, captain.isShotAt);
    EXPECT_EQ(Hit(*Towers().front(), kVeli, 10), captain.hurts ? 10 : 0);
    Place(kVeli, 3, kMiddle);
    world.Run(2s);
    In(world.server(), [&] { Stats(kVeli).ServerAdminRestoreFull(); });
  }
}

TEST_F(Siege, TabFindsOnesOwnTowersLast) {
  Found(kAli, "Kara Bayrak", "KB");
  const Vec2 shore = Towers().front()->object().position().Flat();
  Place(kAli, 4, shore - Vec2(3, 0));
  In(world.server(), [&] {
    Islands().ServerGiveIsland(kIsland, GuildOf(kAli));
    Content().npcs.Add({.templateName = "Calm", .npcType = 1, .detectionRange = 0});
    auto& calm = MakeNpcShip(world.server().scene, Content().npcs[0], shore - Vec2(12, 0));
    calm.object().Get<MapLocationOnline>()->ServerSetMap(4, 1);
    Network::Current().Spawn(calm.object());
  });
  world.Run(900ms);
  In(*ali, [] {
    auto* targeting = OfOwnShip<PlayerTargeting>();
    targeting->CycleTarget(1);
    EXPECT_EQ(targeting->CurrentTarget()->kind(), Combatant::Kind::NpcShip);
    targeting->CycleTarget(1);
    EXPECT_EQ(targeting->CurrentTarget()->kind(), Combatant::Kind::Tower);
  });
}

TEST_F(Siege, TowersAnswerWhoHitsThemFromAfar) {
  Found(kAli, "Kara Bayrak", "KB");
  In(world.server(), [&] { Islands().ServerGiveIsland(kIsland, GuildOf(kAli)); });
  world.Run(1s);
  IslandTowerIdentity& tower = *Towers().front();
  Place(kVeli, 4, tower.object().position().Flat() - Vec2(14.5f, 0));
  for (const bool hasFired : {false, true}) {
    if (hasFired) Hit(tower, kVeli, 10);
    world.Run(6s);
    EXPECT_EQ(Stats(kVeli).currentHp < Stats(kVeli).maxHp, hasFired);
  }
}

TEST_F(Siege, WhoWasSunkComesBackOutOfTheirReach) {
  Found(kAli, "Kara Bayrak", "KB");
  const auto returnsUnderGuns = [this](int32_t account) {
    return In(world.server(), [&] {
      Program::Current().random = std::make_unique<Random>(7);
      PlayerStatsOnline& captain = Stats(account);
      const auto towers = Islands().SpawnedTowers(kIsland);
      int under = 0;
      for (int i = 0; i < 200; ++i) {
        captain.ServerTakeDamage(INT32_MAX, nullptr, true);
        captain.CmdRequestRespawn();
        under += std::ranges::any_of(towers, [&captain](const IslandTowerIdentity* tower) {
          return Distance(tower->object().position().Flat(), captain.object().position().Flat()) <=
                 tower->Definition().attackRange;
        });
      }
      return under;
    });
  };
  for (const int32_t account : {kAli, kVeli}) Place(account, 4, kMiddle);
  In(world.server(), [&] { Islands().ServerGiveIsland(kIsland, GuildOf(kAli)); });
  world.Run(1s);
  EXPECT_EQ(returnsUnderGuns(kVeli), 0);
  EXPECT_GT(returnsUnderGuns(kAli), 0) << "the towers are his";
}

TEST_F(Siege, WhoeverHitATowerHasDestroyedIt) {
  TrophyDefinition trophy{.trophyId = "t_tower"};
  for (const char* deed : {"hit_tower", "tower_destroy"})
    trophy.unlockRequirements.push_back({.requirementKey = deed, .requiredCount = 10});
  In(world.server(), [&] { Content().trophies.Add(trophy); });
  IslandTowerIdentity& tower = *Towers().front();
  EXPECT_EQ(Hit(tower, kAli, 100), 100);
  EXPECT_EQ(Hit(tower, kAli, 100), 100);
  EXPECT_EQ(Hit(tower, kVeli), kTowerHp - 200) << "no more than there is";
  EXPECT_EQ(Hit(tower, kAli), 0) << "it is gone";
  EXPECT_EQ(Of<PlayerTrophyOnline>(kAli).GetRequirementProgress(trophy), (std::vector{2, 1}));
  EXPECT_EQ(Of<PlayerTrophyOnline>(kVeli).GetRequirementProgress(trophy), (std::vector{1, 1}));
}
