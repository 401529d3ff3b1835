#include "game/sea/water/SeaSurface3D.h"

#include <cmath>

#include "base/Numbers.h"
#include "engine/Program.h"
#include "engine/Scene.h"
#include "game/platform/DisplaySettings.h"
#include "game/sea/IsoView.h"
#include "game/sea/water/SeaVisualMode.h"
#include "game/sea/water/SeaWaterStyle.h"
#include "game/sea/water/SeaWaveField.h"
#include "render/Camera.h"

namespace {

constexpr float kFinest = 0.7f;    // units; the shortest waves are three times as long
constexpr float kMostAcross = 64;  // steps; farther away one sees only the longer waves
constexpr Vec2 kSun = {-0.6f, 0.8f};

// Light that falls on the slope, shade behind it, and a breath of foam on the highest crests.
Color ShadeOf(const SeaWaveField::Wave& wave) {
  constexpr float kContrast = 0.8f, kFoamFrom = 0.42f;
  const float light = -Dot(wave.slope, kSun);
  const float foam = Clamp01((wave.height - kFoamFrom) * 2) * 0.25f;
  if (light + foam > 0) return {0.86f, 0.97f, 1, std::min(light * kContrast + foam, 0.34f)};
  return {0, 0.09f, 0.2f, std::min(-light * kContrast, 0.34f)};
}

}  // namespace

void SeaSurface3D::Start(Program& program) {
  if (!program.showsInterface) return;
  auto& made = program.scene.AddLasting<SeaSurface3D>("[SeaSurface3D]");
  IsoView::MarkGround(&made.object(), false);
}

void SeaSurface3D::OnAfterFrame() {
  const Camera* camera = Camera::Main();
  spacing_ = 0;
  if (!camera || !DisplaySettings::ShowsWaves() || !SeaWaterStyle::HasSea() ||
      SeaWaterStyle::Current() <= 0 || SeaVisualMode::Active())
    return;
  sortingLayer = SeaWaterStyle::SeaSortingLayerID();
  sortingOrder = SeaWaterStyle::SeaSortingOrder() + 1;
  const Rect view = camera->SeenGround();
  spacing_ =
      std::max(kFinest, std::exp2(std::ceil(std::log2(view.Width() / kMostAcross / kFinest))) * kFinest);
  const auto down = [this](Vec2 at) {
    return Vec2{std::floor(at.x / spacing_), std::floor(at.y / spacing_)} * spacing_;
  };
  seen_ = {down(view.min), down(view.max) + Vec2{spacing_, spacing_}};
  columns_ = static_cast<uint32_t>(std::lround(seen_.Width() / spacing_)) + 1;
  rows_ = static_cast<uint32_t>(std::lround(seen_.Height() / spacing_)) + 1;
}

void SeaSurface3D::Draw(WorldPainter& painter) const {
  if (spacing_ <= 0) return;
  painter.corners.clear();
  const Vec2 start = painter.WorldToPixels(seen_.min),
             step = painter.WorldToPixels(seen_.min + Vec2{spacing_, spacing_}) - start;
  for (uint32_t row = 0; row < rows_; ++row)
    for (uint32_t column = 0; column < columns_; ++column) {
      const Vec2 at = {static_cast<float>(column), static_cast<float>(row)};
      const auto wave = SeaWaveField::Sample(seen_.min + at * spacing_);
      painter.corners.push_back({start + step * at, {}, ShadeOf(wave.value_or(SeaWaveField::Wave{}))});
    }
  std::vector<uint32_t> indices;
  indices.reserve(size_t{6} * rows_ * columns_);
  for (uint32_t row = 0; row + 1 < rows_; ++row)
    for (uint32_t column = 0; column + 1 < columns_; ++column) {
      const uint32_t at = row * columns_ + column, above = at + columns_;
      indices.insert(indices.end(), {at, at + 1, above, above, at + 1, above + 1});
    }
  painter.list.Begin(painter.order, nullptr, {}, {}, "swell");
  painter.list.AddTriangles(painter.corners, indices);
}
