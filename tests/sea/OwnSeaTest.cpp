// Water without maps, and the camera that looks at it.
#include <gtest/gtest.h>

#include "engine/Input.h"
#include "engine/TestProgram.h"
#include "game/sea/standalone/IsometricCamera.h"
#include "game/sea/standalone/WaterManager.h"
#include "render/Camera.h"

TEST(WaterManager, TellsTheHeightThatIsDrawn) {
  TestProgram program;
  EXPECT_EQ(WaterManager::SampleHeight({}, 3.5f), 3.5f);
  auto& water = program.scene.Add("Water").Add<WaterManager>();
  // Both waves pull the water away from this place, so it lies in a trough.
  EXPECT_NEAR(WaterManager::SampleHeight({}, 3.5f), -0.0370f, 0.0005f);
  program.Frames(60, 0.1);
  EXPECT_NE(WaterManager::SampleHeight({}, 3.5f), -0.0370f);
  water.SetEnabled(false);
  EXPECT_EQ(WaterManager::SampleHeight({}, 3.5f), 3.5f);
}

TEST(IsometricCamera, HoldsTheWaterThatWasGrabbedUntilSpaceReturnsToTheShip) {
  TestProgram program;
  Object& ship = program.scene.Add("Ship");
  ship.SetPosition({150, 20});
  auto& view = program.scene.Add("Main Camera").Add<IsometricCamera>();
  view.target = ship;
  program.Frames(60, 0.1);
  EXPECT_EQ(view.object().position().Flat(), (Vec2{100, 20})) << "not farther out than its sea reaches";

  Input& input = Input::Current();
  const auto& camera = *Camera::Main();
  input.mouse = {400, 300};
  input.PressButton(1);
  program.Frames(1, 0.1);
  const Vec2 grabbed = camera.ToGround(input.mouse);
  input.mouse = {900, 500};
  program.Frames(1, 0.1);
  EXPECT_LT(Distance(camera.ToGround(input.mouse), grabbed), 0.01f);
  input.ReleaseButton(1);
  program.Frames(30, 0.1);
  EXPECT_LT(Distance(camera.ToGround(input.mouse), grabbed), 0.01f) << "it no longer follows";

  input.PressKey("Space");
  program.Frames(1, 0.1);
  EXPECT_EQ(view.object().position().Flat(), (Vec2{100, 20}));
}
