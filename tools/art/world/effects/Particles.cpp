// Of these, hundreds make a burning ship or a burst of spray. They are white: each particle has its own
// colour.
#include "world/WorldSubjects.h"
#include "world/render/Canvas.h"
#include "world/render/Grain.h"

namespace {

constexpr int kSize = 64;
constexpr float kPixelsPerUnit = kSize;  // a particle of size 1 is one unit wide

// 1 inside, 0 from the rim of the picture on.
float WithinFrame(Vec2 at) {
  return 1 - SmoothStep(0.8f, 1, at.Length());
}

// A tongue that stands on its foot and leans.
float Flame(Vec2 at) {
  const float up = Clamp01((at.y + 0.9f) / 1.8f);
  const float halfWidth = 0.62f * Power(Sin(kPi * Power(up, 0.62f)), 0.8f) + 0.01f;
  const float aside = std::fabs(at.x - 0.16f * Sin(up * 4.4f) * up) / halfWidth;
  const float licks = RoughGrain(at.x * 2.1f + 7, at.y * 1.5f + 3, 0, 3) - 0.5f;
  return SmoothStep(0, 0.9f, 1.1f - aside + 0.7f * licks);
}

float Ember(Vec2 at) {
  const float distance = at.Length();
  return Clamp01(Exp(-distance * distance / 0.035f) + 0.42f * Exp(-distance * distance / 0.16f));
}

// Torn, with holes, and soft at its rim.
float Foam(Vec2 at) {
  const float torn = RoughGrain(at.x * 2.6f + 11, at.y * 2.6f + 5, 0, 3);
  return SmoothStep(0.30f, 0.62f, torn + 0.6f * (0.45f - at.Length()));
}

// Balls that have grown together, lit from the upper left. The shade is in the picture's grey.
Color SmokeAt(Vec2 at) {
  struct Ball {
    Vec2 at;
    float radius;
  };
  static constexpr Ball kBalls[] = {{{0, 0}, 0.6f},           {{-0.36f, 0.1f}, 0.44f},
                                    {{0.3f, 0.28f}, 0.46f},   {{0.32f, -0.24f}, 0.44f},
                                    {{-0.2f, -0.36f}, 0.42f}, {{-0.1f, 0.4f}, 0.4f}};
  float cover = 0, light = 0;
  for (const Ball& ball : kBalls) {
    const Vec2 out = (at - ball.at) / ball.radius;
    const float near = 1 - out.SquaredLength();
    if (near <= 0) continue;
    const float height = std::sqrt(near);
    cover = std::max(cover, SmoothStep(0, 0.55f, height));
    light = std::max(light, height * (0.62f + 0.38f * Clamp01(0.5f - 0.5f * out.x + 0.5f * out.y)));
  }
  const float grey = Mix(0.66f, 1, SmoothStep(0.25f, 0.85f, light));
  return Color{grey, grey, grey, cover * 0.9f};
}

void Save(const ArtFolder& folder, const std::string& path, const std::function<Color(Vec2)>& colour) {
  Canvas particle(kSize, kSize);
  for (int y = 0; y < kSize; ++y) {
    for (int x = 0; x < kSize; ++x) {
      const Vec2 at =
          (Vec2{static_cast<float>(x) + 0.5f, static_cast<float>(kSize - y) - 0.5f} * 2 / kSize) - Vec2{1, 1};
      const Color painted = colour(at);
      particle.At(x, y) = painted.WithAlpha(painted.a * WithinFrame(at));
    }
  }
  folder.Save(path, particle.ToPicture(), {.pixelsPerUnit = kPixelsPerUnit});
}

}  // namespace

std::vector<std::function<void()>> ParticleJobs(const ArtFolder& folder) {
  const auto white = [](float (*light)(Vec2)) {
    return [light](Vec2 at) { return Color{1, 1, 1, light(at)}; };
  };
  return {[=, &folder] {
    Save(folder, "ShipFx/FireAdditive", white(Flame));
    Save(folder, "ShipFx/EmberAdditive", white(Ember));
    Save(folder, "ShipFx/Smoke", SmokeAt);
    Save(folder, "SeaWater/WakeFoam", white(Foam));
  }};
}
