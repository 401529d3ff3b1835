#include "game/sea/ClickMarker.h"

#include <algorithm>
#include <cmath>

#include "engine/Clock.h"
#include "engine/ProgramLocal.h"
#include "engine/Scene.h"
#include "render/Camera.h"
#include "render/PaintTexture.h"

namespace {

constexpr float kLifeTime = 6, kIntroTime = 0.25f, kFadeTime = 0.35f;
constexpr float kRadiusPerZoom = 0.035f, kMinRadius = 0.15f, kArriveDistance = 0.6f;
constexpr float kAlpha = 0.85f;
constexpr int kGroundOrder = 3;  // above the sea, below islands and ships

const ProgramLocal<Ref<Object>> marked;
// White with soft edges and a dark rim, which shows on pale water; 128 pixels to a unit. A hole makes it a
// ring.
SpritePtr RoundSprite(float hole) {
  constexpr int kSize = 128;
  return Sprite::Whole(
      PaintTexture(kSize, kSize,
                   [hole](float x, float y) {
                     constexpr float kOuter = 58;
                     constexpr Color kRim = Color::Hex(0x0B2038, 0.45f);
                     const float distance = std::hypot(x - kSize / 2, y - kSize / 2);
                     const float white = Clamp01(kOuter - distance) * Clamp01(distance - hole);
                     const float rim = kRim.a * Clamp01((64 - distance) / 6) *
                                       Clamp01((distance - hole + 7) / 7) * (1 - white);
                     return Mix(kRim, {}, white / std::max(white + rim, 0.001f)).WithAlpha(white + rim);
                   }),
      kSize);
}

struct MarkerPictures {
  SpritePtr ring = RoundSprite(46), dot = RoundSprite(-8);
};
const ProgramLocal<MarkerPictures> markerPictures;

}  // namespace

void ClickMarker::Show(Vec2 place, Object& ship) {
  if (Object* before = marked->Get()) before->Destroy();
  *marked = ship.scene().Build("ClickMarker", [&](Object& object) {
    object.SetPosition(place);
    object.SetLayer(Scene::LayerByName("IsoGround"));
    object.Add<ClickMarker>().follower_ = ship;
  });
}

void ClickMarker::Leave() {
  const Object* marker = marked->Get();
  if (marker && marker->Get<ClickMarker>()->fadeStart_ < 0) {
    marker->Get<ClickMarker>()->fadeStart_ = Clock::Current().GameTime();
  }
}

void ClickMarker::OnCreate() {
  startTime_ = Clock::Current().GameTime();
  const Camera* camera = Camera::Main();
  baseRadius_ = std::max(kMinRadius, (camera ? camera->size : 10) * kRadiusPerZoom);
  const auto part = [this](const char* name, const SpritePtr& picture) {
    Object& child = object().AddChild(name);
    child.SetLayer(object().layer());
    return &child.Add<SpriteRenderer>(picture, kGroundOrder);
  };
  ring_ = part("TargetRing", markerPictures->ring);
  dot_ = part("TargetDot", markerPictures->dot);
  ShowAt(1.5f, 0);
}

void ClickMarker::ShowAt(float factor, float alpha) {
  const float ring = 2 * baseRadius_ * factor, dot = 2 * baseRadius_ * 0.3f;
  ring_->object().SetLocalScale({ring, ring});
  dot_->object().SetLocalScale({dot, dot});
  ring_->color = dot_->color = {1, 1, 1, alpha * kAlpha};
}

void ClickMarker::OnFrame() {
  const double now = Clock::Current().GameTime();
  const auto age = static_cast<float>(now - startTime_);
  const bool arrived =
      follower_ && Distance(follower_->position().Flat(), object().position().Flat()) <= kArriveDistance;
  if (fadeStart_ < 0 && (arrived || !follower_ || age >= kLifeTime)) fadeStart_ = now;

  const float intro = Clamp01(age / kIntroTime);
  float seen = 1 - (1 - intro) * (1 - intro);
  float factor = 1.5f - 0.5f * seen;
  if (intro >= 1) factor += 0.05f * std::sin((age - kIntroTime) * 5);
  if (fadeStart_ >= 0) {
    const float faded = Clamp01(static_cast<float>(now - fadeStart_) / kFadeTime);
    if (faded >= 1) return object().Destroy();
    factor *= 1 - 0.4f * faded;
    seen *= 1 - faded;
  }
  ShowAt(factor, seen);
}
