#include "game/sea/standalone/ShipController.h"

#include <gtest/gtest.h>

#include "engine/Input.h"
#include "engine/TestProgram.h"
#include "game/sea/standalone/ShipZigzag.h"
#include "render/ModelRenderer.h"

TEST(ShipController, SailsWhereTheKeysSay) {
  TestProgram program;
  Object& ship = program.scene.Add("Ship");
  Object& picture = ship.AddChild("Picture");
  ship.Add<ShipController>();
  Input& input = Input::Current();
  input.PressKey("W");
  program.Frames(40, 0.1);
  EXPECT_NEAR(ship.position().y, 5 * 4 - 5 * 5 / (2 * 3.0f), 0.5f) << "top speed after 1.7 seconds";
  EXPECT_EQ(ship.position().x, 0);
  EXPECT_NE(picture.localRotation(), 0) << "it rolls";

  input.PressKey("D");
  program.Frames(10, 0.1);
  EXPECT_GT(ship.position().x, 0.5f);
  const float heading = ship.localRotation();
  EXPECT_LT(heading, -45);

  input.isTyping = true;
  program.Frames(40, 0.1);
  const Vec2 rest = ship.position().Flat();
  program.Frames(10, 0.1);
  EXPECT_EQ(ship.position().Flat(), rest);
}

TEST(ShipController, PitchesAModel) {
  TestProgram program;
  Object& ship = program.scene.Add("Ship");
  const auto& model = ship.AddChild("Model").Add<ModelRenderer>();
  ship.Add<ShipController>();
  program.Frames(5, 0.1);
  EXPECT_NE(model.turn.z.z, 0) << "its bow rises and falls";
}

TEST(ShipZigzag, TacksFromSideToSide) {
  ShipZigzag zigzag(10, 2, 4);
  std::vector<float> shifts;
  for (int tick = 0; tick < 14; ++tick) shifts.push_back(zigzag.Next({3, 0}, 1).y);
  EXPECT_EQ(shifts, (std::vector<float>{1, 2, 2, 2, 2, 2, 2, 2, 2, 2, 1, 0, -1, -2}));
  EXPECT_EQ(zigzag.Next({0, 3}, 1), (Vec2{2, 0})) << "across its course";
}
