#include "common/content/Catalogues.h"
#include "common/maps/HarborZone.h"
#include "common/maps/MapGridLayout.h"
#include "common/maps/MapLocationOnline.h"
#include "common/maps/OnlineSeaMap.h"
#include "common/maps/SeaWorld.h"
#include "game/combat/Combatant.h"
#include "game/economy/PlayerStealthOnline.h"
#include "game/hud/MinimapController.h"
#include "game/hud/SeaMapCoordinateOverlay.h"
#include "game/sea/SeaCameraController.h"
#include "net/Network.h"
#include "support/OnScreen.h"
#include "ui/TestScreen.h"

namespace {

template <Combatant::Kind K>
class Fighter : public Combatant {
  Kind kind() const override { return K; }
  int32_t ServerTakeDamage(int32_t, NetworkIdentity*) override { return 0; }
};

// The charted sea of a host, with its captain in the harbour of map 1/1.
class Minimap : public Screen {
 protected:
  Minimap() {
    Network::Current().StartHost();
    BuildSeaWorld(scene, Content());
    scene.Build("Main Camera", [](Object& object) {
      object.Add<Camera>().size = 15;
      object.Add<SeaCameraController>();
    });
    MinimapController::AddTo(canvas.rect());
    SeaMapCoordinateOverlay::AddTo(canvas.rect());
    Register<Combatant::Kind::CaptainsShip>("Captain");
    Register<Combatant::Kind::NpcShip>("Npc");
    Frame();
    own = &Spawn("Captain", *HarborZone::TryGetPoint(), true);
    Frames(60);
  }
  template <Combatant::Kind K>
  void Register(const std::string& name) {
    scene.RegisterTemplate(name, [](Object& object) {
      object.Add<NetworkIdentity>();
      object.Add<MapLocationOnline>();
      object.Add<Fighter<K>>();
      if (K == Combatant::Kind::CaptainsShip) object.Add<PlayerStealthOnline>();
    });
  }
  Object& Spawn(std::string_view name, Vec2 place, bool isOwn = false) {
    Object& ship = scene.Instantiate(name, place);
    if (isOwn)
      Network::Current().SpawnPlayer(*Network::Current().hostConnection(), ship);
    else
      Network::Current().Spawn(ship);
    ship.Get<MapLocationOnline>()->ServerSetMap(1, 1);
    return ship;
  }
  UiRect& Find(std::string_view name) { return OnScreen<UiRect>(name, Object::Which::All); }
  std::string Text(std::string_view name) { return Find(name).object().Get<UiLabel>()->text; }
  // Colours of the dots that are seen, in their order.
  std::vector<Color> Dots() {
    std::vector<Color> colors;
    for (const UiImage* dot : Find("Dots").object().GetAllBelow<UiImage>()) colors.push_back(dot->color);
    return colors;
  }

  Object* own = nullptr;
};

constexpr Color kGreen = {0, 1, 0, 1}, kRed = {1, 0, 0, 1}, kOrange = {1, 0.55f, 0, 1};

}  // namespace

TEST_F(Minimap, ShowsWhoIsOnTheMap) {
  Object& npc = Spawn("Npc", {20, 20});
  Object& rival = Spawn("Captain", {40, 20});
  Spawn("Npc", {60, 20}).Get<MapLocationOnline>()->ServerSetMap(1, 2);
  Frames(30);
  EXPECT_EQ(Dots(), (std::vector{kOrange, kRed, kGreen})) << "the own ship lies on top";
  const auto dots = Find("Dots").object().GetAllBelow<UiImage>();
  EXPECT_NE(dots[1]->sprite, dots[0]->sprite) << "for who can't tell red from orange";
  npc.Get<Combatant>()->currentHp = 0;
  Frame();
  EXPECT_EQ(Dots(), (std::vector{kRed, kGreen}));
  rival.Get<PlayerStealthOnline>()->invisibleActive = true;
  Frame();
  EXPECT_EQ(Dots(), (std::vector{kGreen}));
}

TEST_F(Minimap, TellsMapPlaceAndHarbour) {
  EXPECT_EQ(Text("MapCodeText"), "1/1");
  EXPECT_EQ(Text("CoordNumberText"), "26");
  EXPECT_EQ(Text("CoordLettersText"), "BF");
  EXPECT_TRUE(Find("HarborMarker").object().IsActive());
  const size_t islands = Find("IslandOverlay").object().children().size();
  EXPECT_GT(islands, 3);

  own->Get<MapLocationOnline>()->ServerSetMap(2, 1);
  own->SetPosition(MapGridLayout::Instance()->GetMapBounds(2, 1).Center());
  Frames(30);
  EXPECT_EQ(Text("MapCodeText"), "2/1");
  EXPECT_FALSE(Find("HarborMarker").object().IsActive());
}

TEST_F(Minimap, APressMovesTheCameraThere) {
  const UiRect& map = Find("MinimapContent");
  const Rect area = map.ScreenArea();
  Click(area.min + area.Size() * 0.25f);
  Frames(30);
  const auto& camera = *SeaCameraController::Instance();
  EXPECT_FALSE(camera.IsFollowingPlayer());
  const Rect sea = OnlineSeaMap::Instance()->MapBounds();
  const Vec2 wanted = sea.min + sea.Size() * 0.25f;
  EXPECT_NEAR(Distance(camera.object().position().Flat(), wanted), 0, 0.1);
  const Vec2 view = Find("ViewRect").ScreenArea().Center();
  EXPECT_NEAR(Distance(view, area.min + area.Size() * 0.25f), 0, 1);
}

TEST_F(Minimap, LinesOfTheSeaHaveTheirNames) {
  const OnlineSeaMap& sea = *OnlineSeaMap::Instance();
  const auto columns = Find("Columns").object().GetAllBelow<UiLabel>();
  const auto rows = Find("Rows").object().GetAllBelow<UiLabel>();
  ASSERT_GT(columns.size(), 10);
  ASSERT_GT(rows.size(), 5);
  for (const UiLabel* label : columns) {
    const float line = Camera::Main()->ToScreen({sea.GetWorldXForColumn(std::stoi(label->text)), 0}).x;
    EXPECT_NEAR(label->rect().ScreenArea().Center().x, line, 0.1) << label->text;
  }
  for (const UiLabel* label : rows) {
    const float line =
        Camera::Main()->ToScreen({0, sea.GetWorldYForRowIndex(OnlineSeaMap::RowToIndex(label->text))}).y;
    EXPECT_NEAR(label->rect().ScreenArea().Center().y, line, 0.1) << label->text;
  }
}
