// Enemies that are no ships, though they sail among them.
#include "world/monsters/Beast.h"

Mesh Kraken(const Hide& hide) {
  Beast beast(hide);
  Mesh& mesh = beast.mesh;
  const int spotted = beast.Patterned([light = ToLight(hide.mark)](const Spot& at, Surface& surface) {
    const float spot = SmoothStep(0.70f, 0.76f, Grain(at.place * 0.17f + Vec3{4, 0, 0}));
    surface.colour = Mix(surface.colour, light, spot * 0.8f);
    surface.glow = 0.7f * spot;
  });
  // The mantle leans back over the arms.
  mesh.Lump({-16, 0, 44}, 30, spotted, 5, {.roughness = 0.08f, .flatness = 1.25f, .columns = 30, .rows = 20});
  mesh.Ball({4, 0, 20}, {25, 26, 21}, spotted, 14);
  for (const float side : {-1.0f, 1.0f}) {
    mesh.Ball({17, side * 17, 29}, {9, 8, 9}, beast.skin, 10);
    beast.Fin({-20, side * 24, 66}, {-30, side * 24, 34}, {-34, side * 54, 60}, 18, beast.skin);
  }
  beast.Eyes({21, 0, 30}, 19, 7.5f, Color::Hex(0xFFE27A));

  constexpr int kArms = 8;
  for (int i = 0; i < kArms; ++i) {
    const float angle = (static_cast<float>(i) + 0.5f) * 2 * kPi / kArms, front = Cos(angle),
                own = Chance(i, 3);
    const float reach = 56 + 10 * own, height = front > 0.5f ? 20 : 42 + 14 * own,
                bend = (i % 2 ? 0.55f : -0.55f) + 0.3f * own;
    // Up out of the water, over, and with a curl at the tip.
    const auto path = [=](float t) {
      const float curl = SmoothStep(0.55f, 1, t), out = 16 + reach * Sin(t * 2.0f) * (1 - 0.28f * curl);
      return Heading(angle + bend * t * t) * out +
             Vec3{0, 0, -6 + height * Sin(Power(t, 1.25f) * 2.9f) + 16 * curl};
    };
    const auto girth = [](float t) { return Vec2{1, 1} * Mix(9, 2, Power(t, 0.8f)); };
    const int arm = beast.Patterned([pale = ToLight(hide.belly)](const Spot& at, Surface& surface) {
      const float below = std::fabs(at.v - 0.5f);  // suckers in two rows
      if (below > 0.20f) return;
      const float sucker = Length(ToLine(at.u + 0.0175f, 0.035f) / 0.0175f, (std::fabs(below) - 0.09f) * 16);
      surface.colour = Mix(pale, pale * 0.55f, SmoothStep(0.5f, 0.8f, sucker));
    });
    beast.Body(arm, 60, path, girth);
  }
  return std::move(mesh);
}

// A hollow pumpkin with a light inside, a mast for a stem and a rag for a sail.
Mesh PumpkinShip(const Hide& hide) {
  Beast beast(hide);
  Mesh& mesh = beast.mesh;
  constexpr float kRadius = 37;
  const auto carved = [](float y,
                         float z) {  // the face, seen from ahead; the middle of the pumpkin is at 0, 0
    const float wide = std::fabs(y);
    const bool eye = z > 3 && z < 16 && wide > 5 && wide < 19 && z - 3 < 13 - std::fabs(wide - 12) * 1.9f;
    const bool nose = z > -4 && z < 2 && wide < 3.5f - (z + 4) * 0.5f;
    const float smile = -13 + wide * wide * 0.022f, teeth = std::fabs(Fraction(y / 9 + 0.5f) - 0.5f) * 7;
    return eye || nose || (wide < 22 && z < smile + 5.5f - teeth * 0.6f && z > smile - 4.5f + teeth * 0.5f);
  };
  const int rind =
      mesh.Add({[=, back = ToLight(hide.back), shade = ToLight(hide.shade), light = ToLight(hide.mark),
                 moss = ToLight(hide.belly)](const Spot& at, Surface& surface) {
        const float rib = std::fabs(Sin(at.u * kPi * 12));
        surface.colour =
            Mix(shade, back, SmoothStep(0.1f, 0.8f, rib)) * (0.9f + 0.2f * Grain(at.u * 90, at.v * 9));
        surface.colour =
            Mix(surface.colour, moss, SmoothStep(0.72f, 0.95f, at.v + 0.1f * Grain(at.u * 40, 3)));
        surface.shine = 0.2f;
        const float y = Sin(at.u * 2 * kPi) * Sin(at.v * kPi) * kRadius, z = Cos(at.v * kPi) * kRadius * 0.8f;
        if (Cos(at.u * 2 * kPi) > 0 && carved(y, z)) {
          surface.colour = light;
          surface.glow = 1.5f;
        }
      }});
  mesh.Grid(96, 40, rind, Facing::Back, [&](float u, float v) {
    const float around = u * 2 * kPi, down = v * kPi, rib = 1 - 0.07f * (1 - std::fabs(Sin(u * kPi * 12)));
    const float dent = 1 - 0.16f * Exp(-down * down * 9);
    return Vec3{kRadius * Sin(down) * Cos(around) * rib, kRadius * Sin(down) * Sin(around) * rib,
                19 + kRadius * 0.8f * Cos(down) * rib * dent};
  });
  const int stem = mesh.Plain(0x5A6A34), wood = mesh.Plain(0x5A3A26),
            lamp = mesh.Plain(ToLight(hide.mark), 0, 1.4f);
  mesh.Tube({0, 0, 40}, {-2, 0, 54}, 7, 4, stem, 7);
  mesh.Tube({-1, 0, 50}, {-5, 0, 96}, 2.2f, 1.2f, wood, 8);
  const int rag = mesh.Add({[](const Spot& at, Surface& surface) {
                              surface.colour = Light(0x5A5062) * (0.8f + 0.4f * Grain(at.u * 6, at.v * 6));
                              surface.sheer = 0.6f;
                            },
                            true,
                            [](const Spot& at) {
                              return at.v > 0.80f + 0.25f * Grain(at.u * 9, 2) ||
                                     Length(at.u - 0.7f, at.v - 0.45f) < 0.09f;
                            }});
  mesh.Tube({-2, -21, 90}, {-2, 21, 90}, 1.1f, 1.1f, wood, 6);
  mesh.Grid(16, 12, rag, [](float u, float v) {
    return Vec3{-2 + 13 * Sin(v * 2.9f) * Sin(u * kPi), (u - 0.5f) * (38 + 6 * v), 89 - 34 * v};
  });
  mesh.Tube({-34, 0, 30}, {-50, 0, 46}, 1.6f, 1.1f, wood, 6);
  mesh.Ball({-51, 0, 39}, {5, 5, 6}, lamp, 8);
  return std::move(mesh);
}

// Coils out of the water and a head held high, with a crown.
Mesh SeaDragon(const Hide& hide) {
  Beast beast(hide);
  Mesh& mesh = beast.mesh;
  const int scales = beast.Patterned(
      [gold = ToLight(hide.mark), under = ToLight(hide.belly)](const Spot& at, Surface& surface) {
        const float row = static_cast<float>(Floor(at.u * 70)), along = Fraction(at.u * 70),
                    across = Fraction(at.v * 12 + 0.5f * Fraction(row / 2) * 2) - 0.5f;
        const bool below = std::fabs(at.v - 0.5f) < 0.19f;
        if (below) {
          surface.colour = under * (0.7f + 0.3f * SmoothStep(0.1f, 0.4f, Fraction(at.u * 46)));
        } else {
          surface.colour =
              surface.colour * (0.68f + 0.40f * SmoothStep(0.55f, 0.2f, Length(across, along - 0.4f)));
          surface.colour =
              Mix(surface.colour, gold, SmoothStep(0.03f, 0.01f, std::fabs(std::fabs(at.v - 0.5f) - 0.21f)));
        }
        surface.shine = 0.3f;
      });
  const auto path = [](float t) {
    const float neck = SmoothStep(0.62f, 0.98f, t);
    const float coils = 25 * Sin(t * 17 + 0.4f) * (1 - SmoothStep(0.58f, 0.72f, t)) + 2;
    return Vec3{Mix(-72, 30, Power(t, 0.9f)) + 10 * Sin(neck * kPi), 24 * Sin(t * 8.5f) * (1 - neck),
                Mix(coils, 66, neck)};
  };
  const auto girth = [](float t) {
    return Vec2{1, 1} * (Mix(3, 12.5f, Power(Clamp01(t * 1.5f), 0.7f)) - 4 * SmoothStep(0.7f, 1, t));
  };
  beast.Body(scales, 150, path, girth);
  for (int i = 0; i < 26; ++i) {  // a comb of blades
    const float t = 0.10f + static_cast<float>(i) * 0.034f;
    const Vec3 along = Normalized(path(t + 0.01f) - path(t - 0.01f)),
               up = Cross(Normalized(Cross(along, {0, 0, 1})), along);
    const Vec3 root = path(t) + up * (girth(t).y - 1);
    beast.Spike(root, root + up * (7 + girth(t).y * 0.5f) - along * 6, 3, beast.mark);
  }
  const Vec3 head = path(1) + Vec3{5, 0, 3};
  mesh.Ball(head, {15, 12, 11}, beast.skin, 12);
  mesh.Ball(head + Vec3{17, 0, -1}, {15, 8, 5.5f}, beast.skin, 12);
  mesh.Ball(head + Vec3{15, 0, -9}, {13, 7, 3}, beast.belly, 10);
  beast.Teeth(head + Vec3{9, 0, -3}, 20, 8, 4, 6);
  beast.Eyes(head + Vec3{7, 0, 6}, 8.5f, 4, Color::Hex(0xFFE27A));
  for (const float side : {-1.0f, 1.0f}) {
    beast.Fin(head + Vec3{0, side * 9, 8}, head + Vec3{-7, side * 10, -8}, head + Vec3{-22, side * 36, 7}, 20,
              beast.mark);
    beast.Spike(head + Vec3{-4, side * 6, 9}, head + Vec3{-25, side * 13, 25}, 3.4f, beast.bone);
    Vec3 from = head + Vec3{29, side * 5, -1};
    for (int i = 1; i <= 5; ++i) {  // whiskers
      const float t = static_cast<float>(i) / 5;
      const Vec3 to = head + Vec3{29 + 12 * Sin(t * 2), side * (5 + 19 * t), -1 - 15 * t * t};
      mesh.Tube(from, to, 1.5f - t, 1.3f - t, beast.mark, 5, Mesh::Ends::Open);
      from = to;
    }
  }
  const int gold = mesh.Plain(0xF0BE4A, 0.8f, 0.2f), ruby = mesh.Plain(0xE8324A, 0.6f, 0.6f);
  const Vec3 crown = head + Vec3{-3, 0, 9};
  mesh.Tube(crown, crown + Vec3{-1, 0, 5}, 8, 9, gold, 14);
  for (int i = 0; i < 7; ++i) {
    const Vec3 out = Heading(static_cast<float>(i) * 2 * kPi / 7);
    beast.Spike(crown + out * 8 + Vec3{-1, 0, 4}, crown + out * 10 + Vec3{-1, 0, 14}, 2.6f, gold);
    mesh.Ball(crown + out * 10 + Vec3{-1, 0, 14}, {1.7f, 1.7f, 1.7f}, ruby, 5);
  }
  return std::move(mesh);
}
