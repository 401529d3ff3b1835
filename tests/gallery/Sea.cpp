#include <cmath>

#include "engine/Scene.h"
#include "gallery/Pages.h"
#include "render/Camera.h"
#include "render/SpriteRenderer.h"
#include "render/WorldText.h"

namespace {

SpriteRenderer& Put(Scene& scene, const char* layer, std::string_view picture, Vec2 at, int order) {
  Object& object = scene.Build(std::string(picture), [&](Object& made) {
    made.SetPosition(at);
    made.SetLayer(Scene::LayerByName(layer));
    made.Add<SpriteRenderer>(Sprites::LoadOrStandIn(picture), order);
  });
  return *object.Get<SpriteRenderer>();
}

}  // namespace

void ShowWater(Scene& scene) {
  scene.Build("Main Camera", [](Object& object) {
    auto& camera = object.Add<Camera>();
    camera.size = 15;
    camera.groundHeight = 0.6427876f;
  });
  SpriteRenderer& sea = Put(scene, "IsoGround", "Sea/ocean_water", {}, 0);
  sea.overlay = Sprites::LoadOrStandIn("Sea/ocean_light")->texture;
  sea.material = Materials::Load("SeaWater/Su_8_Gercekci");
  sea.mode = SpriteMode::Tiled;
  sea.size = Vec2{132, 132};
}

void ShowSea(Scene& scene) {
  ShowWater(scene);
  for (int i = 0; i < 100; ++i) {
    const float row = static_cast<float>(i / 10), column = static_cast<float>(i % 10);
    const Vec2 at = {(column - 4.5f) * 5.2f + std::sin(row * 2) * 1.5f,
                     (row - 4.5f) * 4.6f + std::sin(column * 3)};
    const std::string ship =
        i % 3 == 0 ? fmt::format("skin_{}", i % 15 + 1) : fmt::format("npc_{}", i % 50 + 1);
    Put(scene, "Default", fmt::format("Ships/{}#{}{}", ship, i % 7 == 3 ? "d" : "", i * 5 % 16), at, 20);
    scene.Build("Nameplate", [&](Object& object) {
      object.SetPosition(at);
      auto& name = object.Add<WorldText>();
      name.sortingOrder = 100;
      name.text = fmt::format("Kaptan Şahin {}", i + 1);
      name.style.size = 0.55f;
      name.style.bold = true;
      name.paint.outlineWidth = 0.05f;
      name.paint.outline = Color::Hex(0x050A14, 0.9f);
      name.box = {0, 5.2f};
      name.style.align.height = TextHeight::Top;
    });
  }
}
