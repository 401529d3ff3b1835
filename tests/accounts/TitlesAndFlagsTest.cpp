#include <gtest/gtest.h>

#include "common/PlainLetters.h"
#include "engine/CommandLine.h"
#include "engine/Program.h"
#include "engine/Resources.h"
#include "engine/Scene.h"
#include "game/accounts/CaptainProfileData.h"
#include "game/accounts/FlagDatabase.h"
#include "game/accounts/PlayerShipProfileOnline.h"
#include "game/accounts/PlayerTitles.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/progression/PlayerLevelOnline.h"
#include "game/social/PlayerGuildOnline.h"

TEST(PlayerTitles, AreGivenForDeeds) {
  const struct {
    CaptainDeeds deeds;
    std::string earned;
  } cases[] = {
      {{}, ""},
      {{.level = 11}, "captain_8 "},
      {{.level = 12}, "captain_8 captain_12 "},
      {{.eliteLevel = 14}, "elite_5 elite_10 "},
      {{.battleRank = 30}, "battle_10 battle_30 "},
      {{.npcDamage = 9'999'999}, ""},
      {{.npcDamage = 3'000'000'000}, "hunter "},
      {{.trophies = 10, .quests = 50, .leadsFleet = true}, "trophies_10 quests_50 fleet_leader "},
      {{.bestSeasonPlace = 11}, ""},
      {{.bestSeasonPlace = 10}, "season_top10 "},
      {{.bestSeasonPlace = 1}, "season_top10 season_champion "},
  };
  for (const auto& each : cases) {
    std::string earned;
    for (const auto& title : PlayerTitles::All()) {
      if (title.earned(each.deeds)) earned += std::string(title.id) + ' ';
    }
    EXPECT_EQ(earned, each.earned);
  }
}

TEST(PlayerTitles, WaitForACaptainsData) {
  Program program({.commandLine = {"-krakenFounders", "17, 204"}});
  Object& ship = program.scene.Add("Ship");
  ship.Add<PlayerShipProfileOnline>().accountId = 204;
  auto& level = ship.Add<PlayerLevelOnline>();
  auto& stats = ship.Add<PlayerStatsOnline>();
  auto& guild = ship.Add<PlayerGuildOnline>();
  level.currentLevel = 12;
  stats.eliteLevel = 5;
  stats.xpLoaded = true;
  guild.guildId = 3;
  guild.guildRank = GuildRank::Officer;
  EXPECT_EQ(PlayerTitles::ServerEarned(&ship), std::vector<std::string>{"kraken_founder"});

  level.levelDataLoaded = stats.eliteLoaded = true;
  guild.guildRank = GuildRank::Leader;
  EXPECT_EQ(PlayerTitles::ServerEarned(&ship), (std::vector<std::string>{"captain_8", "elite_5", "captain_12",
                                                                         "fleet_leader", "kraken_founder"}));
  EXPECT_TRUE(PlayerTitles::ServerIsEarned(&ship, "elite_5"));
  EXPECT_FALSE(PlayerTitles::ServerIsEarned(&ship, "admiral"));
  EXPECT_FALSE(PlayerTitles::ServerIsEarned(nullptr, "elite_5"));
  EXPECT_EQ(PlayerTitles::Display("elite_5"), "Elit Denizci");
  EXPECT_EQ(PlayerTitles::Display(""), "");
}

TEST(FlagDatabase, ShowsEachFlagOfThePaintedPicture) {
  Program program({.resourceFolders = {CORVANE_SOURCE_DIR "/build/art"}});
  if (!program.resources.Find("Flags/flags.json")) GTEST_SKIP() << "nothing is painted here yet";
  ASSERT_GT(FlagDatabase::Count(), 0u);
  for (size_t i = 0; i < FlagDatabase::Count(); ++i) {
    const std::string& code = FlagDatabase::CodeAt(i);
    EXPECT_TRUE(FlagDatabase::IsValid(code)) << code;
    EXPECT_NE(FlagDatabase::Name(code), "") << code;
    const SpritePtr flag = FlagDatabase::Get(code);
    ASSERT_TRUE(flag) << code;
    const auto alpha = [&flag](Vec2 at) {
      const auto width = static_cast<size_t>(flag->texture->width());
      return flag->texture->Pixels()[(static_cast<size_t>(at.y) * width + static_cast<size_t>(at.x)) * 4 + 3];
    };
    const Rect cut = flag->area;
    EXPECT_GT(alpha(cut.Center()), 0) << code;
    // Cut neither too wide nor beside the flag.
    EXPECT_EQ(alpha({cut.min.x - 1, cut.Center().y}), 0) << code;
    EXPECT_EQ(alpha({cut.max.x, cut.Center().y}), 0) << code;
    EXPECT_EQ(alpha({cut.Center().x, cut.min.y - 1}), 0) << code;
    EXPECT_EQ(alpha({cut.Center().x, cut.max.y}), 0) << code;
  }
  EXPECT_EQ(FlagDatabase::Get("tr"), FlagDatabase::Get("tr"));
}

TEST(FlagDatabase, RefusesWhatItDoesNotKnow) {
  const TemporaryFolder folder;
  std::filesystem::create_directory(folder.path() / "Flags");
  const auto codes = [&](const std::string& list) {
    WriteFile(folder.path() / "Flags/flags.json", list);
    Program program({.resourceFolders = {folder.path()}});
    std::string valid;
    for (const char* code : {"", "tr", "12345678", "123456789"}) {
      if (FlagDatabase::IsValid(code)) valid += std::string(code) + ' ';
    }
    EXPECT_FALSE(FlagDatabase::Get("tr")) << "there is no picture";
    return valid;
  };
  EXPECT_EQ(
      codes(R"({"cols":2,"flags":[{"code":""},{"code":"tr"},{"code":"12345678"},{"code":"123456789"}]})"),
      "tr 12345678 ");
  EXPECT_EQ(codes(R"({"cols":0,"flags":[{"code":"tr"}]})"), "");
  EXPECT_EQ(codes("{"), "");
}

TEST(CaptainProfileData, ListsWhatIsEquipped) {
  OrderedMap<std::string, int32_t> cannons;
  cannons.Set("b", 2);
  cannons.Set("a", 0);
  cannons.Set("", 5);
  cannons.Set("c", 1);
  EXPECT_EQ(ListEquipment(cannons).ids, (std::vector<std::string>{"b", "c"}));
  EXPECT_EQ(ListEquipment(cannons).counts, (std::vector<int32_t>{2, 1}));
  for (int i = 0; i < 100; ++i) cannons.Set("x" + std::to_string(i), 1);
  EXPECT_EQ(ListEquipment(cannons).ids.size(), 64u);
}

TEST(PlainLetters, AreSmallAndWithoutAccents) {
  for (const auto& [written, plain] : {std::pair{"États", "etats"},
                                       {"İzlanda", "izlanda"},
                                       {"ılık", "ilik"},
                                       {"São Tomé", "sao tome"},
                                       {"Țările", "tarile"}})
    EXPECT_EQ(PlainLetters(written), plain);
}
