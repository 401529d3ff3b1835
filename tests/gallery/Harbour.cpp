// The home port as a captain finds it.
#include <cmath>

#include "common/content/Catalogues.h"
#include "common/maps/MapGridLayout.h"
#include "common/maps/SeaWorld.h"
#include "engine/Program.h"
#include "engine/Scene.h"
#include "engine/Workers.h"
#include "gallery/Pages.h"
#include "game/sea/IsoViewDriver.h"
#include "game/sea/ships/Ship3DSpriteSet.h"
#include "game/sea/standalone/IsometricCamera.h"
#include "game/sea/standalone/ShipController.h"
#include "game/sea/standalone/WaterManager.h"
#include "game/sea/water/MapEdgeWall.h"
#include "game/sea/water/SeaFloorDecor.h"
#include "game/sea/water/SeaFloorMeshes.h"
#include "game/sea/water/SeaMapColors.h"
#include "game/sea/water/SeaShoreField.h"
#include "game/sea/water/SeaSurface3D.h"
#include "game/sea/water/SeaVisualMode.h"
#include "game/sea/water/SeaWaterStyle.h"
#include "render/FlipBook.h"
#include "render/ModelRenderer.h"

namespace {

// Seen from its middle, with the wake behind it.
void PutShip(Scene& scene, std::string_view skin, Vec2 at, int heading) {
  scene.Build(std::string(skin), [&](Object& ship) {
    ship.SetPosition(at);
    ship.Add<SpriteRenderer>(Sprites::LoadOrStandIn(fmt::format("Ships/{}#{}", skin, heading)), 20);
    ship.Build("Wake", [&](Object& wake) {
      wake.SetLayer(Scene::LayerByName("IsoGround"));
      const float angle = static_cast<float>(heading) * 22.5f * 3.14159265f / 180;
      wake.SetLocalRotation(std::atan2(std::sin(angle) / 0.6427876f, std::cos(angle)) * 57.29578f);
      wake.Add<SpriteRenderer>(Sprites::LoadOrStandIn("Effects/wake"), 19);
    });
  });
}

void ShowSeaWorld(Scene& scene, Vec2 middle) {
  ShowCharted(scene, middle);
  SeaFloorMeshes::Start(Program::Current());
  SeaSurface3D::Start(Program::Current());
}

}  // namespace

void ShowCharted(Scene& scene, Vec2 middle) {
  BuildSeaWorld(scene, Content());
  scene.Build("Main Camera", [&](Object& object) {
    object.SetPosition(middle);
    object.Add<Camera>().size = 15;
  });
  SeaWaterStyle::Start(Program::Current());
  IsoViewDriver::Start(Program::Current());
  SeaShoreField::Start(Program::Current());
}

void ShowHarbour(Scene& scene) {
  const Vec2 middle = {60, 76};
  ShowSeaWorld(scene, middle);
  PutShip(scene, "skin_12", middle + Vec2{1, -2}, 14);
  PutShip(scene, "skin_4", middle + Vec2{-9, -8}, 1);
  PutShip(scene, "npc_3", middle + Vec2{9, 6}, 9);
  PutShip(scene, "npc_17", middle + Vec2{14, -9}, 5);
}

// Between two maps whose seas have different colours.
void ShowBorder(Scene& scene) {
  ShowSeaWorld(scene, {60, 124});
  MapGridLayout::Instance()->OnLocalPlayerMapChanged(1, 1);
  SeaMapColors::Start(Program::Current());
  MapEdgeWall::Start(Program::Current());
}

// One strip of water for each style.
void ShowWaterStyles(Scene& scene) {
  constexpr int kStyles = 9;
  constexpr float kWidth = 6;
  scene.Build("Main Camera", [](Object& object) {
    auto& camera = object.Add<Camera>();
    camera.size = 15;
    camera.groundHeight = 0.6427876f;
  });
  for (int style = 0; style < kStyles; ++style) {
    const float x = (static_cast<float>(style) - kStyles / 2) * kWidth;
    scene.Build("Sea", [&](Object& object) {
      object.SetPosition({x, 0});
      object.SetLayer(Scene::LayerByName("IsoGround"));
      auto& sea = object.Add<SpriteRenderer>(Sprites::LoadOrStandIn("Sea/ocean_water"));
      sea.overlay = Sprites::LoadOrStandIn("Sea/ocean_light")->texture;
      sea.material = SeaWaterStyle::GetMaterial(style);
      sea.mode = SpriteMode::Tiled;
      sea.size = Vec2{kWidth - 0.1f, 60};
    });
    for (int ship = 0; ship < 4; ++ship)
      PutShip(scene, fmt::format("skin_{}", style + ship + 1), {x, static_cast<float>(ship) * 9 - 13},
              ship * 5);
  }
}

void ShowSeaFloor(Scene& scene) {
  ShowSeaWorld(scene, {66, 190});
  PutShip(scene, "skin_12", {67, 188}, 14);
}

// Under any other style than the realistic one.
void ShowPlainSeaFloor(Scene& scene) {
  ShowSeaFloor(scene);
  SeaFloorDecor::Start(Program::Current());
  SeaWaterStyle::Apply(2, true);
}

void ShowOldWaves(Scene& scene) {
  SeaVisualMode::Start(Program::Current());
  ShowSeaFloor(scene);
  SeaVisualMode::UseLegacySea3D(true);
}

// Water without maps, seen from its own side.
void ShowSeaOfItsOwn(Scene& scene) {
  scene.Add("Water").Add<WaterManager>();
  Object& ship = scene.Build("Ship", [](Object& made) {
    made.Build("Model", [](Object& object) {
      auto& model = object.Add<ModelRenderer>();
      const Ship3DSpriteSet& look = Ship3DSpriteSet::Of("Ships/skin_12");
      while (!model.model && look.HasLive()) {
        model.model = look.Live(false);
        Program::Current().workers.Run([] {}).Wait();
      }
      model.scale = 2 * Ship3DSpriteSet::liveScale;
      model.sortingOrder = 20;
    });
    made.Add<ShipController>();
  });
  scene.Build("Main Camera", [&](Object& camera) { camera.Add<IsometricCamera>().target = ship; });
}
