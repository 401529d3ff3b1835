// Fish, whales and rays.
#include "world/monsters/Beast.h"

namespace {

// The shape of most fish: thickest before the middle, thin before the tail. t runs from the tail to the nose.
float Fishlike(float t) {
  // The power of 1.35 moves the thickest point to about t = 0.61. The sine's angle stays between
  // 0.03 and 3.05, inside 0 to pi, so the result is above 0 even at both ends.
  return Power(Sin(kPi * Power(Clamp01(t), 1.35f) * 0.96f + 0.03f), 0.8f);
}

}  // namespace

Mesh Pike(const Hide& hide) {
  Beast beast(hide);
  const int bars = beast.Patterned([mark = ToLight(hide.mark)](const Spot& at, Surface& surface) {
    // 0.0425 is half of the spacing 0.085; change them together. The sine bends the bars as they
    // go round the body.
    const float bar = ToLine(at.u + 0.02f * Sin(at.v * 20), 0.085f) / 0.0425f;
    // Keeps the bars off the belly and off the head.
    if (at.normal.z > -0.1f && at.u < 0.8f) {
      surface.colour = Mix(surface.colour, mark, SmoothStep(0.45f, 0.25f, bar) * 0.8f);
    }
  });
  // t = 0 is the tail and t = 1 the nose. Head, fins and spikes are all placed from this curve, so
  // a new bend carries them along.
  const auto path = [](float t) { return Vec3{Mix(-72, 64, t), 9 * Sin(t * 5 + 0.6f), 3 + 3 * Sin(t * 4)}; };
  beast.Body(bars, 70, path, [](float t) { return Vec2{12.5f, 14} * Fishlike(t) + Vec2{1.2f, 1.6f}; });
  const Vec3 head = path(0.96f);
  beast.mesh.Ball(head + Vec3{14, 0, 3}, {22, 7.5f, 4}, beast.skin);  // a beak like a duck's
  beast.mesh.Ball(head + Vec3{13, 0, -2}, {20, 7, 3}, beast.belly);
  beast.Teeth(head + Vec3{10, 0, 1}, 22, 7, 6, 5);
  beast.Eyes(head + Vec3{-2, 0, 9}, 7, 4.2f, Color::Hex(0xF6D34A));
  for (int i = 0; i < 11; ++i) {
    const float t = 0.16f + static_cast<float>(i) * 0.068f;
    // The body is 14 * Fishlike(t) + 1.6 high here, so 13 * Fishlike(t) starts each spike a little
    // under the skin.
    const Vec3 root = path(t) + Vec3{0, 0, 13 * Fishlike(t)};
    beast.Spike(root, root + Vec3{-9, 0, 12 + 9 * Fishlike(t)}, 3.2f, beast.bone);
  }
  const Vec3 tail = path(0.02f);
  beast.Fin(tail + Vec3{3, 0, 1}, tail + Vec3{-4, 0, 1}, tail + Vec3{-26, 0, 22}, 16, beast.mark);
  beast.Fin(tail + Vec3{3, 0, 0}, tail + Vec3{-4, 0, -1}, tail + Vec3{-24, 0, -16}, 14, beast.mark);
  for (const float side : {-1.0f, 1.0f}) {
    beast.Fin(path(0.74f) + Vec3{0, side * 9, -3}, path(0.62f) + Vec3{0, side * 9, -3},
              path(0.60f) + Vec3{0, side * 30, -6}, 10, beast.mark);
  }
  return std::move(beast.mesh);
}

// Lunges with its jaws open. Seen from behind, the tall tail and the back fin tell it from a whale.
Mesh Shark(const Hide& hide) {
  Beast beast(hide);
  // The front part, from t = 0.55 on, rises by up to 14: this is the lunge.
  const auto path = [](float t) {
    return Vec3{Mix(-72, 66, t), 9 * Sin(t * 3.6f + 0.4f), 4 + 14 * SmoothStep(0.55f, 1, t)};
  };
  const int body = beast.Patterned([back = ToLight(hide.back), shade = ToLight(hide.shade),
                                    under = ToLight(hide.belly)](const Spot& at, Surface& surface) {
    const float up = at.normal.z + 0.15f * Sin(at.u * 26);  // smooth, with a wavy edge between back and belly
    surface.colour = up < 0.05f ? under : Mix(back, shade, SmoothStep(0.35f, 1, up));
    // v is 0 on the back and 0.5 below, so |v - 0.5| near 0.24 picks a band on both flanks at
    // once. The next line draws thin dark slits across it.
    const bool gills = at.u > 0.62f && at.u < 0.74f && std::fabs(std::fabs(at.v - 0.5f) - 0.24f) < 0.09f;
    if (gills && ToLine(at.u, 0.03f) < 0.006f) surface.colour = surface.colour * 0.25f;
  });
  beast.Body(body, 70, path, [](float t) {  // ends in a point, not in a round head
    // The first factor swells from the tail up to t = 0.6, the second thins the front. It leaves
    // 0.14 at t = 1 and would fall below 0 a little beyond, which the max catches.
    const float thick = SmoothStep(0, 0.6f, t) * (1 - Power(SmoothStep(0.55f, 1.25f, t), 1.3f) * 1.35f);
    return Vec2{20, 18} * std::max(thick, 0.0f) + Vec2{1.6f, 2};
  });

  // The body is still about 4.3 by 4.5 thick at its front end, and this ball rounds it off. Fit
  // its size again when the thickness above changes.
  beast.mesh.Ball(path(1), {6, 4.6f, 4.4f}, beast.plain);

  // The back fin is bent like the moon and shines like it.
  const int moon = beast.mesh.Plain(ToLight(hide.mark), 0.2f, 0.12f);
  const Vec3 back = path(0.56f) + Vec3{0, 0, 14};
  // Two sheets, 2.4 apart at the root and joined at the tip, make a wedge, so the fin keeps some
  // thickness when seen from behind.
  for (const float thickness : {-1.2f, 1.2f}) {
    beast.Fin(back + Vec3{19, thickness, 0}, back + Vec3{-15, thickness, 0}, back + Vec3{-25, 0, 46}, 4,
              moon);
  }
  const Vec3 tail = path(0.03f);
  for (const float thickness : {-1.0f, 1.0f}) {
    beast.Fin(tail + Vec3{10, thickness, 1}, tail + Vec3{-6, thickness, 1}, tail + Vec3{-28, 0, 42}, 8,
              beast.plain);
  }
  beast.Fin(tail + Vec3{6, 0, 0}, tail + Vec3{-5, 0, 0}, tail + Vec3{-18, 0, -16}, 10, beast.plain);
  for (const float side : {-1.0f, 1.0f}) {
    const Vec3 shoulder = path(0.62f);
    beast.Fin(shoulder + Vec3{10, side * 15, -4}, shoulder + Vec3{-12, side * 15, -4},
              shoulder + Vec3{-26, side * 50, -1}, 6, beast.plain);
  }
  const Vec3 jaw = path(0.86f);
  beast.mesh.Ball(jaw + Vec3{2, 0, -9}, {17, 10, 7}, beast.mesh.Plain(0x8A2030), 12);
  beast.mesh.Ball(jaw + Vec3{-1, 0, -16}, {17, 11, 5}, beast.belly, 12);
  // The angles run from -1.2 to 1.2 round the front of the mouth, and the product with a vector
  // stretches the circle to the jaw's oval. Lower tips reach 7 below the jaw point and upper ones
  // 10 below it, so the rows pass each other by 3.
  for (int i = 0; i < 9; ++i) {
    const float angle = (static_cast<float>(i) - 4) * 0.3f;
    const Vec3 low = jaw + Vec3{-1, 0, -13} + Heading(angle) * Vec3{16, 10, 0};
    beast.Spike(low, low + Vec3{1, 0, 6}, 1.7f, beast.bone);
    const Vec3 high = jaw + Vec3{2, 0, -4} + Heading(angle) * Vec3{17, 9, 0};
    beast.Spike(high, high + Vec3{0, 0, -6}, 1.7f, beast.bone);
  }
  beast.Eyes(path(0.84f) + Vec3{0, 0, 4}, 11, 3.2f, Color::Hex(0xE8F4FF));
  return std::move(beast.mesh);
}

Mesh Orca(const Hide& hide) {
  Beast beast(hide);
  const auto path = [](float t) { return Vec3{Mix(-66, 66, t), 0, 4 + 9 * Sin(t * 3.1f) - 3 * t}; };
  const int body = beast.Patterned(
      [white = ToLight(hide.belly), saddle = ToLight(hide.mark)](const Spot& at, Surface& surface) {
        // v runs all the way round, and folding it at the middle paints both flanks alike: the one
        // eye patch at 0.34 shows on each side.
        const float down = 1 - std::fabs(at.v * 2 - 1);  // 0 on top, 1 below
        const float eye = Length((at.u - 0.83f) * 9, (down - 0.34f) * 8);
        if (eye < 0.62f) surface.colour = white;
        const float grey = Length((at.u - 0.36f) * 6, down * 2.6f);
        surface.colour = Mix(surface.colour, saddle, SmoothStep(0.85f, 0.6f, grey) * 0.85f);
        // Comes after the saddle so that white wins where they meet. The edge waves between 0.50
        // and 0.74.
        if (down > 0.62f - 0.12f * Sin(at.u * 9)) surface.colour = white;
        surface.polish = 30;
      });
  beast.Body(body, 70, path, [](float t) { return Vec2{23, 22} * Fishlike(t) + Vec2{2, 2}; });
  const Vec3 back = path(0.54f) + Vec3{0, 0, 19};
  for (const float thickness : {-1.2f, 1.2f}) {
    beast.Fin(back + Vec3{12, thickness, 0}, back + Vec3{-12, thickness, -1}, back + Vec3{-11, 0, 44}, 5,
              beast.plain);
  }
  const Vec3 tail = path(0.02f);
  // The tips of the tail point to the sides, not up and down as on the shark, so the tail lies
  // nearly flat.
  for (const float side : {-1.0f, 1.0f}) {
    beast.Fin(tail + Vec3{8, 0, 1}, tail + Vec3{-6, 0, 3}, tail + Vec3{-18, side * 34, 12}, 10, beast.plain);
    const Vec3 shoulder = path(0.68f);
    beast.Fin(shoulder + Vec3{10, side * 16, -6}, shoulder + Vec3{-10, side * 16, -6},
              shoulder + Vec3{-14, side * 46, -9}, 11, beast.plain);
  }
  beast.Eyes(path(0.91f) + Vec3{0, 0, 2}, 9.5f, 2.2f);
  return std::move(beast.mesh);
}

Mesh Dolphin(const Hide& hide) {
  Beast beast(hide);
  const auto path = [](float t) { return Vec3{Mix(-66, 60, t), 0, 3 * Sin(t * kPi)}; };
  const int body = beast.Patterned([back = ToLight(hide.back), shade = ToLight(hide.shade),
                                    under = ToLight(hide.belly)](const Spot& at, Surface& surface) {
    const float down = 1 - std::fabs(at.v * 2 - 1) + 0.05f * Sin(at.u * 11);  // 0 on top, 1 below
    // Two steps make three bands: shade down to 0.2, back colour around 0.5, belly colour from
    // 0.64. The belly has to be mixed in last, since the first step is already complete there.
    surface.colour = Mix(shade, back, SmoothStep(0.2f, 0.5f, down));
    surface.colour = Mix(surface.colour, under, SmoothStep(0.56f, 0.64f, down));
    surface.polish = 30;
  });
  beast.Body(body, 60, path, [](float t) { return Vec2{16, 17} * Fishlike(t) + Vec2{1.5f, 1.5f}; });
  beast.mesh.Ball(path(1) + Vec3{4, 0, -2}, {15, 4.6f, 3.6f}, beast.plain, 10);  // the beak
  const Vec3 back = path(0.52f) + Vec3{0, 0, 14};
  for (const float thickness : {-1.0f, 1.0f}) {
    beast.Fin(back + Vec3{11, thickness, 0}, back + Vec3{-9, thickness, -1}, back + Vec3{-17, 0, 21}, 5,
              beast.plain);
  }
  const Vec3 tail = path(0.02f);
  for (const float side : {-1.0f, 1.0f}) {
    beast.Fin(tail + Vec3{8, 0, 1}, tail + Vec3{-5, 0, 1}, tail + Vec3{-14, side * 25, 1}, 9, beast.plain);
    const Vec3 shoulder = path(0.7f);
    beast.Fin(shoulder + Vec3{8, side * 12, -6}, shoulder + Vec3{-6, side * 12, -6},
              shoulder + Vec3{-13, side * 32, -12}, 8, beast.plain);
  }
  beast.Eyes(path(0.9f) + Vec3{0, 0, 1}, 7.5f, 1.9f);
  return std::move(beast.mesh);
}

// Winds along the surface, so that all of it can be seen.
Mesh Eel(const Hide& hide) {
  Beast beast(hide);
  const int rings = beast.mesh.Add({[=, back = ToLight(hide.back), shade = ToLight(hide.shade),
                                     under = ToLight(hide.belly)](const Spot& at, Surface& surface) {
    // Seven rings along the body, each centred where the fraction is 0.5: pure shade within 0.12
    // of it, pure back colour from 0.3 on.
    surface.colour = Mix(shade, back, SmoothStep(0.12f, 0.3f, std::fabs(Fraction(at.u * 7) - 0.5f)));
    // The cosine is lowest at v = 0.5, the underside. There 40 stripes run across, the first 0.3
    // of each darkened to 0.7.
    if (Cos(at.v * 2 * kPi) < -0.35f) surface.colour = under * (Fraction(at.u * 40) > 0.3f ? 1 : 0.7f);
    surface.shine = 0.25f;
    surface.polish = 14;
  }});
  // Sideways swings widen from 14 at the tail to 21 at the head, with a quicker rise and fall on
  // top. The last 0.15 lifts the neck by up to 12.
  const auto path = [](float t) {
    return Vec3{Mix(-78, 50, t), Mix(14, 21, t) * Sin(t * 10.5f),
                3 + 5 * Sin(t * 22 + 1) + 12 * SmoothStep(0.85f, 1, t)};
  };
  // Shared by the body and the comb, so that the comb's foot stays on the back when the thickness
  // changes.
  const auto radius = [](float t) { return Mix(1, 10, Power(t, 0.55f)); };
  beast.Body(rings, 120, path, [&](float t) { return Vec2{radius(t), radius(t)}; });

  const int comb =
      beast.mesh.Add({[fin = ToLight(hide.mark)](const Spot& at, Surface& surface) {
                        surface.colour =
                            fin * ((Fraction(at.u * 60) > 0.35f ? 1.2f : 0.7f) * (1 - 0.3f * at.v));
                        surface.sheer = 0.4f;
                      },
                      true, [](const Spot& at) { return at.v > 0.62f + 0.38f * Sin(at.u * 30 * kPi); }});
  beast.mesh.Grid(160, 3, comb, [&](float u, float v) {
    const float t = Mix(0.1f, 0.97f, u);
    const Vec3 at = path(t);
    // The foot is sunk by 0.5 to leave no gap. The comb's height follows the body's: 8 where the
    // path is at 7 or more, 4 at 3, and nothing at -1 or below.
    return at + Vec3{0, 0, radius(t) - 0.5f + 8 * v * SmoothStep(-1, 7, at.z)};
  });

  Vec3 head = path(1);
  // The wave puts path(1) at only about 10.8, so the limit applies and the head ends up at 19. The
  // tube below bridges the step from the body to it.
  head.z = std::max(head.z, 15.0f) + 4;
  Mesh& mesh = beast.mesh;
  mesh.Tube(path(0.97f), head, 9.5f, 10, rings, 14);
  mesh.Ball(head + Vec3{4, 0, 2}, {15, 11, 10}, beast.plain);
  mesh.Ball(head + Vec3{16, 0, -1}, {12, 8, 5.5f}, beast.plain);
  mesh.Ball(head + Vec3{14, 0, -6}, {11, 7, 3}, beast.belly);
  beast.Eyes(head + Vec3{8, 0, 7}, 8, 3.8f, Color::Hex(0xFFE27A));
  beast.Teeth(head + Vec3{11, 0, -4}, 12, 7, 3, 5);
  for (const float side : {-1.0f, 1.0f}) {
    beast.Spike(head + Vec3{-2, side * 6, 8}, head + Vec3{-16, side * 12, 18}, 2.6f, beast.mark);
  }
  // mesh is a reference to the beast's member, so a plain return would copy it.
  return std::move(mesh);
}

// All mouth, with a lamp before it.
Mesh Anglerfish(const Hide& hide) {
  Beast beast(hide);
  Mesh& mesh = beast.mesh;
  const int glow = mesh.Plain(ToLight(hide.mark), 0, 1.4f);
  const int spotted = beast.Patterned([light = ToLight(hide.mark)](const Spot& at, Surface& surface) {
    // Only the peaks of the grain pass 0.80, which leaves scattered spots. They shine in the same
    // colour as the lamp.
    if (Grain(at.place * 0.28f + Vec3{5, 0, 0}) > 0.80f) {
      surface.colour = light;
      surface.glow = 0.8f;
    }
  });
  mesh.Ball({-4, 0, 8}, {44, 33, 27}, spotted, 18);
  mesh.Ball({26, 0, 14}, {24, 27, 15}, spotted, 14);
  mesh.Ball({34, 0, -1}, {22, 25, 8}, beast.dark, 12);  // the throat
  mesh.Ball({32, 0, -9}, {32, 29, 8}, beast.skin, 14);  // and the lower jaw
  for (int i = 0; i < 11; ++i) {
    // From -1.35 to 1.35 round the front. The teeth stand on ovals 2 smaller than the lower jaw's,
    // and only odd i gets an upper tooth: five above, eleven below.
    const float angle = (static_cast<float>(i) - 5) * 0.27f;
    const Vec3 low = Vec3{32, 0, -4} + Heading(angle) * Vec3{30, 27, 0},
               high = Vec3{28, 0, 8} + Heading(angle) * Vec3{22, 25, 0};
    beast.Spike(low, low + Vec3{1, 0, 15 - 4 * Chance(i, 2)}, 2.3f, beast.bone);
    if (i % 2) beast.Spike(high, high + Vec3{4, 0, -9}, 2, beast.bone);
  }
  Vec3 from{16, 0, 28};
  for (int i = 1; i <= 7; ++i) {
    const float t = static_cast<float>(i) / 7;
    // At t = 0 this gives the starting point above. The rod is highest, at 55, near t = 0.63 and
    // bends down to about 44 at x = 72.
    const Vec3 to{16 + 56 * t, 0, 28 + 27 * Sin(t * 2.5f)};
    mesh.Tube(from, to, 2.2f - t, 2 - t, beast.plain, 7, Mesh::Ends::Open);
    from = to;
  }
  // After the loop, from holds the rod's last point, so the lamp stays on its tip however the
  // curve changes.
  mesh.Ball(from, {7, 7, 7}, glow, 9);
  beast.Eyes({32, 0, 24}, 17, 5.5f, Color::Hex(0xE8FFC0));
  beast.Fin({8, 0, 30}, {-40, 0, 16}, {-32, 0, 52}, 14, beast.plain);
  beast.Fin({-40, 0, 12}, {-46, 0, 2}, {-78, 0, 30}, 16, beast.plain);
  beast.Fin({-40, 0, 6}, {-46, 0, -4}, {-74, 0, -18}, 16, beast.plain);
  for (const float side : {-1.0f, 1.0f}) {
    beast.Fin({6, side * 29, 0}, {-16, side * 29, 0}, {-26, side * 58, 2}, 14, beast.plain);
  }
  return std::move(mesh);
}

// A flat kite with a saw before it and embers under its skin. Its tail lies flat: else nobody would see it
// from behind.
Mesh Sawray(const Hide& hide) {
  Beast beast(hide);
  Mesh& mesh = beast.mesh;
  const int embers = beast.Patterned([hot = ToLight(hide.mark)](const Spot& at, Surface& surface) {
    // Grain crosses 0.5 along winding lines, so a small difference from 0.5 marks thin cracks.
    // Heat is full within 0.010 and gone at 0.045, and the normal keeps it to the upper side.
    const float crack = std::fabs(Grain(at.place.x * 0.075f, at.place.y * 0.075f, 0.5f) - 0.5f);
    const float heat = SmoothStep(0.045f, 0.010f, crack) * SmoothStep(0, 0.4f, at.normal.z);
    surface.colour = Mix(surface.colour, hot, heat);
    surface.glow = heat;
  });
  // About 66 at the widest, near t = 0.48, and at least 6, so the kite doesn't shrink to a point.
  const auto halfWidth = [](float t) {
    return 60 * Power(Sin(kPi * Power(t, 0.9f) * 0.97f), 1.7f) + 6;
  };  // from the tail to the nose
  for (const float side : {-1.0f, 1.0f}) {
    // One sheet for the top and one for the underside, facing opposite ways. Both have thickness 0
    // at across = -1 and 1, where they meet.
    mesh.Grid(40, 30, embers, side > 0 ? Facing::Front : Facing::Back, [&](float u, float v) {
      const float across = v * 2 - 1, wide = halfWidth(u),
                  thick = 15 * Sin(kPi * (0.08f + 0.84f * u)) * Power(1 - std::fabs(across), 0.7f);
      // The square leaves the spine at rest and moves both wings alike, by up to 12 at their tips.
      const float flap = 12 * across * across * Sin(u * 4 + 0.4f);  // wings beat
      return Vec3{Mix(-50, 44, u) - 10 * across * across, across * wide,
                  3 + flap + side * thick * (side > 0 ? 1 : 0.5f)};
    });
  }
  mesh.Box({62, 0, 6}, {26, 0, 0}, {0, 4.2f, 0}, {0, 0, 1.4f}, beast.belly);
  for (int i = 0; i < 9; ++i) {
    // The teeth go from x = 41 to 85.8, within the blade's 36 to 88; their roots at 4 lie just
    // inside its half width of 4.2.
    const float x = 41 + static_cast<float>(i) * 5.6f;
    for (const float side : {-1.0f, 1.0f}) {
      beast.Spike({x, side * 4, 6}, {x + 2, side * 12, 6}, 2, beast.bone);
    }
  }
  Vec3 from{-44, 0, 6};
  for (int i = 1; i <= 9; ++i) {
    const float t = static_cast<float>(i) / 9;
    const Vec3 to{-44 - 76 * t, 14 * Sin(t * 5.5f), 6};
    // 0.11 is about one step of 1/9, so each piece begins as thick as the last one ended. The tail
    // thins from 4.4 to 1.2.
    mesh.Tube(from, to, 4.4f - 3.2f * (t - 0.11f), 4.4f - 3.2f * t, embers, 8, Mesh::Ends::Open);
    from = to;
  }
  // from is now the end of the tail, so the sting follows it.
  beast.Spike(from, from + Vec3{-10, 0, 8}, 3, beast.mark);
  beast.Eyes({27, 0, 16}, 10, 3.8f, Color::Hex(0xFFE27A));
  return std::move(mesh);
}
