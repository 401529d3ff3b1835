#include <gtest/gtest.h>

#include "engine/Clock.h"
#include "engine/Scene.h"
#include "engine/TestProgram.h"
#include "render/Camera.h"
#include "render/ModelRenderer.h"
#include "render/ModelShot.h"
#include "render/Picture.h"

namespace {

std::shared_ptr<Model> Bar() {
  auto model = std::make_shared<Model>();
  model->corners.resize(1);
  model->bounds = {{-1, 0, -4}, {1, 3, 4}};
  return model;
}

TEST(ModelRenderer, IsPaintedAnewOnlyWhenItLooksDifferent) {
  Program program({});
  program.clock.TurnByHand(FromUnixSeconds(0));
  program.scene.Add("Main Camera").Add<Camera>();
  auto& bar = program.scene.Add("Bar").Add<ModelRenderer>();
  bar.model = Bar();
  bar.scale = 0.25f;
  // How many models the device is asked for, and whether the picture shows the bar.
  const auto frame = [&] {
    program.clock.Advance(0.1);
    program.RunFrame();
    const size_t things = Picture::Current().list().items().size();
    const std::pair shown(ModelShots::Current().size(), things);
    for (const ModelShot& shot : ModelShots::Current()) *shot.isPainted = true;
    return shown;
  };
  EXPECT_EQ(frame(), std::pair(size_t{1}, size_t{0})) << "nothing is shown before it is painted";
  EXPECT_TRUE(bar.IsReady());
  EXPECT_EQ(frame(), std::pair(size_t{0}, size_t{1}));
  bar.object().SetPosition({1, 1});
  EXPECT_EQ(frame(), std::pair(size_t{0}, size_t{1})) << "a picture may move";
  bar.turn = Transform::Turn({0, 1, 0}, 5);
  EXPECT_EQ(frame(), std::pair(size_t{1}, size_t{1}));
  bar.object().SetPosition({100, 0});
  bar.turn = {};
  EXPECT_EQ(frame().first, 0u) << "nobody sees it";
}

TEST(ModelRenderer, LetsOthersGoFirstWhereAllMove) {
  Program program({});
  program.clock.TurnByHand(FromUnixSeconds(0));
  program.scene.Add("Main Camera").Add<Camera>();
  const auto model = Bar();
  for (int i = 0; i < 50; ++i) program.scene.Add("Bar").Add<ModelRenderer>().model = model;
  for (int frame = 0; frame < 6; ++frame) {
    for (ModelRenderer* bar : program.scene.All<ModelRenderer>()) bar->moment += 1;
    program.clock.Advance(0.03);
    program.RunFrame();
    Picture::Current().list();
    for (const ModelShot& shot : ModelShots::Current()) *shot.isPainted = true;
  }
  for (const ModelRenderer* bar : program.scene.All<ModelRenderer>()) EXPECT_TRUE(bar->IsReady());
}

TEST(ModelRenderer, OfACrowdTakesTurns) {
  Program program({});
  program.clock.TurnByHand(FromUnixSeconds(0));
  program.scene.Add("Main Camera").Add<Camera>();
  const auto model = Bar();
  for (int i = 0; i < 160; ++i) {
    auto& bar = program.scene.Add("Bar").Add<ModelRenderer>();
    bar.model = model;
    bar.opacity = i < 80 ? 0 : 1;  // too far away
  }
  size_t painted = 0;
  for (int frame = 0; frame < 10; ++frame) {
    program.clock.Advance(0.03);
    program.RunFrame();
    Picture::Current().list();
    EXPECT_LE(ModelShots::Current().size(), 20u);
    painted += ModelShots::Current().size();
    for (const ModelShot& shot : ModelShots::Current()) *shot.isPainted = true;
  }
  EXPECT_EQ(painted, 64u) << "the canvas has no more room";
  size_t seen = 0;
  for (const ModelRenderer* bar : program.scene.All<ModelRenderer>()) seen += bar->IsReady();
  EXPECT_EQ(seen, 64u) << "and none is wasted on what nobody sees";
}

}  // namespace
