#include "game/sea/water/SeaLife.h"

#include <algorithm>
#include <cmath>

#include "base/Numbers.h"
#include "base/Random.h"
#include "common/windows/MobileControls.h"
#include "engine/Clock.h"
#include "engine/CommandLine.h"
#include "engine/Physics.h"
#include "engine/Program.h"
#include "engine/Scene.h"
#include "game/sea/effects/Particles.h"
#include "game/sea/ships/Ship3DSpriteSet.h"
#include "game/sea/water/SeaWaterStyle.h"
#include "render/Camera.h"
#include "render/ModelRenderer.h"

namespace {

constexpr const char* kModel = "Models3D/Dolphin_Live";
constexpr int kOrder = 6;                         // over islands' shores, under ships
constexpr float kLength = 1.25f, kSpeed = 1.5f;   // units, units a second
constexpr float kCruise = -0.1f, kDeep = -0.62f;  // depths
constexpr float kLeapStart = -0.12f, kHidden = -0.5f;
constexpr float kWakeTop = 0.02f, kWakeBottom = -0.17f;
constexpr Color kSea = Color::Hex(0x1F7090);

using Shade = ParticleKind::Shade;
constexpr Shade kFoamShades[] = {{0, {1, 1, 1, 0}}, {0.07f, {1, 1, 1, 0.6f}}, {1, {0.85f, 0.94f, 1, 0}}};
constexpr ParticleKind kWake = {.life = {1, 1.5f},
                                .size = {0.12f, 0.2f},
                                .endSize = 2.6f,
                                .scatter = 0.05f,
                                .speed = 0.15f,
                                .angle = {0, 6.28f},
                                .shades = kFoamShades,
                                .isUnderShips = true,
                                .isFlat = true},
                       kRipple = {.picture = ParticlePicture::Ring,
                                  .life = {0.9f, 1.3f},
                                  .size = {0.6f},
                                  .endSize = 2.4f,
                                  .shades = kFoamShades,
                                  .isUnderShips = true,
                                  .isFlat = true},
                       kSpray = {.life = {0.5f, 0.8f},
                                 .size = {0.07f, 0.14f},
                                 .endSize = 0.7f,
                                 .scatter = 0.1f,
                                 .speed = 0.7f,
                                 .height = 0.03f,
                                 .rise = {0.9f, 2},
                                 .gravity = 4.5f,
                                 .color = {0.92f, 0.97f, 1, 1}},
                       kMist = {.life = {0.45f, 0.65f},
                                .size = {0.35f, 0.55f},
                                .endSize = 1.6f,
                                .scatter = 0.1f,
                                .height = 0.1f,
                                .rise = {0.4f, 0.8f},
                                .color = {1, 1, 1, 0.4f}};

}  // namespace

SeaLife::Piece::Depth SeaLife::Piece::At(float time) const {
  if (gravity > 0) return {from + fromSpeed * time - gravity * time * time / 2, fromSpeed - gravity * time};
  const float u = Clamp01(time / seconds), uu = u * u, uuu = uu * u;
  return {from * (2 * uuu - 3 * uu + 1) + fromSpeed * seconds * (uuu - 2 * uu + u) + to * (3 * uu - 2 * uuu) +
              toSpeed * seconds * (uuu - uu),
          (from * (6 * uu - 6 * u) + to * (6 * u - 6 * uu)) / seconds + fromSpeed * (3 * uu - 4 * u + 1) +
              toSpeed * (3 * uu - 2 * u)};
}

void SeaLife::Start(Program& program) {
  if (program.commandLine.Has("-seaLife") && program.showsInterface && !MobileControls::Enabled() &&
      Models::Exists(kModel))
    program.scene.AddLasting<SeaLife>("[SeaLife]");
}

void SeaLife::OnCreate() {
  nextPod_ = Clock::Current().GameTime() + Random::Current().Range(3.0f, 30.0f);
  scene().sceneLoaded.Subscribe(*this, [this](const std::string&) { dolphins_.clear(); });
}

bool SeaLife::IsWater(Vec2 place, float radius) const {
  static const LayerMask islands = MaskOf(Scene::LayerByName("Island"));
  return !Program::Current().physics.OverlapCircle(place, radius, islands);
}

void SeaLife::OnAfterFrame() {
  constexpr float kBeyond = 9;
  const Camera* camera = Camera::Main();
  if (!camera || !SeaWaterStyle::HasSea()) return;
  const Rect near = camera->SeenGround().Grown(kBeyond);
  std::erase_if(dolphins_, [&](const Dolphin& dolphin) {
    const bool isGone = !dolphin.body || !near.Contains(dolphin.place);
    if (isGone && dolphin.body) dolphin.body->Destroy();
    return isGone;
  });
  const double now = Clock::Current().GameTime();
  if (now >= nextPod_) {
    const bool isAwaited = !dolphins_.empty() || SpawnPod(*camera);
    nextPod_ = now + (isAwaited ? Random::Current().Range(90.0f, 200.0f) : 5);
  }
  for (Dolphin& dolphin : dolphins_) Swim(dolphin, Clock::Current().FrameStep());
}

// One to three, the others behind the first, to its left and right.
bool SeaLife::SpawnPod(const Camera& camera) {
  constexpr int kTries = 25;
  Random& random = Random::Current();
  const Rect view = camera.SeenGround().Grown(3);
  for (int i = 0; i < kTries; ++i) {
    const Vec2 place = {random.Range(view.min.x, view.max.x), random.Range(view.min.y, view.max.y)};
    if (Distance(place, view.Center()) < 2.5f || !IsWater(place, 1.8f)) continue;
    const float heading = random.Range(0.0f, 360.0f), mood = random.Range(0.0f, 100.0f);
    const Vec2 ahead = Rotate({1, 0}, heading), aside = {ahead.y, -ahead.x};
    const int count = random.Chance(0.5f) ? 1 : random.Whole(2, 4);
    for (int member = 0; member < count; ++member) {
      const float back = member == 0 ? 0 : random.Range(0.8f, 2.0f),
                  side = member == 0 ? 0 : (member % 2 ? 1.0f : -1.0f) * random.Range(0.6f, 1.3f);
      Object& body = scene().Build("Dolphin", [](Object& made) {
        auto& model = made.Add<ModelRenderer>();
        model.model = Models::Load(kModel);
        model.motion = "Swim";
        model.sortingOrder = kOrder;
        model.scale = Ship3DSpriteSet::liveScale * Random::Current().Range(0.9f, 1.1f);
        model.depth = kSea;
      });
      dolphins_.push_back({.body = body,
                           .place = place - ahead * back + aside * side,
                           .heading = heading + random.Range(-6.0f, 6.0f),
                           .speed = kSpeed * random.Range(0.92f, 1.08f),
                           .mood = mood + random.Unit(),
                           .plan = {{random.Range(0.2f, 1.6f), kDeep, 0, -0.66f, 0},
                                    {random.Range(0.9f, 1.2f), -0.66f, 0, kCruise, 0}},
                           .depth = {kDeep, 0}});
    }
    return true;
  }
  return false;
}

void SeaLife::Plan(Dolphin& dolphin) {
  Random& random = Random::Current();
  const auto add = [&](float to, float toSpeed, float seconds) {
    const Piece::Depth from =
        dolphin.plan.empty() ? dolphin.depth : dolphin.plan.back().At(dolphin.plan.back().seconds);
    dolphin.plan.push_back({seconds, from.rise, from.speed, to, toSpeed});
  };
  const float chance = random.Unit();
  if (chance < 0.45f) {
    for (int i = random.Whole(2, 5); i > 0; --i)
      add(kCruise + random.Range(-0.025f, 0.02f), 0, random.Range(0.8f, 1.25f));
  } else if (chance < 0.7f) {  // comes up to breathe
    add(random.Range(-0.04f, 0), 0, random.Range(0.6f, 0.8f));
    add(kCruise, 0, random.Range(0.7f, 0.9f));
  } else if (chance < 0.88f) {  // dives
    const float deep = kDeep + random.Range(-0.05f, 0.05f);
    add(deep, 0, random.Range(0.8f, 1));
    add(deep - 0.05f, 0, random.Range(1.2f, 3.2f));
    add(kCruise, 0, random.Range(0.9f, 1.2f));
  } else {  // leaps
    const float height = random.Range(0.12f, 0.3f) - kLeapStart, seconds = random.Range(0.75f, 0.95f),
                speed = 4 * height / seconds;
    add(-0.4f, 0, 0.6f);
    add(kLeapStart, speed, 0.35f);
    dolphin.plan.push_back({seconds, kLeapStart, speed, kLeapStart, -speed, 2 * speed / seconds});
    add(-0.45f, 0, 0.55f);
    add(kCruise, 0, 0.9f);
  }
}

void SeaLife::Swim(Dolphin& dolphin, float step) {
  const double now = Clock::Current().GameTime();
  const auto wish =
      static_cast<float>(25 * std::sin(now * 0.5 + dolphin.mood) * std::sin(now * 0.19 + dolphin.mood));
  dolphin.turn += Clamp01(step * 0.6f) * (wish - dolphin.turn);
  if (!IsWater(dolphin.place + Rotate({1, 0}, dolphin.heading) * 2.2f, 0.6f))
    dolphin.turn += Clamp01(step * 3) * (90 - dolphin.turn);
  dolphin.heading += dolphin.turn * step;
  const Vec2 ahead = Rotate({1, 0}, dolphin.heading), before = dolphin.place;
  dolphin.place += ahead * (dolphin.speed * step);

  for (dolphin.time += step; dolphin.plan.empty() || dolphin.time >= dolphin.plan.front().seconds;) {
    if (dolphin.plan.empty()) {
      Plan(dolphin);
      continue;
    }
    const Piece done = dolphin.plan.front();
    dolphin.depth = done.At(done.seconds);
    dolphin.time -= done.seconds;
    dolphin.plan.pop_front();
  }
  const float rose = dolphin.depth.rise;
  dolphin.depth = dolphin.plan.front().At(dolphin.time);
  const float rise = dolphin.depth.rise;
  auto* particles = scene().First<Particles>();
  if ((rose <= 0) != (rise <= 0)) Splash(dolphin, rise > 0);
  if (particles && rose < kWakeBottom && rise >= kWakeBottom) particles->Emit(kRipple, dolphin.place, 1);
  if (particles && rise > kWakeBottom && rise < kWakeTop)
    particles->Leave(kWake, {.second = 3, .unit = 16}, before, dolphin.place, step);

  dolphin.body->SetPosition(dolphin.place);
  auto& model = *dolphin.body->Get<ModelRenderer>();
  model.SetEnabled(rise > kHidden);
  if (!model.model) model.model = Models::Load(kModel);
  const float pitch =
      std::clamp(-std::atan2(dolphin.depth.speed * kLength, dolphin.speed) * 57.3f, -50.0f, 50.0f);
  model.turn = Transform{{-ahead.y, ahead.x, 0}, {0, 0, 1}, {ahead.x, ahead.y, 0}, {}} *
               Transform::Turn({1, 0, 0}, pitch) *
               Transform::Turn({0, 0, 1}, std::clamp(dolphin.turn * -0.35f, -15.0f, 15.0f));
  model.lift = rise * kLength;
  model.moment = static_cast<float>(std::fmod(now, 3600)) + dolphin.mood;
}

void SeaLife::Splash(const Dolphin& dolphin, bool leaves) {
  auto* particles = scene().First<Particles>();
  if (!particles) return;
  const float strength =
      (leaves ? 0.8f : 1.1f) * std::clamp(std::fabs(dolphin.depth.speed) / 1.8f, 0.5f, 1.3f);
  const Particles::Start start = {.scale = strength};
  particles->Emit(kRipple, dolphin.place, 1, {.scale = 1.5f * strength});
  particles->Emit(kSpray, dolphin.place, leaves ? 14 : 24, start);
  particles->Emit(kMist, dolphin.place, leaves ? 3 : 5, start);
}
