#include "game/sea/water/MapEdgeWall.h"

#include <cmath>
#include <numbers>

#include "common/content/Catalogue.h"
#include "common/maps/MapCharts.h"
#include "common/maps/MapGridLayout.h"
#include "common/maps/OnlineSeaMap.h"
#include "engine/Program.h"
#include "engine/Scene.h"
#include "game/sea/IsoView.h"
#include "game/sea/water/SeaWaterStyle.h"
#include "net/Network.h"
#include "render/Camera.h"

namespace {

constexpr std::string_view kWallMaterial = "SeaWater/MapEdgeWall", kCloneName = "MapEdgeSeaExtension";
constexpr float kOuterExtent = 120;   // how far water and mist reach beyond the edge
constexpr float kInteriorMargin = 3;  // a view that keeps this distance from the edge shows none of it
constexpr float kNarrowestMap = 10;
constexpr int kMistOrder = 6;    // above the sea and the islands of other maps, below all that floats
constexpr float kMistTile = 40;  // units

// How thick the mist is at a distance from the edge.
struct Bank {
  float distance, thickness;
};
constexpr Bank kBanks[] = {{-1.5f, 0},  {1, 0.13f}, {6, 0.36f},       {14, 0.60f},
                           {28, 0.88f}, {48, 1},    {kOuterExtent, 1}};

// Frames round the map, with corners as round as they are far from it.
std::shared_ptr<const Mesh> MistAround(const Rect& map) {
  constexpr uint32_t kCornerPoints = 7, kRound = 4 * kCornerPoints;
  const Vec2 half = map.Size() * 0.5f;
  std::vector<DrawVertex> vertices;
  std::vector<uint32_t> indices;
  for (const Bank& bank : kBanks) {
    const float radius = std::max(bank.distance, 0.0f), inset = std::min(bank.distance, 0.0f);
    for (uint32_t i = 0; i < kRound; ++i) {
      const uint32_t corner = i / kCornerPoints;
      const float turn =
          static_cast<float>(i % kCornerPoints) / (kCornerPoints - 1) + static_cast<float>(corner);
      const float angle = turn * std::numbers::pi_v<float> / 2;
      const Vec2 side = {corner == 0 || corner == 3 ? 1.0f : -1.0f, corner < 2 ? 1.0f : -1.0f};
      const Vec2 at = side * (half + Vec2{inset, inset}) + Vec2{std::cos(angle), std::sin(angle)} * radius;
      vertices.push_back({at, (map.Center() + at) / kMistTile, {1, 1, 1, bank.thickness}});
    }
  }
  for (uint32_t frame = 0; frame + 1 < std::size(kBanks); ++frame) {
    for (uint32_t i = 0; i < kRound; ++i) {
      const uint32_t inner = frame * kRound + i, innerNext = frame * kRound + (i + 1) % kRound;
      indices.insert(indices.end(),
                     {inner, inner + kRound, innerNext, innerNext, inner + kRound, innerNext + kRound});
    }
  }
  return std::make_shared<Mesh>(std::move(vertices), std::move(indices));
}

}  // namespace

void MapEdgeWall::Start(Program& program) {
  if (!program.showsInterface || !Materials::Load(kWallMaterial)) return;
  program.scene.AddLasting<MapEdgeWall>("[MapEdgeWall]");
}

bool MapEdgeWall::IsVisible() {
  return SeaWaterStyle::HasSea() && Materials::Load(kWallMaterial);
}

bool MapEdgeWall::IsClone(const SpriteRenderer& sea) {
  return sea.object().name() == kCloneName;
}

TexturePtr MapEdgeWall::MistHere() {
  const OnlineSeaMap* map = OnlineSeaMap::Instance();
  if (!map) return nullptr;
  for (const MapDefinition& definition : ContentOf<std::vector<MapDefinition>>()) {
    if (definition.mapNumber != map->mapNumber || definition.mapLayer != map->mapLayer) continue;
    if (const SpritePtr mist = Sprites::Load("Sea/" + definition.biome + "_mist")) return mist->texture;
  }
  return nullptr;
}

void MapEdgeWall::OnCreate() {
  const auto part = [this](std::string_view name) -> Object& {
    Object& child = object().AddChild(std::string(name));
    IsoView::MarkGround(&child, false);
    return child;
  };
  mist_ = &part("MapEdgeWallQuad").Add<MeshRenderer>();
  mist_->material = *Materials::Load(kWallMaterial);
  for (SpriteRenderer*& strip : strips_) {
    strip = &part(kCloneName).Add<SpriteRenderer>();
    strip->mode = SpriteMode::Tiled;
  }
  Show(false);
}

void MapEdgeWall::Show(bool shown) {
  mist_->SetEnabled(shown);
  for (SpriteRenderer* strip : strips_) strip->SetEnabled(shown);
}

void MapEdgeWall::OnAfterFrame() {
  const OnlineSeaMap* map = OnlineSeaMap::Instance();
  SpriteRenderer* sea = map ? map->object().Get<SpriteRenderer>() : nullptr;
  const Camera* camera = Camera::Main();
  const NetworkIdentity* player = Network::Current().localPlayer();
  const Rect bounds = MapGridLayout::BoundsAround(player ? &player->object() : nullptr);
  if (!sea || !camera || !SeaWaterStyle::HasSea() || bounds.Width() <= kNarrowestMap) return Show(false);
  const Rect seen = camera->SeenGround(), interior = bounds.Grown(-kInteriorMargin);
  const bool isInside = interior.Contains(seen.min) && interior.Contains(seen.max);
  Show(!isInside);
  if (isInside) return;
  if (!(bounds == lastBounds_) || sea != sea_.Get()) {
    LayOut(bounds, *sea);
    mist_->texture = MistHere();
  }
  for (SpriteRenderer* strip : strips_) {
    strip->material = sea->material;
    strip->color = sea->color;
  }
}

void MapEdgeWall::LayOut(const Rect& map, SpriteRenderer& sea) {
  lastBounds_ = map;
  sea_ = sea;
  const float depth = sea.object().position().z;
  mist_->object().SetPosition({map.Center(), depth});
  mist_->mesh = MistAround(map);
  mist_->sortingLayer = sea.sortingLayer;
  mist_->sortingOrder = sea.sortingOrder + kMistOrder;

  const Rect all = map.Grown(kOuterExtent);
  const Rect areas[] = {{{all.min.x, map.max.y}, all.max},
                        {all.min, {all.max.x, map.min.y}},
                        {{all.min.x, map.min.y}, {map.min.x, map.max.y}},
                        {{map.max.x, map.min.y}, {all.max.x, map.max.y}}};
  for (size_t i = 0; i < strips_.size(); ++i) {
    SpriteRenderer& strip = *strips_[i];
    strip.object().SetPosition({areas[i].Center(), depth});
    strip.size = areas[i].Size();
    strip.sprite = sea.sprite;
    strip.overlay = sea.overlay;
    strip.sortingLayer = sea.sortingLayer;
    strip.sortingOrder = sea.sortingOrder - 1;
  }
}
