#include "game/sea/AmbientEagles.h"

#include <cmath>

#include "base/Format.h"
#include "base/Numbers.h"
#include "base/Random.h"
#include "engine/Clock.h"
#include "engine/Program.h"
#include "engine/Scene.h"
#include "game/sea/IsoView.h"
#include "game/sea/water/SeaWaterStyle.h"
#include "render/Camera.h"

namespace {

constexpr int kSkyOrder = 30'000, kShadowOrder = 4;  // over everything; on the sea
constexpr size_t kEnough = 5;                        // with more of them in view no flock comes
constexpr float kSpan = 1, kSpeed = 1.5f;            // units, units a second
constexpr int kBeat[] = {0, 1, 2, 3, 4, 3, 2, 1}, kSpread = 4;
constexpr Vec2 kShadowAway = {0.6f, -1.5f};

}  // namespace

void AmbientEagles::Start(Program& program) {
  if (!program.showsInterface || !Sprites::Exists("Eagle/eagle_0")) return;
  program.scene.AddLasting<AmbientEagles>("[AmbientEagles]").sortingOrder = kSkyOrder;
}

void AmbientEagles::OnCreate() {
  for (int i = 0; i <= kSpread; ++i) frames_.push_back(Sprites::Load(Format("Eagle/eagle_{0}", i)));
  nextFlock_ = Clock::Current().GameTime() + Random::Current().Range(6.0f, 12.0f);
  scene().sceneLoaded.Subscribe(*this, [this](const std::string&) { birds_.clear(); });
}

void AmbientEagles::OnFrame() {
  constexpr float kBeyond = 4, kLeastLife = 3;
  const Camera* camera = Camera::Main();
  if (!camera || !SeaWaterStyle::HasSea()) return;
  const double now = Clock::Current().GameTime();
  if (now >= nextFlock_ && birds_.size() <= kEnough) {
    SpawnFlock(*camera);
    nextFlock_ = now + Random::Current().Range(14.0f, 32.0f);
  }
  for (Bird& bird : birds_) Fly(bird);
  const Rect near = camera->SeenGround().Grown(kBeyond);
  std::erase_if(birds_,
                [&](const Bird& bird) { return bird.life > kLeastLife && !near.Contains(bird.place); });
}

// From one side of the view to the other; the second and third fly beside and behind the first.
void AmbientEagles::SpawnFlock(const Camera& camera) {
  constexpr float kOutside = 1.5f;
  Random& random = Random::Current();
  const Rect view = camera.SeenGround();
  const Vec2 half = view.Size() / 2;
  const int side = random.WholeInclusive(0, 3);
  const Vec2 way = Rotate({1, 0}, static_cast<float>(side) * 90);
  const float heading = static_cast<float>(side) * 90 + random.Range(-25.0f, 25.0f);
  const Vec2 across = Vec2{way.y, way.x} * half * random.Range(-0.7f, 0.7f);
  const Vec2 start = view.Center() - way * (half + Vec2{kOutside, kOutside}) + across;
  const Vec2 ahead = Rotate({1, 0}, heading), aside = {ahead.y, -ahead.x};
  const float rate = random.Range(0.9f, 1.2f), chance = random.Unit();
  const int count = chance < 0.45f ? 1 : chance < 0.8f ? 2 : 3;
  for (int i = 0; i < count; ++i) {
    const float out = (i % 2 ? 1.0f : -1.0f) * random.Range(1.1f, 1.7f), back = random.Range(0.9f, 1.6f);
    birds_.push_back({.place = i == 0 ? start : start + aside * out - ahead * back,
                      .heading = heading + random.Range(-4.0f, 4.0f),
                      .phase = 10 * random.Unit(),
                      .flapRate = rate * random.Range(0.92f, 1.08f),
                      .nextGlide = Clock::Current().GameTime() + random.Range(1.5f, 5.0f)});
  }
}

void AmbientEagles::Fly(Bird& bird) {
  constexpr float kWander = 20;  // degrees a second, at most
  Random& random = Random::Current();
  const double now = Clock::Current().GameTime();
  const float step = Clock::Current().FrameStep();
  bird.life += step;
  const double mood = now * 0.9 + bird.phase * 7;
  const auto wish = static_cast<float>(kWander * (std::sin(mood) + std::sin(mood * 0.37)) / 2);
  bird.turn += (wish - bird.turn) * Clamp01(step * 0.8f);
  bird.heading += bird.turn * step;
  if (now >= bird.nextGlide) {
    bird.glideUntil = now + random.Range(1.2f, 2.6f);
    bird.nextGlide = bird.glideUntil + random.Range(3.0f, 7.0f);
  }
  bird.place += Rotate({1, 0}, bird.heading) * (kSpeed * (now < bird.glideUntil ? 0.9f : 1) * step);
}

std::string AmbientEagles::Describe() const {
  return Format("{0} birds", birds_.size());
}

void AmbientEagles::Draw(WorldPainter& painter) const {
  const double now = Clock::Current().GameTime();
  const float unit = painter.PixelsPerUnit().x;
  const auto draw = [&](const DrawOrder& order, const Bird& bird, Vec2 away, Vec2 scale, Color color) {
    const auto beat = static_cast<size_t>((now * bird.flapRate + bird.phase) * std::size(kBeat));
    const Sprite& picture =
        *frames_[static_cast<size_t>(now < bird.glideUntil ? kSpread : kBeat[beat % std::size(kBeat)])];
    const float breath = 1 + 0.05f * static_cast<float>(std::sin(now * 0.9 + bird.phase));
    const Vec2 size = scale * (kSpan * breath * unit);
    const Vec2 at = painter.WorldToPixels(bird.place) + away * unit,
               right = IsoView::WorldToScreenVec(Rotate({1, 0}, bird.heading)).Normalized();
    const Vec2 up = {-right.y, right.x};
    if (!painter.Sees({at - size, at + size})) return;
    const Rect texture = picture.TextureArea();
    const auto corner = [&](float x, float y, Vec2 shown) -> DrawVertex {
      return {at + right * (x * size.x) + up * (y * size.y), shown, color};
    };
    painter.corners = {corner(-0.5f, -0.5f, texture.min), corner(0.5f, -0.5f, {texture.max.x, texture.min.y}),
                       corner(0.5f, 0.5f, texture.max), corner(-0.5f, 0.5f, {texture.min.x, texture.max.y})};
    painter.list.Begin(order, picture.texture, {}, {}, picture.name);
    painter.list.AddQuads(painter.corners);
  };
  DrawOrder onTheSea = painter.order;
  onTheSea.order = kShadowOrder;
  for (const Bird& bird : birds_) {
    const float cover = Clamp01(bird.life / 0.8f);
    draw(onTheSea, bird, kShadowAway, {0.9f, 0.72f}, {0, 0.05f, 0.08f, 0.22f * cover});
    draw(painter.order, bird, {}, {1, 1}, {1, 1, 1, cover});
  }
}
