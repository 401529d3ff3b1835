// The open sea: one tile of 21 units for each biome, without a seam. All biomes share the waves and differ in
// colour.
#include "world/WorldSubjects.h"
#include "world/render/Canvas.h"
#include "world/render/Grain.h"

namespace {

constexpr int kTile = 512;

struct SeaLook {
  std::string name;
  Color deep, body, lit, crest, foam;
  float foaming = 1, glinting = 1, contrast = 1, crests = 1;  // how much of each
  float misting = 1;  // how far the mist outshines the water; little where the foam glows
};
JSON_RECORD(SeaLook, name, deep, body, lit, crest, foam, foaming, glinting, contrast, crests, misting)

// A wave that fits the tile: whole numbers of crests across and down.
struct Wave {
  float across, down, height, phase;
  float Length() const { return ::Length(across, down); }
};

// `count` waves with `fewest` to `most` crests on the tile, which run around `direction`. Together they are
// as high as one wave of height 1.4, whatever their number.
std::vector<Wave> Waves(int count, float fewest, float most, float direction, float spread, int seed) {
  std::vector<Wave> waves;
  float power = 0;
  for (int i = 0; i < count; ++i) {
    const float crests = fewest * Power(most / fewest, (static_cast<float>(i) + Chance(seed, i, 1)) /
                                                           static_cast<float>(count));
    const float angle = direction + spread * (Chance(seed, i, 2) + Chance(seed, i, 3) - 1);
    Wave wave{std::nearbyint(crests * Cos(angle)), std::nearbyint(crests * Sin(angle)), 0,
              Chance(seed, i, 4) * 2 * kPi};
    if (wave.across == 0 && wave.down == 0) wave.across = 1;
    wave.height = 1 / Power(wave.Length(), 0.9f);
    power += wave.height * wave.height * 0.5f;
    waves.push_back(wave);
  }
  for (Wave& wave : waves) wave.height /= std::sqrt(power);
  return waves;
}

// Where a point of the water goes when waves pass: towards their crests, which makes these sharp and the
// troughs wide.
Vec2 Pulled(Vec2 point, const std::vector<Wave>& waves, float strength) {
  Vec2 pull;
  for (const Wave& wave : waves) {
    const float length = wave.Length();
    const float sine =
        Sin(wave.across * point.x + wave.down * point.y + wave.phase) * wave.height / (length * length);
    pull += Vec2{wave.across, wave.down} * sine;
  }
  return point + pull * strength;
}

struct Water {
  float height = 0;
  Vec2 slope;
};
Water At(Vec2 point, const std::vector<Wave>& waves, float steepness = 0) {
  Water water;
  for (const Wave& wave : waves) {
    const float angle = wave.across * point.x + wave.down * point.y + wave.phase;
    water.height += wave.height * Cos(angle);
    if (steepness > 0) water.slope += Vec2{wave.across, wave.down} * (-wave.height * Sin(angle) * steepness);
  }
  return water;
}

// What every biome needs to know of a point.
struct SeaPoint {
  float swell, chop, ripple;
  float liveliness;  // lively patches lie between quiet ones
  float relief;      // how bright the body of the water is
};

// The mean around each point of a tile, in a square of twice the reach.
std::vector<float> Around(const std::vector<float>& tile, int reach) {
  const auto along = [reach](const std::vector<float>& from, int step, int lineStep) {
    std::vector<float> means(from.size());
    const auto at = [&](int line, int i) {
      return static_cast<size_t>(line * lineStep + (i + kTile) % kTile * step);
    };
    for (int line = 0; line < kTile; ++line) {
      float sum = 0;
      for (int i = -reach; i < reach; ++i) sum += from[at(line, i)];
      for (int i = 0; i < kTile; ++i) {
        means[at(line, i)] = sum / static_cast<float>(2 * reach);
        sum += from[at(line, i + reach)] - from[at(line, i - reach)];
      }
    }
    return means;
  };
  return along(along(tile, 1, kTile), kTile, 1);
}

// A dark or bright patch would be recognised in every repeat of the tile. The game adds patches that do not
// repeat.
void EvenOut(std::vector<SeaPoint>& surface) {
  std::vector<float> relief;
  for (const SeaPoint& point : surface) relief.push_back(point.relief);
  const std::vector<float> patches = Around(Around(relief, 22), 22);
  for (size_t i = 0; i < surface.size(); ++i) surface[i].relief = 1.3f * (relief[i] - 0.8f * patches[i]);
}

std::vector<SeaPoint> SeaSurface() {
  constexpr float kWind = -0.55f;  // to the right and towards the viewer
  const auto swell = Waves(28, 4, 13, kWind, 1.0f, 5), chop = Waves(46, 17, 46, kWind + 0.15f, 1.3f, 12),
             ripples = Waves(40, 55, 110, kWind, 1.5f, 18), patches = Waves(12, 1.4f, 4.2f, 1, 3.1f, 26);
  std::vector<SeaPoint> surface;
  surface.reserve(kTile * kTile);
  for (int y = 0; y < kTile; ++y) {
    for (int x = 0; x < kTile; ++x) {
      const Vec2 still = Vec2{static_cast<float>(x), static_cast<float>(-y)} * (2 * kPi / kTile);
      const Vec2 onSwell = Pulled(still, swell, 0.35f), onChop = Pulled(onSwell, chop, 0.50f);
      const Water low = At(onSwell, swell, 1.0f / 8), high = At(onChop, chop, 0.8f / 30);
      const Vec2 slope = low.slope + high.slope;
      const float ripple = At(still, ripples).height, towardsLight = slope.x * -0.75f + slope.y * 0.35f;
      surface.push_back(
          {low.height, high.height, ripple, At(still, patches).height,
           0.075f * low.height + 0.070f * high.height + 0.10f * towardsLight + 0.012f * ripple});
    }
  }
  EvenOut(surface);
  return surface;
}

Color BodyColour(const SeaPoint& point, const SeaLook& look) {
  const float tone = 0.46f + look.contrast * point.relief;
  return tone < 0.46f ? Mix(look.deep, look.body, SmoothStep(0.12f, 0.46f, tone))
                      : Mix(look.body, look.lit, SmoothStep(0.46f, 0.86f, tone));
}

// Bright backs of the small waves, a few white caps and a few glints, on nothing.
Color LightOnWater(const SeaPoint& point, const SeaLook& look) {
  const float lively = SmoothStep(-0.9f, 1.3f, point.liveliness);
  const float crest =
      SmoothStep(0.60f, 0.76f, 0.5f + 0.15f * point.chop + 0.10f * point.swell + 0.04f * point.ripple);
  const float cap = SmoothStep(
      0, 0.35f, point.swell * 0.5f + point.chop * 0.62f + point.ripple * 0.25f + lively * 0.8f - 2.55f);
  const float glint =
      SmoothStep(0, 0.4f, point.ripple * 1.05f + std::min(point.chop, 1.3f) * 0.30f + lively * 0.5f - 3.0f);
  Color light = look.crest.WithAlpha(crest * Mix(0.05f, 0.34f, lively * lively) * look.crests);
  light = Over(light, look.foam.WithAlpha(cap * look.foaming * 0.8f));
  return Over(light, Color{1, 1, 0.94f, glint * look.glinting * 0.8f});
}

// Mist lies over the water at the edge of a map. How thick it is stands in the alpha, which keeps a rest
// everywhere.
void PaintMists(const std::vector<SeaLook>& looks, const ArtFolder& folder) {
  constexpr int kSize = 256;
  const auto banks = Waves(16, 1, 5, 0.4f, 3.1f, 31), puffs = Waves(40, 5, 14, 0.4f, 3.1f, 37),
             wisps = Waves(50, 14, 44, 0.4f, 3.1f, 43);
  std::vector<float> thickness;
  for (int y = 0; y < kSize; ++y) {
    for (int x = 0; x < kSize; ++x) {
      const Vec2 still = Vec2{static_cast<float>(x), static_cast<float>(-y)} * (2 * kPi / kSize);
      const float height =
          At(still, banks).height + 0.5f * At(still, puffs).height + 0.25f * At(still, wisps).height;
      thickness.push_back(SmoothStep(-2.4f, 2.4f, height));
    }
  }
  for (const SeaLook& look : looks) {
    const Color shade = Mix(look.lit, look.foam, 0.30f * look.misting),
                light = Mix(look.lit, Mix(look.crest, look.foam, 0.72f), look.misting);
    Canvas mist(kSize, kSize);
    for (size_t i = 0; i < thickness.size(); ++i) {
      mist.pixels[i] = Mix(shade, light, thickness[i]).WithAlpha(0.25f + 0.75f * thickness[i]);
    }
    folder.Save("Sea/" + look.name + "_mist", mist.ToPicture(), {});
  }
}

void PaintSeas(const std::vector<SeaLook>& looks, const ArtFolder& folder) {
  const std::vector<SeaPoint> surface = SeaSurface();
  for (const SeaLook& look : looks) {
    Canvas whole(kTile, kTile), water(kTile, kTile), light(kTile, kTile);
    for (size_t i = 0; i < surface.size(); ++i) {
      water.pixels[i] = BodyColour(surface[i], look);
      light.pixels[i] = LightOnWater(surface[i], look);
      whole.pixels[i] = Over(water.pixels[i], light.pixels[i]);
    }
    const PictureData data{.pixelsPerUnit = 24};
    folder.Save("Sea/" + look.name, whole.ToPicture(), data);
    folder.Save("Sea/" + look.name + "_water", water.ToPicture(), data);
    folder.Save("Sea/" + look.name + "_light", light.ToPicture(), data);
  }
}

}  // namespace

std::vector<std::function<void()>> SeaJobs(const ArtFolder& folder) {
  const auto looks = folder.Recipe<std::vector<SeaLook>>("art/sea.json");
  return {[&folder, looks] { PaintSeas(looks, folder); }, [&folder, looks] { PaintMists(looks, folder); }};
}
