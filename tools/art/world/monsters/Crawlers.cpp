// Four legs and a long tail.
#include "world/monsters/Beast.h"

// Builds two long four-legged animals, each from one curve and one girth along it. Body sweeps the
// skin over them, and then the head, legs and back spikes are placed by asking the same two
// functions, so they follow when the curve is changed. The second animal also carries a fire at
// the start of its curve, the raised tip of its tail.
Mesh Crocodile(const Hide& hide) {
  Beast beast(hide);
  Mesh& mesh = beast.mesh;
  // The bend fades towards t = 1, so the head lies on the middle line.
  const auto path = [](float t) { return Vec3{Mix(-82, 34, t), 17 * Sin(t * 4.6f - 0.4f) * (1 - t), 3}; };
  const auto girth = [](float t) {
    // The step starts below 0 and a little is added, so the tail tip keeps some thickness: about
    // 1.8 by 2.6 at t = 0, against 20 by 15 from t = 0.75.
    return Vec2{19, 13} * Power(SmoothStep(-0.15f, 0.75f, t), 1.2f) + Vec2{1, 2};
  };
  const int scales = beast.Patterned([](const Spot& at, Surface& surface) {
    // Each distance is divided by its own spacing, so seams along and around get comparable
    // widths; the nearer one counts.
    const float seam = std::min(ToLine(at.u, 0.034f) / 0.034f, ToLine(at.v, 0.0625f) / 0.0625f);
    if (at.normal.z > 0.1f) {
      surface.colour = surface.colour * (0.62f + 0.38f * SmoothStep(0.02f, 0.16f, seam));
    }
  });
  beast.Body(scales, 70, path, girth);
  for (int i = 0; i < 17; ++i) {  // two rows of plates that meet on the tail
    // Up to t = 0.35 `apart` is 0, so the first six pairs coincide in a single row. From t = 0.6
    // they stand 7 to each side.
    const float t = 0.06f + static_cast<float>(i) * 0.052f, apart = 7 * SmoothStep(0.35f, 0.6f, t);
    for (const float side : {-1.0f, 1.0f}) {
      // Spikes are open at the root, so they start 1.5 below the top of the back, inside the body.
      const Vec3 root = path(t) + Vec3{0, side * apart, girth(t).y - 1.5f};
      beast.Spike(root, root + Vec3{-3, 0, 8.5f}, 4, beast.mark);
    }
  }
  const Vec3 head = path(1) + Vec3{4, 0, 5};
  mesh.Ball(head, {19, 16, 11}, beast.skin, 12);
  mesh.Ball(head + Vec3{29, 0, 1}, {29, 10, 5}, beast.skin, 12);
  mesh.Ball(head + Vec3{28, 0, -6}, {28, 10, 4}, beast.belly, 12);
  mesh.Ball(head + Vec3{53, 0, 5}, {5, 7, 4}, beast.skin, 8);
  beast.Teeth(head + Vec3{10, 0, -1}, 44, 11, 8, 6);
  for (const float side : {-1.0f, 1.0f}) mesh.Ball(head + Vec3{6, side * 9, 9}, {6, 5, 5}, beast.skin, 8);
  beast.Eyes(head + Vec3{9, 0, 12}, 9.5f, 3.8f, Color::Hex(0xF6D34A));
  for (const float side : {-1.0f, 1.0f}) {
    // Front feet reach ahead along the curve and hind feet back. All end at z = -5, under the
    // water.
    beast.Leg(path(0.90f) + Vec3{0, side * 14, 0}, path(0.94f) + Vec3{0, side * 34, 2},
              path(0.98f) + Vec3{4, side * 40, -8}, 6, beast.skin);
    beast.Leg(path(0.52f) + Vec3{0, side * 13, 0}, path(0.48f) + Vec3{0, side * 31, 2},
              path(0.44f) + Vec3{0, side * 37, -8}, 6, beast.skin);
  }
  return std::move(mesh);
}

// Its tail burns.
Mesh Salamander(const Hide& hide) {
  Beast beast(hide);
  Mesh& mesh = beast.mesh;
  const int spots = beast.Patterned([hot = ToLight(hide.mark)](const Spot& at, Surface& surface) {
    // The cosine has the same value at v = 0 and v = 1, so no seam shows along the back; it also
    // makes both flanks alike.
    const float spot = Grain(at.u * 17, Cos(at.v * 2 * kPi) * 1.7f + 4, 0.5f);
    const float in = SmoothStep(0.60f, 0.68f, spot) * SmoothStep(-0.1f, 0.2f, at.normal.z);
    surface.colour = Mix(surface.colour, hot, in);
    surface.glow = 0.5f * in;
  });
  const auto path = [](float t) {
    // 1 at the tip and 0 from t = 0.42 on; squared, it lifts the tail gently at first, up to z =
    // 32.
    const float tail = 1 - SmoothStep(0, 0.42f, t);
    return Vec3{Mix(-74, 44, t), 26 * Sin(t * 5.2f + 0.2f) * (1 - 0.6f * t), 5 + 27 * tail * tail};
  };
  const auto girth = [](float t) {
    return Vec2{16, 13} * Power(SmoothStep(-0.1f, 0.62f, t), 1.3f) * (1 - 0.25f * SmoothStep(0.8f, 1, t)) +
           Vec2{1.8f, 1.8f};
  };
  beast.Body(spots, 80, path, girth);
  // This curve ends about 8 off the middle line, so everything on the head is placed from its end
  // and not from y = 0.
  const Vec3 head = path(1) + Vec3{6, 0, 4};
  mesh.Ball(head, {22, 19, 11}, spots, 14);
  mesh.Ball(head + Vec3{10, 0, -3}, {16, 15, 6}, beast.belly, 12);
  beast.Eyes(head + Vec3{9, 0, 8}, 12, 5.2f, Color::Hex(0xFFE27A));
  for (int i = 0; i < 12; ++i) {
    const float t = 0.3f + static_cast<float>(i) * 0.055f;
    const Vec3 root = path(t) + Vec3{0, 0, girth(t).y - 1};
    beast.Spike(root, root + Vec3{-5, 0, 9}, 2.8f, beast.mark);
  }
  for (const float side : {-1.0f, 1.0f}) {
    beast.Leg(path(0.86f) + Vec3{0, side * 12, 0}, path(0.92f) + Vec3{0, side * 32, 5},
              path(0.97f) + Vec3{6, side * 42, -6}, 5.5f, beast.skin);
    beast.Leg(path(0.50f) + Vec3{0, side * 11, 0}, path(0.46f) + Vec3{0, side * 31, 5},
              path(0.42f) + Vec3{-4, side * 40, -6}, 5.5f, beast.skin);
  }
  const int flame = mesh.Plain(0xFF8A2A, 0, 1.3f), heart = mesh.Plain(0xFFE68A, 0, 1.6f);
  const Vec3 end = path(0);
  for (int i = 0; i < 9; ++i) {
    // Steps of 2.4 radians are close to the golden angle, so the nine flames spread around without
    // forming rows. Their tips keep half the offset, which draws the fire together.
    const Vec3 off = Heading(static_cast<float>(i) * 2.4f) * (6.5f * Chance(i, 1) + 1);
    beast.Spike(end + off, end + off * 0.5f + Vec3{-4, 0, 15 + 17 * Chance(i, 2)}, 5.5f, flame);
  }
  // Covers the open roots of the flames and the end of the tail.
  mesh.Ball(end + Vec3{0, 0, 2}, {8, 8, 8}, flame, 9);
  beast.Spike(end + Vec3{2, -5, 2}, end + Vec3{-1, -6, 19}, 5, heart);
  return std::move(mesh);
}
