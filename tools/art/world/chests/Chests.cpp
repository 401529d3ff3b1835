// The chests that drift on the sea, as models whose lids open.
#include "base/Json.h"
#include "world/WorldSubjects.h"
#include "world/models/LiveModel.h"
#include "world/render/Grain.h"

namespace {

struct ChestLook {
  std::string name;
  Color body, shade, metal;
};
JSON_RECORD(ChestLook, name, body, shade, metal)
struct ChestRecipes {
  std::vector<ChestLook> chests;
};
JSON_RECORD(ChestRecipes, chests)

// Half its depth, which lies along x, and half its width. The front looks ahead.
constexpr float kDepth = 11, kWidth = 17, kBottom = -5, kRim = 12, kDome = 9.5f;
constexpr float kWideOpen = 1.9f;  // radians
constexpr float kSize = 1.5f;      // larger than life beside a ship, as all loot
constexpr Vec3 kHinge = {-kDepth, 0, kRim};

// `out` is how far it stands off the wood.
Vec3 OnLid(float around, float across, float out) {
  const float angle = around * kPi;
  return {Cos(angle) * (kDepth + out), across, kRim + Sin(angle) * (kDome + out)};
}

void AddFittings(Mesh& chest, int metal) {
  for (const float y : {-kWidth + 1.6f, -6.0f, 6.0f, kWidth - 1.6f}) {
    chest.part = 0;
    chest.Box({0, y, (kBottom + kRim) / 2}, {kDepth + 0.7f, 0, 0}, {0, 1.5f, 0}, {0, 0, (kRim - kBottom) / 2},
              metal);
    chest.part = 1;
    chest.Grid(14, 1, metal, Facing::Back,
               [&](float u, float v) { return OnLid(u, y + (v * 2 - 1) * 1.5f, 0.7f); });
  }
  chest.part = 0;
  for (const float side : {-1.0f, 1.0f}) {
    chest.Box({0, side * (kWidth + 0.3f), kRim - 1.4f}, {kDepth + 0.5f, 0, 0}, {0, 0.5f, 0}, {0, 0, 1.4f},
              metal);
    chest.Tube({-4, side * (kWidth + 2), 4}, {4, side * (kWidth + 2), 4}, 1.1f, 1.1f, metal, 6);
  }
  chest.Box({kDepth + 0.6f, 0, kRim - 3.5f}, {0.7f, 0, 0}, {0, 3.6f, 0}, {0, 0, 3.5f}, metal);
  chest.Box({kDepth + 1.5f, 0, kRim - 4}, {0.3f, 0, 0}, {0, 0.8f, 0}, {0, 0, 1.6f}, chest.Plain(0x1A1420));
  chest.part = 1;
  chest.Box({kDepth + 1.2f, 0, kRim + 1}, {0.8f, 0, 0}, {0, 2, 0}, {0, 0, 2.4f}, metal);
}

Mesh Chest(const ChestLook& look) {
  Mesh chest;
  const auto boards = [&](bool isLid) {
    return chest.Add(
        {[=, body = ToLight(look.body), shade = ToLight(look.shade)](const Spot& at, Surface& surface) {
           const float along = isLid ? at.u * 7 : (at.place.z - kBottom) / 4.3f;
           const float seam = std::fabs(Fraction(along) - 0.5f);
           const float grain = Grain(at.place * Vec3{0.9f, 0.16f, 0.9f});
           surface.colour = Mix(shade, body, 0.35f + 0.65f * grain);
           surface.colour = surface.colour * (1 - 0.55f * SmoothStep(0.42f, 0.48f, seam));
           surface.shine = 0.1f;
         },
         isLid});
  };
  const int metal = chest.Plain(ToLight(look.metal), 0.6f, 0.06f);
  const int gold = chest.Add({[](const Spot& at, Surface& surface) {
    const float coin = Grain(at.place * 0.9f);
    surface.colour = Mix(Light(0xC07A1A), Light(0xFFDC6A), SmoothStep(0.3f, 0.6f, coin));
    surface.shine = 0.8f;
    surface.glow = 0.9f;
  }});
  chest.Box({0, 0, (kBottom + kRim) / 2}, {kDepth, 0, 0}, {0, kWidth, 0}, {0, 0, (kRim - kBottom) / 2},
            boards(false));
  chest.Lump({0, 0, kRim}, kDepth - 1.5f, gold, 3, {.roughness = 0.3f, .flatness = 0.55f});
  for (const float side : {-1.0f, 1.0f})
    chest.Lump({0, side * 8.5f, kRim - 0.5f}, kDepth - 3.5f, gold, side > 0 ? 5 : 8,
               {.roughness = 0.3f, .flatness = 0.55f});
  constexpr uint32_t kGems[] = {0xE8324A, 0x2EC8A0, 0x4A8CFF};
  for (int i = 0; i < 3; ++i)
    chest.Ball({2, static_cast<float>(i * 8 - 8), kRim + 4.4f}, {1.9f, 1.9f, 1.9f},
               chest.Plain(kGems[i], 0.8f, 0.4f), 5);

  chest.part = 1;
  const int lid = boards(true);
  chest.Grid(16, 1, lid, Facing::Back, [](float u, float v) { return OnLid(u, (v * 2 - 1) * kWidth, 0); });
  for (const float side : {-1.0f, 1.0f}) {
    chest.Grid(16, 2, lid, side > 0 ? Facing::Back : Facing::Front, [&](float u, float v) {
      return Mix(Vec3{0, side * kWidth, kRim}, OnLid(u, side * kWidth, 0), v);
    });
  }
  AddFittings(chest, metal);
  return chest;
}

// As a lid turns that opens.
Vec3 TurnedBack(Vec3 a, float angle) {
  return {a.x * Cos(angle) - a.z * Sin(angle), a.y, a.x * Sin(angle) + a.z * Cos(angle)};
}

// The lid flies up, and settles.
Rig ChestRig() {
  constexpr int kMoments = 16;
  Motion open{"Open", {}, {{}}};
  for (int moment = 0; moment <= kMoments; ++moment) {
    const float t = static_cast<float>(moment) / kMoments;
    open.moments.push_back(t);
    open.poses[0].push_back({{0, 1, 0}, -kWideOpen * (1 - Exp(-6 * t) * Cos(9 * t))});
  }
  return {{{kHinge}}, {open}, {}};
}

}  // namespace

std::vector<std::function<void()>> ChestJobs(const ArtFolder& folder) {
  std::vector<std::function<void()>> jobs;
  for (const ChestLook& look : folder.Recipe<ChestRecipes>("art/sea-chests.json").chests) {
    jobs.push_back([=, &folder] {
      const Mesh chest = Chest(look);
      const auto lightWith = [&](float lidTurn) {
        return LightFromAllSides([&](float yaw) {
          Mesh turned = chest;
          for (Spot& point : turned.points) {
            if (point.part == 0) continue;
            point.place = kHinge + TurnedBack(point.place - kHinge, lidTurn);
            point.normal = TurnedBack(point.normal, lidTurn);
          }
          turned.TurnAboutZ(yaw);
          return turned;
        });
      };
      // One sees its inside only when it is open.
      std::vector<LightAllRound> light = lightWith(0);
      const std::vector<LightAllRound> whenOpen = lightWith(kWideOpen);
      for (size_t i = 0; i < light.size(); ++i) {
        if (chest.points[i].part == 0) light[i] = whenOpen[i];
      }
      std::vector<Vec2> waterline;
      for (const Vec2 corner : {Vec2{-1, -1}, {1, -1}, {1, 1}, {-1, 1}})
        waterline.push_back(corner * Vec2{kDepth, kWidth} * kSize);
      LiveModel{chest, chest, light, ChestRig(), waterline, kSize}.Save(folder,
                                                                        "Models3D/Chest_Live/" + look.name);
    });
  }
  return jobs;
}
