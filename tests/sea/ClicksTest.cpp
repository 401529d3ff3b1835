#include <gtest/gtest.h>

#include "base/Log.h"
#include "common/maps/IsoGridBridge.h"
#include "common/maps/OnlineSeaMap.h"
#include "engine/Input.h"
#include "engine/TestProgram.h"
#include "game/sea/standalone/ClickSnapSystem.h"
#include "game/sea/standalone/IsoGridDebugTester.h"
#include "render/Camera.h"

TEST(ClickSnap, FindsTheClosestFreePlaceOfTheLattice) {
  TestProgram program;
  auto& snap = program.scene.Add("Clicks").Add<ClickSnapSystem>();
  snap.obstacleMask = MaskOf(1);
  EXPECT_EQ(snap.GetSnappedPoint({0.3f, 0.1f}), (Vec2{0, 0}));

  Object& rock = program.scene.Add("Rock");
  rock.SetLayer(1);
  rock.Add<CircleCollider>(0.1f);
  EXPECT_EQ(snap.GetSnappedPoint({0.3f, 0.1f}), (Vec2{0.73f, 0}));
  EXPECT_EQ(snap.GetSnappedPoint({0.05f, 0}), std::nullopt) << "all others are too far";
  snap.maxSnapDistance = 0.7f;
  EXPECT_EQ(snap.GetSnappedPoint({0.05f, 0}), (Vec2{0.73f, 0}));

  auto& wreck = program.scene.Add("Wreck").Add<CircleCollider>(0.1f, Vec2{0.73f, 0});
  snap.RegisterObstacles({&wreck});
  EXPECT_EQ(snap.GetSnappedPoint({0.05f, 0}), std::nullopt);
  wreck.SetEnabled(false);
  EXPECT_EQ(snap.GetSnappedPoint({0.05f, 0}), (Vec2{0.73f, 0}));
  wreck.SetEnabled(true);
  snap.ClearObstacles();
  EXPECT_EQ(snap.GetSnappedPoint({0.05f, 0}), (Vec2{0.73f, 0}));

  program.scene.Add("Sea").Add<OnlineSeaMap>();
  EXPECT_EQ(snap.GetSnappedPoint({66.1f, 0}), std::nullopt) << "beyond the map's edge";
}

TEST(IsoGridDebugTester, TellsOfTheTileThatIsClicked) {
  TestProgram program;
  program.scene.Add("Tester").Add<IsoGridDebugTester>();
  const auto click = [&](std::string_view answer) {
    const LogRecorder log;
    Input::Current().PressButton(0);
    program.RunFrame();
    Input::Current().ReleaseButton(0);
    program.RunFrame();
    EXPECT_EQ(log.Count(answer), 1) << answer;
  };
  click("Kamera bulunamadı.");
  const Camera& camera = program.scene.Add("Camera").Add<Camera>();
  click("IsoGridBridge.Instance yok");
  program.scene.Build("Tiles", [](Object& tiles) {
    tiles.Add<IsoTileGrid>();
    tiles.Add<IsoGridBridge>();
  });
  Input::Current().mouse = camera.ToScreen({1.1f, 2.4f});
  click("Hücre 3/1, merkezi 1.00/2.50, boş");
}
