#include "Siege.h"
#include "game/islands/view/IslandOwnerWorldUI.h"
#include "render/WorldText.h"

TEST_F(Siege, ALabelSaysWhoseAnIslandIs) {
  const WorldText* label = ali->scene.First<IslandOwnerWorldUI>(Object::Which::All)->Sibling<WorldText>();
  EXPECT_EQ(label->text, "Sahipsiz");
  Found(kAli, "Kara Bayrak", "KB");
  Found(kVeli, "Mavi", "MV");
  const Color gold = {1, 0.85f, 0, 1}, red = {1, 0, 0, 1}, green = {0, 1, 0, 1};
  const struct {
    const char* what;
    std::function<std::string(GuildManagerOnline&)> change;
    const char* tag;
    Color color;
  } changes[] = {
      {"the own one", [&](auto&) { return Islands().ServerGiveIsland(kIsland, GuildOf(kAli)), ""; }, "[KB]",
       gold},
      {"another", [&](auto&) { return Islands().ServerGiveIsland(kIsland, GuildOf(kVeli)), ""; }, "[MV]",
       gold},
      {"an enemy", [](auto& guilds) { return guilds.ServerSetRelation(kAli, "MV", false); }, "[MV]", red},
      {"a friend", [](auto& guilds) { return guilds.ServerSetRelation(kAli, "MV", true); }, "[MV]", green},
      {"its new tag", [](auto& guilds) { return guilds.ServerChangeTag(kVeli, "ÇM"); }, "[ÇM]", gold},
      {"nobody",
       [](auto& guilds) { return guilds.ServerLeaveGuild(kVeli); },
       "Sahipsiz",
       {0.85f, 0.88f, 0.9f, 0.9f}}};
  for (const auto& change : changes) {
    SCOPED_TRACE(change.what);
    EXPECT_EQ(In(world.server(), [&] { return change.change(*GuildManagerOnline::Instance()); }), "");
    world.Run(1s);
    EXPECT_EQ(label->text, change.tag);
    EXPECT_EQ(label->paint.color, change.color);
  }
}
