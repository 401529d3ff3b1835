// What lasts a moment: explosions, the smoke of guns, splashes; and the wake. Smoke and fire are lumps like
// the crowns of trees. They grow, drift apart and shrink: smoke that dissolves would show hollow shells.
#include "base/Json.h"
#include "world/WorldSubjects.h"
#include "world/render/Grain.h"
#include "world/render/Render.h"

namespace {

struct SmokeColours {
  Color lit, shade;
};
JSON_RECORD(SmokeColours, lit, shade)

struct EffectColours {
  std::vector<Color> fire;          // from the coolest to the hottest
  SmokeColours powder, young, old;  // of guns; of explosions
  SmokeColours spray;
  Color flash, spark, wreckage;
};
JSON_RECORD(EffectColours, fire, powder, young, old, spray, flash, spark, wreckage)

constexpr float kGoldenAngle = 2.39996f;

// 1 between `grown` and `fading`, 0 before the start and after `end`.
float Life(float time, float grown, float fading, float end) {
  return SmoothStep(0, grown, time) * (1 - SmoothStep(fading, end, time));
}
float Part(int i, int count) {
  return (static_cast<float>(i) + 0.5f) / static_cast<float>(count);
}

int Smoke(Mesh& mesh, const SmokeColours& colours, int seed) {
  return mesh.Add(
      {[=, lit = ToLight(colours.lit), shade = ToLight(colours.shade)](const Spot& at, Surface& surface) {
        const Vec3 p = at.place * 0.10f + Vec3{static_cast<float>(seed) * 5, 0, 0};
        surface.colour =
            Mix(shade, lit, Clamp01(0.30f + 0.45f * at.normal.z + 0.7f * (RoughGrain(p, 3) - 0.35f)));
        surface.sheer = 0.25f;
      }});
}

// `heat` from 1 to 0: the heart goes from white to red, the rim is always cooler.
int Fire(Mesh& mesh, const std::vector<Color>& colours, float heat, int seed) {
  return mesh.Add({[=](const Spot& at, Surface& surface) {
    const Vec3 p = at.place * 0.11f + Vec3{static_cast<float>(seed) * 3, 0, -heat * 2};
    const float hot =
        std::max(0.0f, Dot(at.normal, kToCamera)) * 0.75f + (RoughGrain(p, 3) - 0.5f) * 1.1f + heat - 0.5f;
    const float step = Clamp01(hot / 0.95f) * static_cast<float>(colours.size() - 1);
    const auto cooler = std::min(static_cast<size_t>(step), colours.size() - 2);
    surface.colour = ToLight(Mix(colours[cooler], colours[cooler + 1],
                                 SmoothStep(0.1f, 0.9f, step - static_cast<float>(cooler)))) *
                     0.35f;
    surface.glow = 2.4f;
  }});
}

void Puff(Mesh& mesh, Vec3 at, float radius, int material, int seed) {
  if (radius > 0.4f) mesh.Lump(at, radius, material, seed, {.roughness = 0.23f, .columns = 18, .rows = 12});
}

View InTheAir(int width, int height, Vec2 origin) {
  View view;
  view.width = width;
  view.height = height;
  view.origin = origin;
  view.line = 0.55f;
  view.lineWidth = 0.8f;
  view.lineColour = Color::Hex(0x3A2430);
  view.ink = 0.25f;
  view.inkStep = 3;
  return view.WithoutWater();
}

constexpr LightQuality kSmall{.skyResolution = 96, .sunResolution = 256};

Canvas Explosion(float time, const EffectColours& colours) {
  constexpr int kFlames = 15, kClouds = 16, kSplinters = 13;
  Mesh mesh;
  const float spread = 1 - Power(1 - std::min(1.0f, time * 1.9f), 2.6f);
  if (time < 0.20f) {
    const int flash = mesh.Plain(ToLight(colours.flash), 0, 1.2f);
    for (int i = 0; i < 13; ++i) {
      const float up = Chance(4, i, 1) * 1.2f - 0.3f;
      const Vec3 ray =
          Heading(static_cast<float>(i) * 2.4f) * std::sqrt(std::max(0.0f, 1 - up * up)) + Vec3{0, 0, up};
      const float length = 36 * (0.6f + time * 3);
      mesh.Tube({0, 0, 12}, Vec3{0, 0, 12} + ray * (length * (0.7f + 0.6f * Chance(4, i, 2))), length * 0.16f,
                0.05f, flash, 6, Mesh::Ends::Open);
    }
  }
  for (int i = 0; i < kFlames; ++i) {  // they cool from the outside and are gone after two thirds
    const float out = std::sqrt(Part(i, kFlames)), end = 0.50f + 0.22f * Chance(i, 5), reach = 25 * spread;
    const float rise = reach * (0.3f + 0.9f * Chance(i, 5)) * (1 - 0.5f * out) + 16 * time * time;
    const Vec3 at = Heading(static_cast<float>(i) * kGoldenAngle) * Vec3{1, 0.8f, 0} * (reach * out) +
                    Vec3{0, 0, 9 + rise};
    Puff(mesh, at, (8 + 8 * Chance(i, 7)) * Life(time, 0.16f, end - 0.18f, end + 0.04f),
         Fire(mesh, colours.fire, 1.05f - time * 1.5f - 0.25f * out, i), i + 3);
  }
  const float age = SmoothStep(0.2f, 0.6f, time);
  const SmokeColours smoke{Mix(colours.young.lit, colours.old.lit, age),
                           Mix(colours.young.shade, colours.old.shade, age)};
  for (int i = 0; i < kClouds; ++i) {  // smoke rises out of the fire and breaks into balls
    const float own = time - 0.20f - 0.16f * Chance(i, 11), out = std::sqrt(Part(i, kClouds)),
                late = Chance(i, 13);
    if (own < 0) continue;
    const Vec3 at =
        Heading(static_cast<float>(i) * kGoldenAngle + 1) * Vec3{1, 0.7f, 0} * ((17 + 24 * own) * out) +
        Vec3{10 * own, 0, 20 + 46 * own + 16 * (1 - out)};
    Puff(mesh, at, (8 + 7.5f * Chance(i, 12)) * Life(own, 0.20f, 0.30f + 0.25f * late, 0.62f + 0.25f * late),
         Smoke(mesh, smoke, i), i + 30);
  }
  if (time > 0.1f && time < 0.85f) {
    const int wood = mesh.Plain(ToLight(colours.wreckage)),
              burning = mesh.Plain(ToLight(colours.spark), 0, 1);
    for (int i = 0; i < kSplinters; ++i) {
      const float number = static_cast<float>(i), out = (40 + 24 * Chance(i, 1)) * time * 1.15f;
      const float height = 10 + 92 * time * (0.7f + 0.5f * Chance(i, 2)) - 118 * time * time;
      if (height < 0) continue;
      const Vec3 at = Heading(number * 2.1f + 0.6f) * Vec3{1, 0.8f, 0} * out + Vec3{0, 0, height};
      const Vec3 along =
          Normalized({Cos(number * 3 + time * 9), Sin(number + time * 7), Sin(time * 11 + number)}) * 3.4f;
      mesh.Tube(at - along, at + along, 1.3f, 0.8f, i % 3 ? wood : burning, 5);
    }
  }
  Canvas picture = Exposure(mesh, InTheAir(128, 128, {62, 92}), kSmall).Develop(mesh);
  picture.Fade(1 - 0.7f * SmoothStep(0.6f, 1, time));
  return picture;
}

// A gun fires to the right.
Canvas GunSmoke(float time, const EffectColours& colours) {
  constexpr int kPuffs = 13;
  Mesh mesh;
  if (time < 0.30f) {
    const int heart = mesh.Plain(ToLight(colours.flash), 0, 1.3f),
              flame = mesh.Plain(ToLight(colours.spark), 0, 1.1f);
    const float size = 1 - time * 2;
    const Vec3 muzzle{-30, 0, 8};
    mesh.Tube(muzzle, muzzle + Vec3{40 * size + 6, 0, 1}, 7.5f * size, 0.3f, flame, 9);
    mesh.Tube(muzzle - Vec3{0, 1, 0}, muzzle + Vec3{27 * size + 4, -1, 1}, 5 * size, 0.2f, heart, 9);
    for (int i = -2; i <= 2; ++i) {
      const float angle = static_cast<float>(i) * 0.42f;
      const Vec3 ray{Cos(angle), Sin(angle) * 1.2f, Sin(angle * 1.7f) * 0.6f};
      mesh.Tube(muzzle, muzzle + ray * (20 * size + 3), 2.6f * size, 0.1f, flame, 6);
    }
  }
  const float spread = 1 - Power(1 - time, 2.2f);
  for (int i = 0; i < kPuffs; ++i) {
    const float along = Part(i, kPuffs), own = time - 0.06f - 0.10f * along, late = Chance(i, 6);
    if (own < 0) continue;
    const Vec3 at{-27 + 52 * spread * along, (Chance(i, 2) - 0.5f) * 17 * spread * (0.4f + along),
                  8 + (Chance(i, 3) - 0.3f) * 13 * spread + 13 * time * time};
    Puff(mesh, at, (6 + 6.5f * Chance(i, 4)) * Life(own, 0.28f, 0.35f + 0.2f * late, 0.80f + 0.2f * late),
         Smoke(mesh, colours.powder, i), i + 7);
  }
  Canvas picture = Exposure(mesh, InTheAir(96, 64, {48, 44}), kSmall).Develop(mesh);
  picture.Fade(1 - 0.75f * SmoothStep(0.5f, 1, time));
  return picture;
}

Canvas Splash(float time, const EffectColours& colours) {
  constexpr int kDrops = 16;
  Mesh mesh;
  const int water = Smoke(mesh, colours.spray, 3);
  const float thinning = 0.62f * SmoothStep(0.45f, 1, time);
  mesh.materials.back().hole = [=](const Spot& at) {
    return RoughGrain(at.place * 0.085f + Vec3{27, 3, 0.3f}, 2) < thinning;
  };

  const float height = 40 * Sin(std::min(1.0f, time * 1.15f) * kPi);
  mesh.Grid(16, 10, water, [&](float u, float v) {
    const float angle = u * 2 * kPi,
                radius = (4 + 8 * time) * Power(1 - v, 0.8f) * (1 + 0.3f * Sin(angle * 5 + v * 4)) + 0.4f;
    return Heading(angle) * radius + Vec3{0, 0, v * height};
  });
  for (int i = 0; i < kDrops; ++i) {
    const Vec3 out = Heading(static_cast<float>(i) * 2 * kPi / kDrops + 0.2f * Chance(i, 1));
    const float up = 66 * time * (0.6f + 0.5f * Chance(i, 3)) - 68 * time * time;
    if (up < 0) continue;
    const Vec3 at = out * (5 + 24 * time * (0.8f + 0.4f * Chance(i, 2))) + Vec3{0, 0, up};
    const Vec3 flight = Normalized(out + Vec3{0, 0, 1.6f - 3.4f * time});
    mesh.Tube(at - flight * (4 * (1 - time)), at + flight * 2, 0.6f, 1.7f * (1.1f - time), water, 6);
  }

  View view = InTheAir(64, 80, {32, 62});
  view.clipAtWater = true;
  view.line = 0.35f;
  view.lineColour = Color::Hex(0x2A6A8A);
  view.ground = [=, foam = colours.spray.lit](Vec2 at) {  // a ring that runs outwards
    const float radius = 8 + 20 * time, distance = at.Length();
    const float off = std::fabs(distance - radius + 3 * Grain(at.x * 0.3f + 9, at.y * 0.3f + 9));
    const float ring = (1 - SmoothStep(1, 3.6f, off)) * (1 - time * time) * 0.9f,
                inside = distance < radius ? 0.35f * (1 - time) : 0;
    return foam.WithAlpha(std::max(ring, inside));
  };
  return Exposure(mesh, view, kSmall).Develop(mesh);
}

// On the sea: two arms from the bow, at the right end, and churned water behind the stern.
Canvas Wake(int width, int height, Color foam) {
  Canvas wake(width, height);
  for (int y = 0; y < height; ++y) {
    for (int x = 0; x < width; ++x) {
      const float px = static_cast<float>(x), py = static_cast<float>(y);
      const float behind = 1 - Part(x, width), aside = std::fabs(Part(y, height) * 2 - 1);
      const float slow = RoughGrain(px * 0.05f + 3, py * 0.07f, 0, 3),
                  quick = RoughGrain(px * 0.13f, py * 0.17f + 9, 0, 3);

      const float arm = 0.14f + 0.72f * Power(behind, 0.72f), halfWidth = 0.035f + 0.13f * behind;
      const float toArm = std::fabs(aside - arm - 0.10f * (slow - 0.5f));
      const float crest = (1 - SmoothStep(halfWidth * 0.25f, halfWidth, toArm)) *
                          SmoothStep(0.30f + 0.36f * behind, 0.52f + 0.30f * behind, quick + 0.12f) *
                          (1 - SmoothStep(0.35f, 0.95f, behind));
      const float churned = (1 - SmoothStep(0.05f, 0.17f + 0.10f * behind, aside + 0.1f * (slow - 0.5f))) *
                            SmoothStep(0.36f + 0.25f * behind, 0.56f + 0.25f * behind, quick + 0.05f) *
                            SmoothStep(0.24f, 0.32f, behind) * (1 - SmoothStep(0.5f, 1, behind)) * 0.9f;
      const float between =
          aside < arm ? 0.16f * (1 - SmoothStep(0.2f, 0.9f, behind)) * SmoothStep(0, 0.1f, behind) : 0;
      wake.At(x, y) =
          foam.WithAlpha(Clamp01(std::max({crest, churned, between}) * SmoothStep(0, 0.03f, behind)));
    }
  }
  return wake;
}

// Round a hull of length 1 that sails to the right: white at the bow, torn along the sides, streaming aft.
// The last moment leads to the first.
Canvas HullFoam(float time, int width, int height, float length, Color foam) {
  Canvas canvas(width, height);
  for (int y = 0; y < height; ++y) {
    for (int x = 0; x < width; ++x) {
      const float along = (Part(x, width) - 0.5f) * static_cast<float>(width) / length,
                  aside = std::fabs(Part(y, height) - 0.5f) * static_cast<float>(height) / length;
      const float fromBow = 0.5f - along, fromMiddle = Clamp01(std::fabs(2 * along));
      const float halfBeam = 0.23f * Power(1 - Power(fromMiddle, 2.4f), 0.62f);
      const float out = fromBow < 0 ? std::hypot(aside, fromBow) : aside - halfBeam;

      const auto torn = [&](float shift) {
        const float side = y < height / 2 ? 0 : 9;
        return RoughGrain((along + shift) * 9 + side, aside * 16 - fromBow * 3, 0, 3);
      };
      const float grain = Mix(torn(time), torn(time - 1), time);
      const float reach = 0.05f + 0.16f * Clamp01(fromBow);
      const float band =
          1 - SmoothStep(reach * 0.5f, reach, std::fabs(out - reach * 0.4f) + 0.14f * (grain - 0.5f));
      const float whole = 1 - SmoothStep(0.1f, 0.75f, fromBow);
      const float lace = SmoothStep(0.52f - 0.4f * whole, 0.66f - 0.3f * whole, grain);
      canvas.At(x, y) = foam.WithAlpha(band * lace * (1 - SmoothStep(0.7f, 1.15f, fromBow)) * 0.95f);
    }
  }
  return canvas;
}

// The frames side by side, each a moment of the effect's life from 0 to 1. The anchor is given from the upper
// left.
void SaveFrames(const std::string& path, int count, Vec2 anchor, float pixelsPerUnit, const ArtFolder& folder,
                const std::function<Canvas(float)>& paint) {
  Picture sheet;
  PictureData data{.pixelsPerUnit = pixelsPerUnit};
  for (int i = 0; i < count; ++i) {
    const Canvas frame = paint(Part(i, count));
    if (i == 0) {
      sheet = Picture(frame.width * count, frame.height);
      data.pivot = {anchor.x / static_cast<float>(frame.width),
                    1 - anchor.y / static_cast<float>(frame.height)};
    }
    frame.CopyTo(sheet, i * frame.width, 0);
    data.cells.push_back({std::to_string(i), i * frame.width, 0, frame.width, frame.height});
  }
  folder.Save(path, sheet, data);
}

}  // namespace

std::vector<std::function<void()>> EffectJobs(const ArtFolder& folder) {
  const auto colours = folder.Recipe<EffectColours>("art/effects.json");
  if (colours.fire.size() < 2) {
    throw std::runtime_error("content/art/effects.json: fire: needs at least two colours");
  }
  return {
      [=, &folder] {
        SaveFrames("Effects/explosion", 10, {62, 92}, 32, folder,
                   [&](float time) { return Explosion(time, colours); });
      },
      [=, &folder] {
        SaveFrames("Effects/smoke", 8, {18, 38}, 32, folder,
                   [&](float time) { return GunSmoke(time, colours); });
      },
      [=, &folder] {
        SaveFrames("Effects/splash", 8, {32, 62}, 32, folder,
                   [&](float time) { return Splash(time, colours); });
      },
      [=, &folder] {
        SaveFrames("Effects/wake", 1, {318, 64}, 52, folder,
                   [&](float) { return Wake(320, 128, colours.spray.lit); });
      },
      [=, &folder] {
        SaveFrames("Effects/hull", 8, {72, 40}, 80, folder,
                   [&](float time) { return HullFoam(time, 144, 80, 80, colours.spray.lit); });
      },
  };
}
