#include "game/sea/water/SeaFloorDecor.h"

#include "base/Format.h"
#include "base/Numbers.h"
#include "engine/Physics.h"
#include "engine/Program.h"
#include "engine/Scene.h"
#include "game/sea/IsoView.h"
#include "game/sea/water/SeaWaterStyle.h"
#include "render/Camera.h"
#include "render/Material.h"

namespace {

constexpr std::string_view kDecalMaterial = "SeaWater/UnderwaterDecal";
constexpr float kDecalCell = 5.5f, kDensity = 0.55f;
constexpr float kFromLand = 2.5f, kScatter = 2.6f;
constexpr float kOwnColor = 0.4f;  // the rest is the water's

struct Kind {
  const char* picture;
  float least, most;  // size
  float opacity, weight;
};
constexpr Kind kKinds[] = {{"rock_0", 0.22f, 0.52f, 0.85f, 1},       {"rock_1", 0.22f, 0.52f, 0.85f, 1},
                           {"rock_2", 0.22f, 0.52f, 0.85f, 1},       {"rock_3", 0.22f, 0.52f, 0.85f, 1},
                           {"coral_0", 0.15f, 0.3f, 0.72f, 0.8f},    {"coral_1", 0.15f, 0.3f, 0.72f, 0.8f},
                           {"coral_2", 0.15f, 0.3f, 0.72f, 0.7f},    {"weed_0", 0.2f, 0.35f, 0.7f, 0.9f},
                           {"weed_1", 0.2f, 0.35f, 0.7f, 0.9f},      {"starfish_0", 0.1f, 0.16f, 0.85f, 0.6f},
                           {"starfish_1", 0.1f, 0.16f, 0.85f, 0.5f}, {"shell_0", 0.08f, 0.13f, 0.85f, 0.6f},
                           {"shell_1", 0.08f, 0.13f, 0.85f, 0.5f},   {"urchin_0", 0.09f, 0.14f, 0.85f, 0.5f},
                           {"anchor_0", 0.22f, 0.3f, 0.75f, 0.08f}};

}  // namespace

void SeaFloorDecor::Start(Program& program) {
  if (!program.showsInterface || !Materials::Load(kDecalMaterial)) return;
  auto& made = program.scene.AddLasting<SeaFloorDecor>("[SeaFloorDecor]");
  IsoView::MarkGround(&made.object(), false);
}

void SeaFloorDecor::OnCreate() {
  for (const Kind& kind : kKinds)
    pictures_.push_back(Sprites::Load(Format("HudV2/Underwater/{0}", kind.picture)));
  const auto begin = [this] {
    cells_.clear();
    floor_.FindSeas();
  };
  SeaWaterStyle::Applied().Subscribe(*this, begin);
  begin();
}

void SeaFloorDecor::OnAfterFrame() {
  const Camera* camera = Camera::Main();
  isShown_ = camera && SeaWaterStyle::HasSea() && SeaWaterStyle::Current() != SeaWaterStyle::RealisticStyle;
  if (!isShown_) return;
  sortingLayer = SeaWaterStyle::SeaSortingLayerID();
  sortingOrder = SeaWaterStyle::SeaSortingOrder() + 1;
  queue = -1;  // below the swell
  floor_.Refresh();
  SeaFloorCells::Within(camera->SeenGround().Grown(kScatter), kDecalCell, [this](int32_t x, int32_t y) {
    if (const auto [cell, isNew] = cells_.try_emplace({x, y}); isNew) cell->second = Build(x, y);
  });
}

size_t SeaFloorDecor::PickKind(float chance) const {
  float left = 0;
  for (size_t i = 0; i < std::size(kKinds); ++i) left += pictures_[i] ? kKinds[i].weight : 0;
  left *= chance;
  size_t last = 0;
  for (size_t i = 0; i < std::size(kKinds); ++i) {
    if (!pictures_[i]) continue;
    last = i;
    if ((left -= kKinds[i].weight) <= 0) break;
  }
  return last;
}

std::vector<SeaFloorDecor::Piece> SeaFloorDecor::Build(int32_t x, int32_t y) const {
  const auto chance = [x, y](int32_t seed) { return FixedChance(x, y, seed); };
  const auto within = [&](int32_t cell, int32_t seed) {
    return (static_cast<float>(cell) + 0.2f + 0.6f * chance(seed)) * kDecalCell;
  };
  if (chance(1) > kDensity) return {};
  const Vec2 middle = {within(x, 2), within(y, 3)};
  const LayerMask islands = MaskOf(Scene::LayerByName("Island"));
  if (Program::Current().physics.OverlapCircle(middle, kFromLand, islands)) return {};
  std::vector<Piece> pieces;
  for (int32_t i = 0; i < static_cast<int32_t>(chance(4) * 4) + 1; ++i) {
    const size_t kind = PickKind(chance(10 + i));
    const Kind& look = kKinds[kind];
    const float shade = Clamp01(chance(5) + (chance(60 + i) - 0.5f) * 0.3f);
    const float light = 1 - 0.5f * shade;
    pieces.push_back({kind,
                      middle + Vec2{chance(20 + i) - 0.5f, chance(30 + i) - 0.5f} * kScatter,
                      chance(40 + i) * 360,
                      look.least + chance(50 + i) * (look.most - look.least),
                      {light, light, light, look.opacity * (1 - 0.4f * shade)}});
  }
  return pieces;
}

Rect SeaFloorDecor::Bounds() const {
  return isShown_ ? floor_.Bounds() : Rect{};
}

void SeaFloorDecor::Draw(WorldPainter& painter) const {
  const Camera* camera = Camera::Main();
  if (!isShown_ || !camera) return;
  const Material material = *Materials::Load(kDecalMaterial);
  std::vector<std::vector<DrawVertex>> corners(pictures_.size());
  SeaFloorCells::Within(camera->SeenGround().Grown(kScatter), kDecalCell, [&](int32_t x, int32_t y) {
    const auto cell = cells_.find({x, y});
    if (cell == cells_.end()) return;
    for (const Piece& piece : cell->second) {
      const std::optional<Color> water = floor_.WaterAt(piece.place);
      if (!water) continue;
      const Color color = piece.color * material.tint * Mix(*water, {1, 1, 1, 1}, kOwnColor);
      const Sprite& picture = *pictures_[piece.kind];
      const Rect shape = picture.Bounds(), texture = picture.TextureArea();
      const auto corner = [&](Vec2 at, Vec2 shown) -> DrawVertex {
        const Vec2 turned = Rotate(at * piece.size, piece.turn);
        return {painter.WorldToPixels(piece.place + turned), shown, color};
      };
      corners[piece.kind].insert(
          corners[piece.kind].end(),
          {corner(shape.min, texture.min), corner({shape.max.x, shape.min.y}, {texture.max.x, texture.min.y}),
           corner(shape.max, texture.max),
           corner({shape.min.x, shape.max.y}, {texture.min.x, texture.max.y})});
    }
  });
  for (size_t kind = 0; kind < corners.size(); ++kind) {
    if (corners[kind].empty()) continue;
    painter.list.Begin(painter.order, pictures_[kind]->texture, material, {}, pictures_[kind]->name);
    painter.list.AddQuads(corners[kind]);
  }
}
