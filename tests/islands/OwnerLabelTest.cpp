#include "Siege.h"
#include "common/windows/KitWindow.h"
#include "engine/Input.h"
#include "game/islands/view/IslandOwnerWorldUI.h"
#include "render/Camera.h"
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

TEST_F(Siege, AClickOnTheLabelTellsWhoHasDoneWhat) {
  Found(kAli, "Kara Bayrak", "KB");
  Found(kVeli, "Mavi", "MV");
  Hit(*Towers()[0], kAli, 100);
  Hit(*Towers()[0], kVeli, 2500);
  const Vec2 label = ali->scene.First<IslandOwnerWorldUI>(Object::Which::All)->object().position().Flat();
  Place(kAli, 4, label + Vec2(0, -9));
  world.Run(2s);
  In(*ali, [&] {
    for (KitWindow* window : Scene::Current().All<KitWindow>()) window->Close();  // the harbour's welcome
    Input::Current().mouse = Camera::Main()->ToScreen(label - Vec2(1.8f, 0));     // beside the tower
    Input::Current().PressButton(0);
  });
  world.Run(20ms);
  In(*ali, [] {
    Input::Current().ReleaseButton(0);
    Input::Current().EndFrame();
  });
  world.Run(1s);
  EXPECT_FALSE(Of<ShipMovement>(kAli).IsMoving()) << "a click on a name is no order to sail";
  const std::string screen = CaptainWorld::ScreenOf(*ali);
  EXPECT_THAT(screen, testing::AllOf(testing::HasSubstr("Sahipsiz Ada"), testing::HasSubstr("\n2.500\n")));
  EXPECT_LT(screen.find("[MV]"), screen.find("[KB]"));
}
