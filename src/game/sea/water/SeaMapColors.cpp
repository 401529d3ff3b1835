#include "game/sea/water/SeaMapColors.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "base/Numbers.h"
#include "common/maps/MapGridLayout.h"
#include "common/maps/OnlineSeaMap.h"
#include "engine/Program.h"
#include "engine/ProgramLocal.h"
#include "engine/Routine.h"
#include "engine/Scene.h"
#include "engine/Workers.h"
#include "game/sea/IsoView.h"
#include "game/sea/water/SeaWaterStyle.h"

namespace {

constexpr float kMixing = 12;   // units to both sides of the edge
constexpr float kBeyond = 120;  // as far as there is water

struct Measured {
  std::optional<Later<Color>> coming;
  Color color;
};
const ProgramLocal<std::map<TexturePtr, Measured>> measured;

Color Mean(const std::vector<uint8_t>& pixels) {
  constexpr size_t kStep = 16 * 4;  // some of them are enough
  Color sum = {0, 0, 0, 0};
  for (size_t i = 0; i + 3 < pixels.size(); i += kStep) {
    const auto share = [&](size_t channel) { return static_cast<float>(pixels[i + channel]) / 255; };
    sum = {sum.r + share(0), sum.g + share(1), sum.b + share(2), sum.a + 1};
  }
  const float count = std::max(sum.a, 1.0f);
  return {sum.r / count, sum.g / count, sum.b / count, 1};
}

}  // namespace

void SeaMapColors::Start(Program& program) {
  if (!program.showsInterface) return;
  auto& made = program.scene.AddLasting<SeaMapColors>("[SeaMapColors]");
  IsoView::MarkGround(&made.object(), false);
  made.queue = 1;  // over the sea itself
}

std::optional<Color> SeaMapColors::AverageColor(const TexturePtr& water) {
  const auto [found, isNew] = measured->try_emplace(water);
  Measured& mean = found->second;
  if (isNew) mean.coming = Program::Current().workers.Run([water] { return Mean(water->ReadFile()); });
  if (mean.coming) {
    if (!mean.coming->IsDone()) return {};
    mean.color = mean.coming->Wait();
    mean.coming.reset();
  }
  return mean.color;
}

Color SeaMapColors::WaterHere() {
  constexpr Color kOpenSea = {0.12f, 0.45f, 0.7f, 1};
  const OnlineSeaMap* map = OnlineSeaMap::Instance();
  const auto* sea = map ? map->object().Get<SpriteRenderer>() : nullptr;
  return sea && sea->sprite ? AverageColor(sea->sprite->texture).value_or(kOpenSea) : kOpenSea;
}

Color SeaMapColors::SeenOnWater(Color light) {
  constexpr float kDistinct = 0.4f, kWhitest = 0.9f;
  const auto tint = [](const Color& color) {
    return Vec3{color.r, color.g, color.b} * (1 / std::max({color.r, color.g, color.b, 0.01f}));
  };
  const Vec3 own = tint(light), water = tint(WaterHere());
  const float away = std::hypot(own.x - water.x, own.y - water.y, own.z - water.z);
  return Mix(light, {1, 1, 1, light.a}, kWhitest * Clamp01(1 - away / kDistinct));
}

void SeaMapColors::OnAfterFrame() {
  OnlineSeaMap* map = OnlineSeaMap::Instance();
  sortingLayer = SeaWaterStyle::SeaSortingLayerID();
  sortingOrder = SeaWaterStyle::SeaSortingOrder();
  if (map == map_.Get()) return;
  map_ = map;
  neighbors_.clear();
  if (map) FindNeighbors(*map);
}

void SeaMapColors::FindNeighbors(const OnlineSeaMap& map) {
  const MapGridLayout* grid = MapGridLayout::Instance();
  const auto* own = map.object().Get<SpriteRenderer>();
  if (!grid || !own) return;
  for (const auto& [column, row] : {std::pair{-1, 0}, {1, 0}, {0, -1}, {0, 1}}) {
    const auto next = grid->Neighbor(map.mapNumber, map.mapLayer, column, row);
    const OnlineSeaMap* there = next ? grid->GetMap(next->mapNumber, next->mapLayer) : nullptr;
    auto* sea = there ? there->object().Get<SpriteRenderer>() : nullptr;
    if (sea && sea->sprite != own->sprite)
      neighbors_.push_back({{static_cast<float>(column), static_cast<float>(row)}, sea});
  }
}

Rect SeaMapColors::Bounds() const {
  const OnlineSeaMap* map = map_.Get();
  return map ? map->MapBounds().Grown(kBeyond) : Rect{};
}

void SeaMapColors::Draw(WorldPainter& painter) const {
  const OnlineSeaMap* map = map_.Get();
  if (!map || !SeaWaterStyle::HasSea()) return;
  const Rect bounds = map->MapBounds();
  const Vec2 half = bounds.Size() / 2;
  for (const auto& [side, neighbor] : neighbors_) {
    const SpriteRenderer* sea = neighbor.Get();
    if (!sea) continue;
    const Vec2 tile = sea->sprite->Size(), along = {side.y, side.x};
    const Vec2 edge = bounds.Center() + side * half;
    const auto corner = [&](float out, float way, float share) -> DrawVertex {
      const Vec2 at = edge + side * out + along * (half + Vec2{kBeyond, kBeyond}) * way;
      return {painter.WorldToPixels(at), {at.x / tile.x, at.y / tile.y}, Color{1, 1, 1, share} * sea->color};
    };
    painter.corners = {corner(-kMixing, -1, 0), corner(-kMixing, 1, 0), corner(kMixing, 1, 1),
                       corner(kMixing, -1, 1),  corner(kMixing, -1, 1), corner(kMixing, 1, 1),
                       corner(kBeyond, 1, 1),   corner(kBeyond, -1, 1)};
    Rect seen = {painter.corners[0].at, painter.corners[0].at};
    for (const DrawVertex& vertex : painter.corners) seen = seen.Including(vertex.at);
    if (!painter.Sees(seen)) continue;
    const MaterialPtr style = SeaWaterStyle::CurrentMaterial();
    painter.list.Begin(painter.order, sea->sprite->texture, style ? *style : Material{}, {},
                       sea->sprite->name, sea->overlay);
    painter.list.AddQuads(painter.corners);
  }
}
