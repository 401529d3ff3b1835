/*
 * Strews models over a grid of cells on the sea's floor and draws them as flat pictures under the
 * water. After a frame at most one view that still lacks its picture is loaded and noted in due_;
 * Draw hands it over to be painted into the shared canvas, then lays one quad for a seen cell
 * whose picture is ready. The flag isPainted is shared with that request, so a cell stays empty
 * until its picture is there. Model, side and depth come from the cell's coordinates alone, so
 * nothing about a cell has to be stored.
 */
#include "game/sea/SeaFloorMeshes.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "base/Format.h"
#include "base/Numbers.h"
#include "engine/Program.h"
#include "engine/Scene.h"
#include "game/sea/IsoView.h"
#include "game/sea/SeaWaterStyle.h"
#include "render/Camera.h"

namespace {

constexpr float kScale = 0.06f, kReach = 57 * kScale;   // units for a length of 1 in the models; of each
// The reach is 57 * 0.06 = 3.42 units, so a model may be 6.84 across, while cells lie 5.34 apart.
constexpr float kCell = 2 * kReach * 0.78f;             // neighbours overlap
constexpr float kTexelsPerUnit = 16;                    // few: the water blurs what lies so deep
constexpr int kWidth = 116, kHeight = 100, kInRow = 6;  // of a picture, in texels
constexpr Vec2 kFoot = {kWidth / 2, 40};
constexpr float kBelowSea = 40;  // more than the height of any model
constexpr Color kDepth = Color::Hex(0x70807C);
constexpr float kClearest = 1.25f;
constexpr float kBrightness = 1.45f;  // against the water

// The floor rises to banks here and there, and is too deep to be seen between them.
float Bank(Vec2 place) {
  // Noise of 0.4 or less gives no bank and 0.75 or more a full one. The small factor makes banks
  // wide: 22 units of sea are about one step of the noise.
  return SmoothStep(0.4f, 0.75f, Noise(place.x * 0.045f + 50, place.y * 0.045f + 50));
}

}  // namespace

void SeaFloorMeshes::Start(Program& program) {
  if (!program.showsInterface || !Models::Exists("Models3D/SeaFloor_1")) return;
  auto& made = program.scene.AddLasting<SeaFloorMeshes>("[SeaFloorMeshes]");
  IsoView::MarkGround(&made.object(), false);
}

void SeaFloorMeshes::OnCreate() {
  // Six rows of six pictures, 696 by 600 texels, hold just the 9 * 4 views. More models or sides
  // need more room here.
  canvas_ = {kWidth * kInRow, kHeight * kInRow};
  SeaWaterStyle::Applied().Subscribe(*this, [this] { cells_.FindSeas(); });
  cells_.FindSeas();
}

Texture::Area SeaFloorMeshes::AreaOf(int view) {
  // View 7 stands in column 1 of row 1, so its area begins at 116, 100.
  return {view % kInRow * kWidth, view / kInRow * kHeight, kWidth, kHeight};
}

void SeaFloorMeshes::OnAfterFrame() {
  sortingLayer = SeaWaterStyle::SeaSortingLayerID();
  sortingOrder = SeaWaterStyle::SeaSortingOrder() + 1;
  queue = -1;  // below the swell
  cells_.Refresh();
  due_ = -1;
  // One view a frame spreads the cost of loading and painting. A model that does not load leaves
  // due_ below zero, so the search goes on to the next view and tries this one again in the next
  // frame. View 7 is side 3 of model 2.
  for (int view = 0; view < kModels * kSides && due_ < 0; ++view) {
    View& each = views_[static_cast<size_t>(view)];
    if (*each.isPainted) continue;
    each.model = Models::Load(Format("Models3D/SeaFloor_{0}", view / kSides + 1));
    if (each.model) due_ = view;
  }
}

Rect SeaFloorMeshes::Bounds() const {
  return SeaWaterStyle::HasSea() ? cells_.Bounds() : Rect{};
}

void SeaFloorMeshes::Draw(WorldPainter& painter) const {
  // Comes before the look at the camera, so pictures get painted even while there is none.
  if (due_ >= 0) {
    const View& view = views_[static_cast<size_t>(due_)];
    const float angle = static_cast<float>(due_ % kSides) * std::numbers::pi_v<float> / 2;
    constexpr float kPixels = kTexelsPerUnit * kScale;
    const Vec3 ahead = Vec3{std::cos(angle), std::sin(angle)} * kPixels;
    ModelShot shot{view.model,
                   view.model->Pose({}, 0),
                   {{-ahead.y, ahead.x}, {0, 0, kPixels}, ahead},
                   canvas_,
                   AreaOf(due_)};
    // Sinks the model by 40 of its own lengths, 38.4 texels, which keeps it whole below zero. The
    // foot is then shifted by the same drop, shortened by the tilted view, to bring the picture
    // back to kFoot.
    shot.place.origin = {0, 0, -kBelowSea * kPixels};
    shot.foot = kFoot + Vec2{0, kBelowSea * kPixels * std::sqrt(1 - IsoView::K * IsoView::K)};
    shot.depth = kDepth;
    shot.unit = kPixels;
    shot.isPainted = view.isPainted;
    ModelShots::Current().push_back(std::move(shot));
  }
  const Camera* camera = Camera::Main();
  if (!camera) return;
  painter.corners.clear();
  const float unit = painter.PixelsPerUnit().x;
  const Vec2 texel = {1.0f / static_cast<float>(canvas_.width), 1.0f / static_cast<float>(canvas_.height)};
  // Grown by the reach, since a model whose middle lies outside the view may still show its edge
  // in it.
  SeaFloorCells::Within(camera->SeenGround().Grown(kReach), kCell, [&](int32_t x, int32_t y) {
    const Vec2 middle = Vec2{static_cast<float>(x) + 0.5f, static_cast<float>(y) + 0.5f} * kCell;
    // The same cell and seed give the same choice in each frame. A chance of 0.5 among 9 picks 4;
    // the limit keeps a chance of 1 from picking 9.
    const auto pick = [&](int seed, int count) {
      return std::min(static_cast<int>(SeaFloorCells::Chance(x, y, seed) * static_cast<float>(count)),
                      count - 1);
    };
    const int view = pick(104, kModels) * kSides + pick(105, kSides);
    // Depth runs from 0.2 to 0.6, so on a full bank clearness runs from 1.25 * 0.8 = 1 down to
    // 0.5.
    const float depth = 0.2f + 0.4f * SeaFloorCells::Chance(x, y, 108);
    const float clearness = kClearest * (1 - depth) * Bank(middle);
    if (clearness < 0.03f || !*views_[static_cast<size_t>(view)].isPainted) return;
    const std::optional<Color> water = cells_.WaterAt(middle);
    if (!water) return;
    // Puts the picture's foot, not its corner, on the middle of the cell. At 32 pixels a unit a
    // texel covers two pixels.
    const Vec2 low = painter.WorldToPixels(middle) - kFoot * (unit / kTexelsPerUnit);
    const Rect shown = Rect::FromSize(low, Vec2{kWidth, kHeight} * (unit / kTexelsPerUnit));
    if (!painter.Sees(shown)) return;
    const Texture::Area area = AreaOf(view);
    const Rect texture = Rect::FromSize(Vec2{static_cast<float>(area.x), static_cast<float>(area.y)} * texel,
                                        Vec2{kWidth, kHeight} * texel);
    const Color color = (*water * kBrightness).WithAlpha(clearness);
    painter.corners.insert(painter.corners.end(),
                           {{shown.min, texture.min, color},
                            {{shown.max.x, shown.min.y}, {texture.max.x, texture.min.y}, color},
                            {shown.max, texture.max, color},
                            {{shown.min.x, shown.max.y}, {texture.min.x, texture.max.y}, color}});
  });
  if (painter.corners.empty()) return;
  painter.list.Begin(painter.order, canvas_.texture, {}, {}, "sea floor");
  painter.list.AddQuads(painter.corners);
}
