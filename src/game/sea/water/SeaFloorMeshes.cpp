#include "game/sea/water/SeaFloorMeshes.h"

#include <algorithm>
#include <cmath>

#include "base/Format.h"
#include "base/Numbers.h"
#include "engine/Program.h"
#include "engine/Scene.h"
#include "game/sea/IsoView.h"
#include "game/sea/water/SeaWaterStyle.h"
#include "render/Camera.h"

namespace {

constexpr float kScale = 0.06f, kReach = 57 * kScale;  // units for a length of 1 in the models; of each
constexpr float kCell = 2 * kReach * 0.78f;            // neighbours overlap
constexpr float kTexelsPerUnit = 16;                   // few: the water blurs what lies so deep
constexpr float kUnit = kTexelsPerUnit * kScale, kUpright = 0.7660444f;
constexpr int kPart = 10, kWidth = 12 * kPart, kHeight = 10 * kPart;  // of a picture, in texels
constexpr Vec2 kFoot = {kWidth / 2, 40};
constexpr float kBelowSea = 40;  // more than the height of any model
constexpr Color kDepth = Color::Hex(0x70807C);
constexpr float kClearest = 1, kFaintest = 0.1f;
constexpr float kBrightness = 1.45f;  // against the water

// The floor rises to banks here and there, and is too deep to be seen between them.
float BankAt(Vec2 place) {
  return SmoothStep(0.4f, 0.75f, Noise(place.x * 0.045f + 83.7f, place.y * 0.045f + 83.7f));
}

}  // namespace

void SeaFloorMeshes::Start(Program& program) {
  if (!program.showsInterface || !Models::Exists("Models3D/SeaFloor_1")) return;
  auto& made = program.scene.AddLasting<SeaFloorMeshes>("[SeaFloorMeshes]");
  IsoView::MarkGround(&made.object(), false);
}

void SeaFloorMeshes::OnCreate() {
  canvas_ = {kWidth * kSides, kHeight * kModels};
  SeaWaterStyle::Applied().Subscribe(*this, [this] { cells_.FindSeas(); });
  cells_.FindSeas();
}

Texture::Area SeaFloorMeshes::AreaOf(int model, int side) {
  return {side * kWidth, model * kHeight, kWidth, kHeight};
}

void SeaFloorMeshes::OnAfterFrame() {
  sortingLayer = SeaWaterStyle::SeaSortingLayerID();
  sortingOrder = SeaWaterStyle::SeaSortingOrder() + 1;
  queue = -1;  // below the swell
  cells_.Refresh();
  due_ = nullptr;
  for (int i = 0; i < kModels; ++i) {
    Patch& patch = patches_[static_cast<size_t>(i)];
    if (*patch.isPainted) continue;
    patch.model = Models::Load(Format("Models3D/SeaFloor_{0}", i + 1));
    if (!patch.model) continue;
    due_ = &patch;
    if (!patch.parts[0].empty()) continue;  // only its picture is still to come
    for (int side = 0; side < kSides; ++side)
      patch.parts[static_cast<size_t>(side)] = FindParts(*patch.model, side);
  }
}

Rect SeaFloorMeshes::Bounds() const {
  return SeaWaterStyle::HasSea() ? cells_.Bounds() : Rect{};
}

Transform SeaFloorMeshes::PlaceOf(int side) {
  const Vec3 ahead = Rotate({kUnit, 0}, 360.0f * static_cast<float>(side) / kSides);
  return {{-ahead.y, ahead.x}, {0, 0, kUnit}, ahead, {}};
}

// Most of a patch is bare sand, which need not be drawn.
std::vector<Rect> SeaFloorMeshes::FindParts(const Model& model, int side) {
  std::array<std::array<bool, kWidth / kPart>, kHeight / kPart> isFilled{};
  const Transform place = PlaceOf(side);
  const auto texel = [&](uint16_t index) {
    const Vec3 at = place(model.corners[index].place);
    return kFoot + Vec2{at.x, at.y * IsoView::K + at.z * kUpright};
  };
  const auto part = [](float at, size_t count) {
    return static_cast<size_t>(std::clamp(at / kPart, 0.0f, static_cast<float>(count) - 1));
  };
  for (size_t i = 0; i < model.indices.size(); i += 3) {
    const Vec2 a = texel(model.indices[i]);
    const Rect seen =
        Rect{a, a}.Including(texel(model.indices[i + 1])).Including(texel(model.indices[i + 2])).Grown(1);
    for (size_t y = part(seen.min.y, isFilled.size()); y <= part(seen.max.y, isFilled.size()); ++y)
      for (size_t x = part(seen.min.x, isFilled[y].size()); x <= part(seen.max.x, isFilled[y].size()); ++x)
        isFilled[y][x] = true;
  }
  std::vector<Rect> parts;
  for (size_t y = 0; y < isFilled.size(); ++y)
    for (size_t x = 0; x < isFilled[y].size(); ++x) {
      if (!isFilled[y][x]) continue;
      const Vec2 corner = Vec2{static_cast<float>(x), static_cast<float>(y)} * kPart;
      const bool goesOn = x > 0 && isFilled[y][x - 1];
      if (goesOn) {
        parts.back().max.x += kPart;
      } else {
        parts.push_back({corner, corner + Vec2{kPart, kPart}});
      }
    }
  return parts;
}

void SeaFloorMeshes::Paint(const Patch& patch, int side) const {
  ModelShot shot{patch.model, patch.model->Pose({}, 0), PlaceOf(side), canvas_,
                 AreaOf(static_cast<int>(&patch - patches_.data()), side)};
  shot.place.origin.z = -kBelowSea * kUnit;
  shot.foot = kFoot + Vec2{0, kBelowSea * kUnit * kUpright};
  shot.unit = kUnit;
  shot.depth = kDepth;
  shot.isPainted = patch.isPainted;
  ModelShots::Current().push_back(std::move(shot));
}

void SeaFloorMeshes::Draw(WorldPainter& painter) const {
  for (int side = 0; due_ && side < kSides; ++side) Paint(*due_, side);
  const Camera* camera = Camera::Main();
  if (!camera) return;
  painter.corners.clear();
  const float unit = painter.PixelsPerUnit().x;
  const Vec2 texel = {1.0f / static_cast<float>(canvas_.width), 1.0f / static_cast<float>(canvas_.height)};
  SeaFloorCells::Within(camera->SeenGround().Grown(kReach), kCell, [&](int32_t x, int32_t y) {
    const Vec2 middle = Vec2{static_cast<float>(x) + 0.5f, static_cast<float>(y) + 0.5f} * kCell;
    const auto pick = [&](int seed, int count) {
      return std::min(static_cast<int>(FixedChance(x, y, seed) * static_cast<float>(count)), count - 1);
    };
    const int model = pick(104, kModels);
    const float clearness = kClearest * (1 - FixedChance(x, y, 108)) * BankAt(middle);
    const Patch& patch = patches_[static_cast<size_t>(model)];
    if (clearness < kFaintest || !*patch.isPainted) return;
    const std::optional<Color> water = cells_.WaterAt(middle);
    if (!water) return;
    const float pixels = unit / kTexelsPerUnit;
    const Vec2 low = painter.WorldToPixels(middle) - kFoot * pixels;
    if (!painter.Sees(Rect::FromSize(low, Vec2{kWidth, kHeight} * pixels))) return;
    const int side = pick(105, kSides);
    const Texture::Area area = AreaOf(model, side);
    const Vec2 inCanvas = {static_cast<float>(area.x), static_cast<float>(area.y)};
    const Color color = (*water * kBrightness).WithAlpha(clearness);
    const auto corner = [&](float right, float up) -> DrawVertex {
      return {low + Vec2{right, up} * pixels, (inCanvas + Vec2{right, up}) * texel, color};
    };
    for (const Rect& part : patch.parts[static_cast<size_t>(side)]) {
      painter.corners.insert(painter.corners.end(),
                             {corner(part.min.x, part.min.y), corner(part.max.x, part.min.y),
                              corner(part.max.x, part.max.y), corner(part.min.x, part.max.y)});
    }
  });
  if (painter.corners.empty()) return;
  painter.list.Begin(painter.order, canvas_.texture, {}, {}, "sea floor");
  painter.list.AddQuads(painter.corners);
}
