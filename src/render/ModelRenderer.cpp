#include "render/ModelRenderer.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/Clock.h"
#include "engine/Object.h"
#include "engine/ProgramLocal.h"
#include "render/Camera.h"
#include "render/ModelShot.h"

namespace {

constexpr int kCellSide = 256, kCellsInRow = 8, kCells = kCellsInRow * kCellsInRow;
constexpr float kElevation = 40, kGroundHeight = 0.6427876f, kUprightHeight = 0.7660444f;
// In pixels: what nobody sees, and what must not wait.
constexpr float kUnseen = 0.35f, kPlain = 1.5f;
constexpr double kSecondsBetween = 1.0 / 20;
constexpr double kSecondsBetweenRounds = 1.0 / 40;
constexpr int kMostInRound = 20;
constexpr double kNobody = 1e18;

// The canvas that all models of a program share.
struct SharedCanvas {
  ModelCanvas canvas{kCellSide * kCellsInRow, kCellSide* kCellsInRow};
  std::vector<std::weak_ptr<ModelCell>> cells{kCells};
  double round = -1;  // when the latest began
  int painted = 0;
  // When those were painted last who waited longest, in this round and in the one before.
  double longest = kNobody, longestBefore = kNobody;

  // Not in every frame: a software renderer stops for each round of painting, whatever its size. Where there
  // are too many for one round, whoever waits longest goes first.
  bool MayPaint(double paintedAt) {
    const double now = Clock::Current().RealTime();
    if (now != round) {
      if (now - round < kSecondsBetweenRounds) return false;
      round = now;
      painted = 0;
      longestBefore = std::exchange(longest, kNobody);
    }
    const bool isDue = paintedAt <= longestBefore && painted < kMostInRound;
    if (isDue)
      ++painted;
    else
      longest = std::min(longest, paintedAt);
    return isDue;
  }
};
const ProgramLocal<SharedCanvas> canvases;

}  // namespace

class ModelCell {
 public:
  explicit ModelCell(int number) : x(number % kCellsInRow * kCellSide), y(number / kCellsInRow * kCellSide) {}
  // Null while all are taken.
  static std::shared_ptr<ModelCell> Take() {
    auto& cells = canvases->cells;
    const auto free =
        std::find_if(cells.begin(), cells.end(), [](const auto& cell) { return cell.expired(); });
    if (free == cells.end()) return nullptr;
    auto cell = std::make_shared<ModelCell>(static_cast<int>(free - cells.begin()));
    *free = cell;
    return cell;
  }
  const int x, y;
};

bool ModelRenderer::IsReady() const {
  return isPainted_ && *isPainted_;
}

void ModelRenderer::OnDisable() {
  cell_.reset();
  isPainted_.reset();
}

Rect ModelRenderer::Frame() const {
  if (!model) return {};
  const Vec3 low = model->bounds.min, high = model->bounds.max;
  const float side = std::max(-low.x, high.x), ahead = std::max(-low.z, high.z),
              reach = std::sqrt(side * side + ahead * ahead) + 3;
  // Whatever stands at one end may be the farthest or not.
  const float top = high.y * kUprightHeight, far = reach * kGroundHeight;
  return {
      Vec2{-reach, -reach * kGroundHeight} * scale,
      Vec2{std::max(reach, high.y * 0.5f), std::max(top + far / 2, far + top / 2)} * scale + Vec2{0, lift}};
}

float ModelRenderer::Difference(const Look& a, const Look& b) {
  if (a.model != b.model) return 1e6f;
  const float reach = b.model->bounds.max.z, height = b.model->bounds.max.y,
              pixels = b.pixelsPerUnit * b.scale;
  const float turned = (a.turn.z - b.turn.z).Length() * reach + (a.turn.y - b.turn.y).Length() * height;
  const float moved = std::fabs(a.moment - b.moment) + std::fabs(a.gesture.moment - b.gesture.moment) +
                      std::fabs(a.gesture.share - b.gesture.share);
  return (turned + moved * 2 * reach) * pixels + std::fabs(a.lift - b.lift) * b.pixelsPerUnit +
         std::fabs(a.pixelsPerUnit * a.scale / pixels - 1) * reach * pixels * 0.25f;
}

void ModelRenderer::OnAfterFrame() {
  isDue_ = false;
  if (opacity <= 0) return OnDisable();  // others need the room on the canvas
  const Camera* camera = Camera::Main();
  if (!camera || !model) return;
  const Rect seen = camera->UprightPlacement(object().position().Flat()).Around(Bounds());
  if (!seen.Overlaps(camera->PixelView())) return;
  if (!cell_ && !(cell_ = ModelCell::Take())) return;
  const Look now{model, turn, moment, scale, lift, camera->PixelsPerUnit(), gesture};
  const float difference = Difference(painted_, now);
  const double time = Clock::Current().RealTime();
  if (IsReady() && (difference < kUnseen || (difference < kPlain && time - paintedAt_ < kSecondsBetween)))
    return;
  if (!canvases->MayPaint(paintedAt_)) return;
  isDue_ = true;
  paintedAt_ = time;
  if (!isPainted_ || painted_.model != model) isPainted_ = std::make_shared<bool>(false);
  painted_ = now;
  frame_ = Frame();
  const float side = std::max(frame_.Width(), frame_.Height());
  const float fitting = std::min(now.pixelsPerUnit, (kCellSide - 2) / side);
  area_ = {cell_->x, cell_->y, std::min(kCellSide, static_cast<int>(std::ceil(frame_.Width() * fitting)) + 1),
           std::min(kCellSide, static_cast<int>(std::ceil(frame_.Height() * fitting)) + 1)};
  frame_.max = frame_.min + Vec2{static_cast<float>(area_.width), static_cast<float>(area_.height)} / fitting;
}

Rect ModelRenderer::Bounds() const {
  return PlacementOf(object()).Around(Frame());
}

void ModelRenderer::Draw(WorldPainter& painter) const {
  if (!cell_ || !isPainted_) return;
  const ModelCanvas& canvas = canvases->canvas;
  const float unit = static_cast<float>(area_.width) / frame_.Width();
  if (isDue_) {
    ModelShot shot{painted_.model, painted_.model->Pose(motion, painted_.moment, painted_.gesture),
                   painted_.turn, canvas, area_};
    const float pixels = unit * painted_.scale;
    shot.place = {painted_.turn.x * pixels,
                  painted_.turn.y * pixels,
                  painted_.turn.z * pixels,
                  {0, 0, painted_.lift * unit}};
    shot.foot = -frame_.min * unit;
    shot.elevation = kElevation;
    shot.unit = pixels;
    shot.depth = depth;
    shot.isPainted = isPainted_;
    ModelShots::Current().push_back(std::move(shot));
  }
  if (!*isPainted_ || color.a <= 0) return;
  constexpr Vec2 texel = {1.0f / (kCellSide * kCellsInRow), 1.0f / (kCellSide * kCellsInRow)};
  const Vec2 corner = Vec2{static_cast<float>(area_.x), static_cast<float>(area_.y)} * texel;
  // Beyond the last row and column, which are empty, may lie what is left of a larger picture.
  const Vec2 size = {static_cast<float>(area_.width - 1), static_cast<float>(area_.height - 1)};
  const Rect texture = Rect::FromSize(corner, size * texel), frame = Rect::FromSize(frame_.min, size / unit);
  const DrawVertex corners[] = {
      {painter.toPixels(frame.min), texture.min, color},
      {painter.toPixels({frame.max.x, frame.min.y}), {texture.max.x, texture.min.y}, color},
      {painter.toPixels(frame.max), texture.max, color},
      {painter.toPixels({frame.min.x, frame.max.y}), {texture.min.x, texture.max.y}, color}};
  painter.list.Begin(painter.order, canvas.texture, {}, {}, object().name());
  painter.list.AddQuads(corners);
}

std::string ModelRenderer::Describe() const {
  return model ? "a model" : "no model";
}
