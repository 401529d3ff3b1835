#include "game/sea/ships/StaticModelView.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "base/Numbers.h"
#include "engine/Clock.h"
#include "engine/Scene.h"
#include "game/sea/effects/Particles.h"
#include "game/sea/ships/Ship3DSpriteSet.h"
#include "game/sea/ships/ShipSpriteController.h"
#include "render/ModelRenderer.h"
#include "render/SpriteRenderer.h"

namespace {

constexpr float kSecondsToGo = 0.35f;
constexpr ParticleKind kLight = {.picture = ParticlePicture::Ember,
                                 .life = {0.18f, 0.3f},
                                 .size = {0.9f, 1.3f},
                                 .endSize = 1.4f,
                                 .height = 0.45f,
                                 .rise = {0.5f, 1.2f},
                                 .color = {1, 0.85f, 0.45f, 0.35f}};

}  // namespace

void StaticModelView::OnCreate() {
  picture_ = Sibling<SpriteRenderer>();
  model_ = &object().GetOrAdd<ModelRenderer>();
  model_->scale = Ship3DSpriteSet::liveScale;
  model_->motion = "Open";
}

// Two at the same place stand and rock alike, any others differ.
void StaticModelView::OnEnable() {
  const Vec2 place = object().position().Flat();
  const float many = std::fabs(std::sin(12.9898f * place.x + 78.233f * place.y)) * 43758.547f;
  const float chance = many - std::floor(many);
  yaw_ = 360 * chance;
  phase_ = 50 * chance;
}

bool StaticModelView::IsSeen() const {
  return model_->IsEnabled() && model_->IsReady();
}

void StaticModelView::PlayOpen(float seconds) {
  openedAt_ = Clock::Current().GameTime();
  openFor_ = std::max(seconds, 0.2f);
  picture_->sortingOrder = ShipSpriteController::kOrder + 1;  // the ship that came for it must not hide it
}

void StaticModelView::Open() {
  const auto passed = static_cast<float>(Clock::Current().GameTime() - openedAt_);
  const float share = std::min(passed / openFor_, 1.0f), going = Clamp01((passed - openFor_) / kSecondsToGo);
  shake_ = share < 1 ? 1.5f + 5.5f * share * share : 0;
  pop_ = 0.1f * going + 0.22f * std::sin(std::numbers::pi_v<float> * going);
  fade_ = 1 - going * going;
  model_->moment = std::min(passed / (openFor_ + kSecondsToGo), 0.999f);
  if (auto* particles = scene().First<Particles>())
    particles->Emit(kLight, object().position().Flat(),
                    40 * share * fade_ * picture_->opacity * Clock::Current().FrameStep());
}

void StaticModelView::OnAfterFrame() {
  if (!model_->model && !path.empty()) model_->model = Models::Load(path);
  const bool isShown = model_->model && picture_->IsRunning() && fade_ > 0.001f;
  if (model_->IsEnabled() != isShown) model_->SetEnabled(isShown);
  picture_->isDrawingSuppressed = fade_ <= 0.001f || IsSeen();
  if (!isShown) return;
  if (openFor_ > 0) Open();

  const double now = std::fmod(Clock::Current().GameTime(), 3600);
  const float time = static_cast<float>(now) + phase_, wild = static_cast<float>(now);
  const float roll = 2.2f * std::sin(1.1f * time + 0.6f) + shake_ * std::sin(47 * wild);
  const float pitch = 1.4f * std::sin(0.8f * time) + 0.6f * shake_ * std::sin(39 * wild + 1);
  const float angle = yaw_ * std::numbers::pi_v<float> / 180;
  const Vec2 ahead = {std::cos(angle), std::sin(angle)};
  model_->turn = Transform{{-ahead.y, ahead.x, 0}, {0, 0, 1}, {ahead.x, ahead.y, 0}, {}} *
                 Transform::Turn({1, 0, 0}, pitch) * Transform::Turn({0, 0, 1}, roll);
  model_->lift = bobAmplitude * (0.7f * std::sin(1.7f * time) + 0.3f * std::sin(0.9f * time + 1.3f));
  model_->color = picture_->color.WithAlpha(picture_->color.a * fade_);
  model_->opacity = picture_->opacity;
  model_->sortingLayer = picture_->sortingLayer;
  model_->sortingOrder = picture_->sortingOrder;
  object().SetLocalScale({1 + pop_, 1 + pop_});
}
