#include <gtest/gtest.h>

#include "common/maps/OnlineSeaMap.h"
#include "engine/Input.h"
#include "engine/TestProgram.h"
#include "game/sea/IsoView.h"
#include "game/sea/SeaCameraController.h"

namespace {

struct SeaCameraTest : testing::Test {
  TestProgram program;
  SeaCameraController* view = nullptr;
  Camera* camera = nullptr;
  Object* ship = nullptr;
  OnlineSeaMap* map = nullptr;  // round the origin

  SeaCameraTest() {
    map = &program.scene.Add("Map").Add<OnlineSeaMap>();
    map->mapNumber = 0;
    map->mapLayer = 0;
    ship = &program.scene.Add("Ship");
    program.scene.Build("Main Camera", [&](Object& object) {
      camera = &object.Add<Camera>();
      view = &object.Add<SeaCameraController>();
    });
    camera->size = 15;
    Input::Current().screenSize = {1600, 800};
    SeaCameraController::SetSpectateTarget(ship);
  }
  Vec2 Place() const { return camera->object().position().Flat(); }
  void Sail(Vec2 to, int frames = 100) {
    ship->SetPosition(to);
    program.Frames(frames);
  }
};

TEST_F(SeaCameraTest, FollowsTheShipWithinTheMap) {
  Sail({10, 5});
  EXPECT_LT(Distance(Place(), {10, 5}), 0.01f);
  Sail({65, -65});
  const Rect bounds = map->MapBounds();
  EXPECT_LT(Distance(Place(), {bounds.max.x - 30, bounds.min.y + 15}), 0.01f);
  IsoView::SetActive(true);  // the flattened view shows more ground upwards
  program.Frames(1);
  EXPECT_NEAR(Place().y, bounds.min.y + 15 / IsoView::K, 0.01f);
}

TEST_F(SeaCameraTest, TheShipNeverLeavesTheView) {
  ship->SetPosition({0, 0});
  program.Frames(50);
  Sail({35, 0}, 1);
  EXPECT_GE(Place().x, 35 - 30 * 0.7f - 0.001f);
}

TEST_F(SeaCameraTest, WheelNotchesAddUpAndEase) {
  view->SetZoomFromSlider(0.5f);
  EXPECT_EQ(camera->size, 15);
  for (int notch = 0; notch < 3; ++notch) {
    Input::Current().wheel = 1;
    program.Frames(1, 0.001);
  }
  EXPECT_LT(view->ZoomValue(), 0.6f);
  program.Frames(40);
  EXPECT_NEAR(view->ZoomValue(), 0.74f, 1e-5f);
  Input::Current().PressKey("LeftControl");
  Input::Current().wheel = 1;
  program.Frames(40);
  EXPECT_NEAR(view->ZoomValue(), 0.74f, 1e-5f);
}

TEST_F(SeaCameraTest, VisionWidensTheZoomAndGoesAgain) {
  view->SetZoomFromSlider(0.5f);
  view->SetVisionBonusPercent(20);
  EXPECT_FLOAT_EQ(camera->size, 18);
  view->SetVisionBonusPercent(-5);
  EXPECT_FLOAT_EQ(camera->size, 15);
}

TEST_F(SeaCameraTest, LookingAroundStopsFollowingUntilTheShipIsCentred) {
  SeaCameraController::SetSpectateTarget(nullptr);
  IsoView::SetActive(true);
  for (const auto& [up, right] : {std::pair{"W", "D"}, {"Up", "Right"}}) {
    const Vec2 before = Place();
    Input::Current().PressKey(up);
    Input::Current().PressKey(right);
    program.Frames(1);
    EXPECT_FALSE(view->IsFollowingPlayer());
    // Diagonal on the screen, not on the ground.
    const Vec2 way = Place() - before;
    EXPECT_NEAR(way.x, way.y * IsoView::K, 1e-4f);
    EXPECT_NEAR(way.Length(), 2, 1e-4f);
    Input::Current().ReleaseAll();
    Input::Current().PressKey("Space");
    program.Frames(1);
    EXPECT_TRUE(view->IsFollowingPlayer());
    Input::Current().ReleaseAll();
  }
}

TEST_F(SeaCameraTest, AWeakerShakeDoesNotEndAStrongerOne) {
  program.Frames(50);
  const Vec2 rest = Place();
  SeaCameraController::Shake(2, 0.4f);
  program.Frames(1, 0.2);
  SeaCameraController::Shake(0.5f, 5);  // the running one still has strength 1
  program.Frames(1, 0.01);
  EXPECT_FALSE(Place() == rest);
  program.Frames(2, 0.3);
  EXPECT_LT(Distance(Place(), rest), 1e-3f);
}

}  // namespace
