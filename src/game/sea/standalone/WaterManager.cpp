#include "game/sea/standalone/WaterManager.h"

#include <algorithm>
#include <cmath>

#include "engine/Clock.h"
#include "engine/Object.h"
#include "engine/ProgramLocal.h"
#include "game/sea/IsoView.h"
#include "render/Camera.h"
#include "render/Material.h"

namespace {

const ProgramLocal<Ref<WaterManager>> latest;

}  // namespace

float WaterManager::SampleHeight(Vec2 place, float fallback) {
  const WaterManager* water = latest->Get();
  return water && water->IsRunning() ? water->GetWaveHeight(place) : fallback;
}

WaterManager::Point WaterManager::At(Vec2 rest) const {
  Point sum;
  for (const Wave* wave : {&first, &second}) {
    const Vec2 way = Rotate({1, 0}, wave->angle + (wave == &second ? first.angle : 0));
    const float phase = (Dot(way, rest) - time_ * wave->speed) * wave->number;
    sum.shift += way * (steepness * wave->amplitude * std::cos(phase));
    sum.height += wave->amplitude * std::sin(phase);
    sum.slope += way * (wave->amplitude * wave->number * std::cos(phase));
  }
  return sum;
}

// Looks for the water that has come to lie at the place.
float WaterManager::GetWaveHeight(Vec2 place) const {
  Point water = At(place);
  for (int i = 0; i < 2; ++i) water = At(place - water.shift);
  return water.height;
}

void WaterManager::OnCreate() {
  IsoView::MarkGround(&object(), false);
  water_ = Sprites::LoadOrStandIn("Sea/ocean_water");
  light_ = Sprites::LoadOrStandIn("Sea/ocean_light");
}

void WaterManager::OnEnable() {
  *latest = this;
}

void WaterManager::OnFrame() {
  time_ += Clock::Current().FrameStep();
}

Rect WaterManager::Bounds() const {
  const Vec2 middle = object().position().Flat(), half = {size / 2, size / 2};
  return {middle - half, middle + half};
}

void WaterManager::Draw(WorldPainter& painter) const {
  const Camera* camera = Camera::Main();
  if (!camera) return;
  const Rect all = Bounds(), seen = camera->SeenGround().Grown(1);
  const Vec2 low = {std::max(all.min.x, seen.min.x), std::max(all.min.y, seen.min.y)},
             high = {std::min(all.max.x, seen.max.x), std::min(all.max.y, seen.max.y)};
  const auto count = static_cast<uint32_t>(std::clamp(resolution, 2, 400));
  const Vec2 step = (high - low) / static_cast<float>(count - 1);
  if (step.x <= 0 || step.y <= 0) return;
  const float up = camera->PixelsPerUnit() * std::sqrt(1 - camera->groundHeight * camera->groundHeight);
  const Vec2 tile = water_->Size();
  painter.corners.clear();
  for (uint32_t row = 0; row < count; ++row)
    for (uint32_t column = 0; column < count; ++column) {
      const Vec2 rest = low + step * Vec2{static_cast<float>(column), static_cast<float>(row)};
      const Point water = At(rest);
      const float light = 0.8f + 0.6f * water.height + 0.7f * Dot(water.slope, {0.6f, -0.8f});
      painter.corners.push_back({painter.WorldToPixels(rest + water.shift) + Vec2{0, water.height * up},
                                 {rest.x / tile.x, rest.y / tile.y},
                                 {light, light, light, 1}});
    }
  std::vector<uint32_t> indices;
  for (uint32_t row = 0; row + 1 < count; ++row)
    for (uint32_t column = 0; column + 1 < count; ++column) {
      const uint32_t at = row * count + column, above = at + count;
      indices.insert(indices.end(), {at, at + 1, above, above, at + 1, above + 1});
    }
  painter.list.Begin(painter.order, water_->texture, {.kind = Material::Kind::Water}, {}, "water",
                     light_->texture);
  painter.list.AddTriangles(painter.corners, indices);
}
