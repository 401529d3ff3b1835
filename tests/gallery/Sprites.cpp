// Every way in which a sprite and a mesh can be drawn.
#include "engine/Scene.h"
#include "gallery/Pages.h"
#include "render/Camera.h"
#include "render/MeshRenderer.h"
#include "render/SpriteRenderer.h"

namespace {

template <class T>
T& Put(Scene& scene, Vec2 at, int order = 0) {
  Object& object = scene.Add("thing");
  object.SetPosition(at);
  T& drawable = object.Add<T>();
  drawable.sortingOrder = order;
  return drawable;
}

SpriteRenderer& PutSprite(Scene& scene, const char* picture, Vec2 at, int order = 0) {
  auto& renderer = Put<SpriteRenderer>(scene, at, order);
  renderer.sprite = Sprites::LoadOrStandIn(picture);
  return renderer;
}

}  // namespace

void ShowSprites(Scene& scene) {
  scene.Build("Main Camera", [](Object& object) {
    auto& camera = object.Add<Camera>();
    camera.size = 9;
    camera.background = Color::Hex(0x1B4C86);
  });

  // Simple: plain, mirrored, turned, tinted, brighter than painted, half gone, adding light.
  PutSprite(scene, "Ships/skin_7#1", {-14, 6});
  PutSprite(scene, "Ships/skin_7#1", {-10, 6}).mirroredX = true;
  PutSprite(scene, "Ships/skin_7#1", {-6, 6}).object().SetLocalRotation(30);
  PutSprite(scene, "Ships/skin_7#1", {-2, 6}).color = Color::Hex(0xF08080);
  PutSprite(scene, "Ships/skin_7#1", {2, 6}).color = Color{1.6f, 1.6f, 1.6f};
  PutSprite(scene, "Ships/skin_7#1", {6, 6}).color.a = 0.5f;
  PutSprite(scene, "Ships/skin_7#1", {10, 6}).material =
      std::make_shared<Material>(Material{.kind = Material::Kind::Brighten});
  PutSprite(scene, "no such picture", {14, 6});

  // Sliced, from wide to too narrow; tiled; filled.
  for (int i = 0; i < 4; ++i) {
    const float column = static_cast<float>(i);
    SpriteRenderer& plate = PutSprite(scene, "HudV2/panel", {-13 + column * 4.5f, 1});
    plate.mode = SpriteMode::Sliced;
    plate.size = Vec2{4 - column, 3};
    SpriteRenderer& bar = PutSprite(scene, "HudV2/bar_fill", {5 + column * 3, 2});
    bar.mode = SpriteMode::Filled;
    bar.size = Vec2{2.5f, 0.5f};
    bar.filled = (column + 1) / 4;
  }
  SpriteRenderer& sea = PutSprite(scene, "Sea/lagoon", {9.5f, 0});
  sea.mode = SpriteMode::Tiled;
  sea.size = Vec2{11, 1.5f};
  SpriteRenderer& chain = PutSprite(scene, "HudV2/chain_tile", {9.5f, -1.5f});
  chain.mode = SpriteMode::Tiled;
  chain.size = Vec2{11, 0.5f};

  auto& fan = Put<MeshRenderer>(scene, {5, -5});
  fan.mesh = std::make_shared<Mesh>(std::vector<DrawVertex>{{{-2, -2}, {0, 0}, Color::Hex(0xE0453A)},
                                                            {{2, -2}, {1, 0}, Color::Hex(0x3F8FC0)},
                                                            {{0, 2}, {0.5f, 1}, Color::Hex(0xF2DB99)}},
                                    std::vector<uint32_t>{0, 1, 2});
  fan.texture = Sprites::LoadOrStandIn("Sea/ocean")->texture;
}
