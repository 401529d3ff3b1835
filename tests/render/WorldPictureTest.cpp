#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/Input.h"
#include "engine/Program.h"
#include "engine/Scene.h"
#include "render/Camera.h"
#include "render/Picture.h"
#include "render/SpriteRenderer.h"

namespace {

constexpr float kSquash = 0.6427876f;

struct WorldPictureTest : testing::Test {
  Program program{{}};
  Camera* camera = nullptr;

  WorldPictureTest() {
    program.scene.Build("Main Camera", [&](Object& object) { camera = &object.Add<Camera>(); });
    camera->size = 10;
    camera->groundHeight = kSquash;
    Input::Current().screenSize = {1280, 720};
  }

  // A square of one unit.
  static SpritePtr Square(std::string name) {
    auto square = std::make_shared<Sprite>(*Sprite::Whole(std::make_shared<Texture>(10, 10), 10));
    square->name = std::move(name);
    return square;
  }
  Object& Put(const std::string& name, Vec2 at, int order, std::string_view layer = "Default") {
    return program.scene.Build(name, [&](Object& object) {
      object.SetPosition(at);
      object.SetLayer(Scene::LayerByName(layer));
      object.Add<SpriteRenderer>(Square(name), order);
    });
  }
  std::vector<std::string> Drawn() {
    program.RunFrame();
    std::vector<std::string> names;
    const DrawList& list = Picture::Current().list();
    for (const auto& item : list.items()) names.emplace_back(list.Label(item));
    return names;
  }
  Rect PixelsOf(std::string_view name) {
    program.RunFrame();
    const DrawList& list = Picture::Current().list();
    for (const auto& item : list.items()) {
      if (list.Label(item) == name) return list.Bounds(item);
    }
    return {};
  }
};

TEST_F(WorldPictureTest, WhatStandsUprightCoversAllGround) {
  Put("ship", {}, 20);
  Put("wake", {}, 25, "IsoGround");
  Put("island", {}, 5, "Island");
  Put("far", {}, 20).SetPosition({0, 0, 3});
  Put("name", {}, 100);
  Put("ship behind", {0, 1}, 20);
  EXPECT_THAT(Drawn(), testing::ElementsAre("island", "wake", "far", "ship behind", "ship", "name"));
  camera->groundHeight = 1;  // seen from straight above there is one order for all
  EXPECT_THAT(Drawn(), testing::ElementsAre("island", "far", "ship behind", "ship", "wake", "name"));
}

TEST_F(WorldPictureTest, ShipsKeepTheirHeightOnTheFlattenedGround) {
  const float unit = 36;  // pixels
  Object& ship = Put("ship", {2, 5}, 20);
  ship.Build("flag", [](Object& flag) {
    flag.SetLocalPosition({0, 1});
    flag.Add<SpriteRenderer>(Square("flag"), 21);
  });
  Put("reef", {2, 5}, 5, "Island");
  const Vec2 foot = Vec2{640, 360} + Vec2{2, 5 * kSquash} * unit;
  EXPECT_EQ(PixelsOf("ship").Center(), foot);
  EXPECT_EQ(PixelsOf("ship").Size(), (Vec2{unit, unit}));
  EXPECT_LT(Distance(PixelsOf("flag").Center(), foot + Vec2(0, unit)), 1e-3);
  EXPECT_EQ(PixelsOf("reef").Center(), foot);
  EXPECT_NEAR(PixelsOf("reef").Height(), unit * kSquash, 1e-3);
  EXPECT_EQ(ship.position(), Vec3(2, 5));
}

TEST_F(WorldPictureTest, AClickOnAShipIsItsPlaceOnTheSea) {
  const Vec2 place = {131.25f, -47.5f};
  Put("ship", place, 20);
  for (const Vec2 screen : {Vec2{1280, 720}, Vec2{1920, 1080}, Vec2{3440, 1440}, Vec2{801, 1203}}) {
    for (const float size : {5.0f, 13.7f, 37.5f}) {
      for (const Rect view : {Rect{{0, 0}, {1, 1}}, Rect{{0.3563f, 0.2963f}, {0.6536f, 0.6935f}}}) {
        Input::Current().screenSize = screen;
        camera->size = size;
        camera->view = view;
        camera->object().SetPosition({130, -49, -10});
        const Vec2 clicked = camera->ToGround(PixelsOf("ship").Center());
        EXPECT_LT(Distance(clicked, place), 1e-3) << size << " at " << screen.x;
      }
    }
  }
}

TEST_F(WorldPictureTest, MapsAndWhatHangsOnTheCameraAreNotShifted) {
  program.scene.Add("MapsRoot").Build("fort", [](Object& fort) {
    fort.SetPosition({0, 5});
    fort.Add<SpriteRenderer>(Square("fort"));
  });
  camera->object().Build("snow", [](Object& snow) {
    snow.SetLocalPosition({0, 5});
    snow.Add<SpriteRenderer>(Square("snow"));
  });
  EXPECT_EQ(PixelsOf("fort").Center(), (Vec2{640, 360 + 5 * 36}));
  EXPECT_EQ(PixelsOf("snow").Center(), (Vec2{640, 360 + 5 * 36}));
}

TEST_F(WorldPictureTest, ANarrowedViewCutsTheWorldOff) {
  Put("ship", {}, 20);
  camera->view = {{0.25f, 0.25f}, {0.5f, 0.5f}};
  program.RunFrame();
  EXPECT_EQ(Picture::Current().list().items()[0].clip, (Rect{{320, 180}, {640, 360}}));
}

TEST_F(WorldPictureTest, OnlyWhatTheViewMeetsIsDrawn) {
  Put("beyond", {0, 20}, 0);
  Put("flattened into view", {0, 15}, 0);
  Put("hidden", {}, 0).Get<SpriteRenderer>()->isDrawingSuppressed = true;
  Put("off", {}, 0).SetActive(false);
  EXPECT_THAT(Drawn(), testing::ElementsAre("flattened into view"));
}

}  // namespace
