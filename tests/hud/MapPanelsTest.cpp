#include "common/maps/MapLocationOnline.h"
#include "common/windows/KitWindow.h"
#include "common/windows/RewardMessageUI.h"
#include "game/hud/MinimapController.h"
#include "game/hud/TalismanChannelCountdownUI.h"
#include "game/islands/IslandManager.h"
#include "game/progression/PlayerLevelOnline.h"
#include "game/travel/view/MapTitleUI.h"
#include "game/travel/view/WorldMapUI.h"
#include "net/Network.h"
#include "support/OnScreen.h"
#include "ui/Interface.h"
#include "ui/TestScreen.h"

namespace {

// A captain on a host without other players.
class MapPanels : public Screen {
 protected:
  MapPanels() {
    Network::Current().StartHost();
    scene.RegisterTemplate("Ship", [](Object& object) {
      object.Add<NetworkIdentity>();
      object.Add<MapLocationOnline>();
      object.Add<PlayerLevelOnline>();
    });
    Object& made = scene.Instantiate("Ship");
    Network::Current().SpawnPlayer(*Network::Current().hostConnection(), made);
    ship = made.Get<MapLocationOnline>();
    Frame();
  }
  UiRect& Find(std::string_view name) { return OnScreen<UiRect>(name, Object::Which::All); }

  MapLocationOnline* ship = nullptr;
};

TEST_F(MapPanels, TheWorldMapShowsPlaceLevelsAndOwners) {
  MinimapController::AddTo(canvas.rect());
  WorldMapUI& map = WorldMapUI::AddTo(canvas.rect());
  Object& islands = scene.Build("Islands", [](Object& object) {
    object.Add<NetworkIdentity>();
    object.Add<IslandManager>();
  });
  auto& owners = islands.Get<IslandManager>()->islandOwners;
  owners.Set(18, {.guildId = 7, .guildTag = "KRK"});
  owners.Set(3, {.guildTag = "nobody"});
  Click(Find("MapButton"));
  ASSERT_TRUE(map.IsOpen());
  EXPECT_FALSE(Find("PlayerIcon").object().IsActive()) << "the hunt map is not on the chart";
  ship->ServerSetMap(5, 2);
  Frame();
  const Vec2 shown = Find("PlayerIcon").ScreenArea().Center(), cell = Find("Cell_2_1").ScreenArea().Center();
  EXPECT_NEAR(shown.x, cell.x, 0.01);
  EXPECT_NEAR(shown.y, cell.y + 22, 0.01);

  EXPECT_THAT(scene.Describe(), testing::HasSubstr("UiLabel{\"KRK\"}"));
  EXPECT_TRUE(Find("Cell_5_3").ScreenArea().Contains(Find("OwnerTag").ScreenArea().Center()));
  EXPECT_EQ(Find("OwnerTags").object().children().size(), 1);
  owners.Clear();
  IslandManager::OwnersChanged().Raise();
  EXPECT_THAT(scene.Describe(), testing::Not(testing::HasSubstr("KRK")));
}

TEST_F(MapPanels, ClosedMapsAreDarkUntilTheLevelOpensThem) {
  WorldMapUI& map = WorldMapUI::AddTo(canvas.rect());
  map.Open();
  const auto dark = [this] { return Find("Overlays").object().children().size(); };
  EXPECT_EQ(dark(), 22) << "a new captain has map 1 with its two layers";
  ship->object().Get<PlayerLevelOnline>()->currentLevel = 2;
  Frame();
  EXPECT_EQ(dark(), 20);
  EXPECT_EQ(Find("Overlay_3_1").object().GetBelow<UiLabel>()->text, "Seviye 3+");
}

TEST_F(MapPanels, AnEnteredMapIsAnnounced) {
  MapTitleUI& title = MapTitleUI::AddTo(canvas.rect());
  ship->ServerSetMap(3, 1);
  Frame();
  EXPECT_EQ(Find("MapText").object().Get<UiLabel>()->text, "HARİTA 3-1");
  EXPECT_EQ(Find("TypeText").object().Get<UiLabel>()->text, "PVP  ·  SAVAŞ BÖLGESİ");
  Frames(60 * 3);
  title.ShowMap("Yeşil Harita", false);
  Frames(60 * 3);
  EXPECT_EQ(Find("MapText").object().Get<UiLabel>()->text, "YEŞİL HARİTA");
  EXPECT_EQ(Find("TypeText").object().Get<UiLabel>()->text, "PVE  ·  BONUS HARİTA") << "its pirates fire";
  EXPECT_TRUE(Find("Card").object().IsActive()) << "the new title has its whole time";
  Frames(30);
  EXPECT_FALSE(Find("Card").object().IsActive());
}

class Ledger : public KitWindow {
  TitlePair Title() const override { return {"Defter", "Ledger"}; }
  Vec2 Size() const override { return {900, 500}; }
  void BuildContent(UiRect&) override {}
};

TEST_F(MapPanels, TitlesGiveWayToNoticesAndWindows) {
  for (const float scale : {0.5f, 1.0f, 2.0f}) {
    SCOPED_TRACE(scale);
    Interface::Current().scale = scale;
    Frame();
    auto& notices = RewardMessageUI::AddTo(canvas.rect());
    MapTitleUI& title = MapTitleUI::AddTo(canvas.rect());
    auto& window = scene.Add("Window").Add<Ledger>();
    const UiRect& band = Find("Band");
    window.Open();
    title.ShowMap("3/1", true);
    Frames(60);
    EXPECT_FALSE(band.object().IsActive()) << "until the window is closed";
    window.Close();
    for (const char* news : {"1", "2", "3"}) {
      notices.ShowSimple(news);
      Frames(45);
      if (!band.object().IsActive()) continue;
      EXPECT_LT(band.ScreenArea().max.y, notices.Sibling<UiRect>()->ScreenArea().min.y + 1) << news;
    }
    Frames(60 * 5);
    EXPECT_EQ(Find("TypeText").object().Get<UiLabel>()->color.a, 1) << "it has been seen";
    window.Open();
    title.ShowMap("3/2", true);
    Frames(60 * 11);
    window.Close();
    Frames(60);
    EXPECT_FALSE(band.object().IsActive()) << "the captain has long seen where he is";
    for (Object* object : {&notices.object(), &title.object(), &window.object()}) object->Destroy();
  }
}

TEST_F(MapPanels, TheTalismanCountsDown) {
  auto& countdown = TalismanChannelCountdownUI::AddTo(canvas.rect());
  countdown.Show(15, "Kırmızı Harita: {0}");
  const auto text = [this] { return Find("CountdownText").object().Get<UiLabel>()->text; };
  EXPECT_EQ(text(), "Kırmızı Harita: 15");
  EXPECT_GT(Find("Accent").object().Get<UiImage>()->color.r,
            Find("Accent").object().Get<UiImage>()->color.g * 2);
  countdown.Show(15);
  countdown.UpdateSeconds(-1);
  EXPECT_EQ(text(), "AV HARİTASINA IŞINLANIYOR: 0 SANİYE");
}

}  // namespace
