// The home port as a captain finds it.
#include <cmath>

#include "common/content/Catalogues.h"
#include "common/maps/MapGridLayout.h"
#include "common/maps/SeaWorld.h"
#include "engine/Program.h"
#include "engine/Scene.h"
#include "gallery/Pages.h"
#include "game/sea/IsoViewDriver.h"
#include "game/sea/MapEdgeWall.h"
#include "game/sea/SeaMapColors.h"
#include "game/sea/SeaShoreField.h"
#include "game/sea/SeaWaterStyle.h"
#include "render/FlipBook.h"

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
  BuildSeaWorld(scene, Content());
  scene.Build("Main Camera", [&](Object& object) {
    object.SetPosition(middle);
    object.Add<Camera>().size = 15;
  });
  SeaWaterStyle::Start(Program::Current());
  IsoViewDriver::Start(Program::Current());
  SeaShoreField::Start(Program::Current());
}

}  // namespace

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
