#include "game/sea/water/SeaShoreField.h"

#include <algorithm>
#include <cmath>

#include "base/Numbers.h"
#include "engine/Physics.h"
#include "engine/Program.h"
#include "engine/Scene.h"
#include "engine/Workers.h"
#include "game/sea/IsoView.h"
#include "game/sea/water/SeaWaterStyle.h"
#include "render/Camera.h"

namespace {

constexpr float kSurfReach = 3;          // units, as far as the island's picture shows shallows
constexpr float kSurfTexelsPerUnit = 4;  // the shader counts on it
constexpr int kSurfPart = 6;             // texels; what has no surf is not drawn
constexpr float kAhead = 12;             // units out of view, where an island's turn comes

float DistanceToLine(Vec2 point, Vec2 from, Vec2 to) {
  const Vec2 line = to - from;
  const float along = Clamp01(Dot(point - from, line) / std::max(Dot(line, line), 1e-9f));
  return Distance(point, from + line * along);
}

// Below 0 on land.
float DistanceToShore(Vec2 point, const std::vector<Vec2>& outline) {
  float nearest = INFINITY;
  bool isLand = false;
  for (size_t i = 0; i < outline.size(); ++i) {
    const Vec2 a = outline[i], b = outline[(i + 1) % outline.size()];
    nearest = std::min(nearest, DistanceToLine(point, a, b));
    if ((a.y > point.y) != (b.y > point.y) && point.x < a.x + (b.x - a.x) * (point.y - a.y) / (b.y - a.y))
      isLand = !isLand;
  }
  return isLand ? -nearest : nearest;
}

}  // namespace

SeaShoreField::Field SeaShoreField::Measure(const std::vector<Vec2>& outline, const Rect& area) {
  const auto texels = [](float units) { return std::max(static_cast<int>(units * kSurfTexelsPerUnit), 1); };
  Field field{texels(area.Width()), texels(area.Height()), {}, {}};
  const Vec2 share = {1 / static_cast<float>(field.width), 1 / static_cast<float>(field.height)};
  const auto corner = [share](int x, int y) {
    return Vec2{static_cast<float>(x), static_cast<float>(y)} * share;
  };
  for (int y = 0; y < field.height; ++y)
    for (int x = 0; x < field.width; ++x) {
      const Vec2 at = area.min + area.Size() * (corner(x, y) + share / 2);
      field.distances.push_back(
          static_cast<uint8_t>(255 * Clamp01(DistanceToShore(at, outline) / kSurfReach)));
    }
  // Or a texel beside it has, which blends into it.
  const auto hasSurf = [&field](int fromX, int fromY, int toX, int toY) {
    for (int y = std::max(fromY - 1, 0); y < std::min(toY + 1, field.height); ++y)
      for (int x = std::max(fromX - 1, 0); x < std::min(toX + 1, field.width); ++x) {
        const uint8_t distance = field.distances[static_cast<size_t>(y * field.width + x)];
        if (distance > 0 && distance < 255) return true;
      }
    return false;
  };
  for (int y = 0; y < field.height; y += kSurfPart)
    for (int x = 0; x < field.width; x += kSurfPart) {
      const int right = std::min(x + kSurfPart, field.width), top = std::min(y + kSurfPart, field.height);
      if (hasSurf(x, y, right, top)) field.surf.push_back({corner(x, y), corner(right, top)});
    }
  return field;
}

void SeaShoreField::Start(Program& program) {
  if (!program.showsInterface) return;
  auto& made = program.scene.AddLasting<SeaShoreField>("[SeaShoreField]");
  IsoView::MarkGround(&made.object(), false);
}

void SeaShoreField::OnCreate() {
  queue = 1;  // over the island's own shallows
  SeaWaterStyle::Applied().Subscribe(*this, [this] { FindIslands(); });
  FindIslands();
}

void SeaShoreField::FindIslands() {
  islands_.clear();
  for (SpriteRenderer* picture : Scene::Current().All<SpriteRenderer>()) {
    if (picture->object().layer() != Scene::LayerByName("Island") ||
        !picture->object().Get<PolygonCollider>())
      continue;
    islands_.push_back({picture, {}, {}, {}});
    sortingLayer = picture->sortingLayer;
    sortingOrder = picture->sortingOrder;
  }
}

void SeaShoreField::OnAfterFrame() {
  const Camera* camera = Camera::Main();
  if (!camera) return;
  const Rect near = camera->SeenGround().Grown(kAhead);
  for (Island& island : islands_) {
    const SpriteRenderer* picture = island.picture.Get();
    if (!picture || island.distances || !picture->Bounds().Overlaps(near)) continue;
    if (!island.measuring) {
      island.measuring =
          Program::Current().workers.Run([outline = picture->object().Get<PolygonCollider>()->outline(),
                                          area = picture->LocalBounds()] { return Measure(outline, area); });
    } else if (island.measuring->IsDone()) {
      Field field = island.measuring->Wait();
      island.distances = std::make_shared<Texture>(field.width, field.height, std::move(field.distances),
                                                   Texture::Look{.kind = Texture::Kind::Distance});
      island.surf = std::move(field.surf);
      island.measuring.reset();
    }
  }
}

void SeaShoreField::Draw(WorldPainter& painter) const {
  for (const Island& island : islands_) {
    const SpriteRenderer* picture = island.picture.Get();
    if (!picture || !island.distances || !picture->IsRunning()) continue;
    const Rect area = picture->Bounds();
    const Rect shown = {painter.WorldToPixels(area.min), painter.WorldToPixels(area.max)};
    if (!painter.Sees(shown)) continue;
    painter.corners.clear();
    const auto corner = [&](float x, float y) -> DrawVertex {
      return {shown.min + shown.Size() * Vec2{x, y}, {x, y}, {1, 1, 1, picture->color.a}};
    };
    for (const Rect& part : island.surf) {
      const Vec2 low = part.min, high = part.max;
      if (!painter.Sees({corner(low.x, low.y).at, corner(high.x, high.y).at})) continue;
      painter.corners.insert(painter.corners.end(), {corner(low.x, low.y), corner(high.x, low.y),
                                                     corner(high.x, high.y), corner(low.x, high.y)});
    }
    painter.list.Begin(painter.order, island.distances, {.kind = Material::Kind::Surf}, {}, "surf",
                       picture->sprite->texture);
    painter.list.AddQuads(painter.corners);
  }
}
