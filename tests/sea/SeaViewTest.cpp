#include <gtest/gtest.h>

#include "base/Numbers.h"
#include "common/maps/MapGridLayout.h"
#include "common/maps/OnlineSeaMap.h"
#include "common/maps/OwnShip.h"
#include "common/maps/ShipMovement.h"
#include "engine/Physics.h"
#include "engine/TestProgram.h"
#include "game/sea/IsoView.h"
#include "game/sea/IsoViewDriver.h"
#include "game/sea/SeaCameraController.h"
#include "game/sea/water/MapEdgeWall.h"
#include "game/sea/water/SeaShoreField.h"
#include "game/sea/water/SeaVisualMode.h"
#include "game/sea/water/SeaWaterStyle.h"
#include "render/Picture.h"
#include "support/AtSea.h"
#include "support/OnScreen.h"

namespace {

struct SeaViewTest : testing::Test {
  Program program{{.resourceFolders = {Path(CORVANE_SOURCE_DIR) / "content"}}};
  Camera* camera = nullptr;
  SpritePtr water = Sprite::Whole(std::make_shared<Texture>(8, 8));

  SeaViewTest() {
    program.scene.Build("Main Camera", [&](Object& object) { camera = &object.Add<Camera>(); });
  }
  SpriteRenderer& AddSea(int order, Vec2 size = {132, 132}, Object* parent = nullptr) {
    Object& object = program.scene.Build(
        "Sea",
        [&](Object& made) {
          auto& sea = made.Add<SpriteRenderer>(water, order);
          sea.mode = SpriteMode::Tiled;
          sea.size = size;
        },
        parent);
    return *object.Get<SpriteRenderer>();
  }
};

TEST_F(SeaViewTest, GroundIsFlattenedOnlyWhileThereIsASea) {
  IsoViewDriver::Start(program);
  program.RunFrame();
  EXPECT_FALSE(IsoView::Active());
  EXPECT_EQ(IsoView::WorldToScreenVec({1, 2}), (Vec2{1, 2}));
  EXPECT_EQ(IsoView::CameraGroundDir({1, 1}), (Vec2{1, 1.5557239f}.Normalized()));
  EXPECT_EQ(IsoView::LogicAngleToScreenAngle(-90), -90);

  SpriteRenderer& sea = AddSea(0);
  SeaWaterStyle::Start(program);
  program.RunFrame();
  EXPECT_EQ(camera->groundHeight, IsoView::K);
  EXPECT_EQ(IsoView::WorldToScreenVec({1, 2}), (Vec2{1, 2 * IsoView::K}));
  EXPECT_NEAR(IsoView::ScreenUpWorld().y, 1.5557239f, 1e-6f);
  EXPECT_NEAR(IsoView::LogicAngleToScreenAngle(45), 32.7324f, 1e-3f);
  EXPECT_NEAR(IsoView::LogicAngleToScreenAngle(-90), 270, 1e-3f);

  sea.object().Destroy();
  SeaWaterStyle::Apply(8, true);
  program.RunFrame();
  EXPECT_EQ(camera->groundHeight, 1);
}

TEST_F(SeaViewTest, MapsComeToLieOnTheGroundButForWhatHasACollider) {
  Object& maps = program.scene.Add("MapsRoot");
  Object& sea = maps.AddChild("Sea");
  Object& fort = maps.AddChild("Fort");
  fort.Add<CircleCollider>(1.0f);
  AddSea(0);
  SeaWaterStyle::Start(program);
  IsoViewDriver::Start(program);
  program.RunFrame();
  EXPECT_EQ(sea.layer(), Scene::LayerByName("IsoGround"));
  EXPECT_EQ(fort.layer(), Scene::LayerByName("Default"));
}

TEST_F(SeaViewTest, TheTopmostSeaIsTheRecord) {
  SpriteRenderer& low = AddSea(2);
  AddSea(5).object().SetPosition({0, 0, 7});
  AddSea(9, {59, 132});  // too small for a sea
  SeaWaterStyle::Apply(42, false);
  EXPECT_EQ(SeaWaterStyle::Current(), 8);
  EXPECT_EQ(SeaWaterStyle::SeaSortingOrder(), 5);
  EXPECT_EQ(SeaWaterStyle::SeaZ(), 7);
  EXPECT_EQ(low.material, Materials::Load("SeaWater/Su_8_Gercekci"));
  ASSERT_TRUE(low.material);
  SeaWaterStyle::Apply(-3, false);
  EXPECT_FALSE(low.material);  // as before the first style
  for (int style = 1; style <= 8; ++style) EXPECT_TRUE(SeaWaterStyle::GetMaterial(style)) << style;
}

TEST_F(SeaViewTest, ASeaThatRepeatsItsParentIsNotDrawnTwice) {
  SpriteRenderer& sea = AddSea(0);
  SpriteRenderer& copy = AddSea(0, {132, 132}, &sea.object());
  SeaWaterStyle::Apply(8, true);
  EXPECT_TRUE(copy.isDrawingSuppressed);
  EXPECT_FALSE(sea.isDrawingSuppressed);
  copy.object().SetLocalPosition({0.6f, 0});
  SeaWaterStyle::Apply(8, true);
  EXPECT_FALSE(copy.isDrawingSuppressed);
}

TEST_F(SeaViewTest, MistAndWaterBeginWhereTheMapEnds) {
  SpriteRenderer& sea = AddSea(0);
  sea.object().Add<OnlineSeaMap>().mapNumber = 0;  // lies where it is put
  SeaWaterStyle::Start(program);
  MapEdgeWall::Start(program);
  const auto look = [&](Vec2 at) {
    camera->object().SetPosition(at);
    program.RunFrame();
    return OnScreen<MeshRenderer>("MapEdgeWallQuad").IsRunning();
  };
  const Vec2 half = {5 * camera->AspectRatio(), 5};
  EXPECT_FALSE(look({}));
  EXPECT_FALSE(look({66 - 3.1f - half.x, 0}));
  EXPECT_TRUE(look({66 - 2.9f - half.x, 0}));
  EXPECT_TRUE(look({0, -80}));
  EXPECT_EQ(SeaWaterStyle::FindSeaRenderers().size(), 1) << "water beyond the edge is no sea of its own";

  // So a ship in the corner is seen whole, near the middle of the picture.
  Object& ship = program.scene.Add("Ship");
  ship.SetPosition({66, 67});
  SeaCameraController::SetSpectateTarget(&ship);
  camera->object().Add<SeaCameraController>();
  program.RunFrame();
  program.RunFrame();
  const Vec2 fromMiddle = camera->ToScreen({66, 67}) - camera->PixelView().Center();
  EXPECT_LE(std::abs(fromMiddle.x), camera->PixelView().Width() * 0.36f);
  EXPECT_LE(std::abs(fromMiddle.y), camera->PixelView().Height() * 0.36f);
}

TEST_F(SeaViewTest, OldWavesReplaceTheStyleWhileTheyAreOn) {
  SpriteRenderer& sea = AddSea(0);
  SeaVisualMode::Start(program);
  SeaWaterStyle::Start(program);
  EXPECT_FALSE(SeaVisualMode::Active());
  SeaVisualMode::UseLegacySea3D(true);
  EXPECT_TRUE(SeaVisualMode::Active());
  EXPECT_EQ(sea.material, Materials::Load("SeaWater/Sea3D"));
  SeaVisualMode::UseLegacySea3D(false);
  EXPECT_FALSE(SeaVisualMode::Active());
  EXPECT_EQ(sea.material, Materials::Load("SeaWater/Su_8_Gercekci"));
}

// Everybody sees the same floor, so these never change.
TEST(SeaFloor, APlaceDecidesWhatLiesThere) {
  EXPECT_EQ(FixedChance(0, 0, 0), 0);
  EXPECT_EQ(FixedChance(0, 0, 1), 64495 / 65535.0f);
  EXPECT_EQ(FixedChance(-1, -1, 1), 28527 / 65535.0f);
}

TEST(SeaShore, SurfReachesThreeUnitsFromLand) {
  const std::vector<Vec2> island = {{-5, -5}, {5, -5}, {5, 5}, {-5, 5}};
  const auto field = SeaShoreField::Measure(island, {{-10, -10}, {10, 10}});
  ASSERT_EQ(field.width, 80);
  const auto at = [&field](Vec2 place) {
    const auto texel = [](float units) { return static_cast<size_t>((units + 10) * 4); };
    return field.distances[texel(place.y) * static_cast<size_t>(field.width) + texel(place.x)];
  };
  EXPECT_EQ(at({0, 4.9f}), 0);
  EXPECT_NEAR(at({6.5f, 0}), 128, 12);
  EXPECT_NEAR(at({6, 6}), 120, 15) << "off a corner";
  EXPECT_EQ(at({0, -8.5f}), 255);
  for (const Rect& part : field.surf) {
    EXPECT_FALSE(Rect({0.3f, 0.3f}, {0.67f, 0.67f}).Overlaps(part)) << "nothing is drawn over the land";
  }
  const auto isOnBeach = [](const Rect& part) { return part.Contains({0.749f, 0.5f}); };
  EXPECT_TRUE(std::ranges::any_of(field.surf, isOnBeach)) << "the foam blends into the sand";
}

TEST(CloudFog, IsTheMistOfTheMapThatOneIsOn) {
  Program program(
      {.resourceFolders = {Path(CORVANE_SOURCE_DIR) / "build/art", Path(CORVANE_SOURCE_DIR) / "content"}});
  program.clock.TurnByHand(FromUnixSeconds(1'766'000'000));
  ComeToSea("Ali");
  const std::pair<int32_t, const char*> kMists[] = {{1, "Sea/lagoon_mist"}, {11, "Sea/abyss_mist"}};
  for (const auto& [map, mist] : kMists) {
    OfOwnShip<ShipMovement>()->ServerPlaceOnMap(map, 1,
                                                MapGridLayout::Instance()->GetMapBounds(map, 1).Center());
    Sail(1);
    const DrawList& list = Picture::Current().list();
    const auto clouds = std::ranges::find_if(
        list.items(), [&](const DrawList::Item& item) { return list.Label(item) == "clouds"; });
    ASSERT_NE(clouds, list.items().end());
    EXPECT_EQ(clouds->texture, Sprites::Load(mist)->texture) << map;
  }
}

}  // namespace
