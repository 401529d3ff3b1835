#include "world/monsters/Beast.h"

Beast::Beast(const Hide& hide_) : hide(hide_) {
  skin = mesh.Add({[back = ToLight(hide.back), shade = ToLight(hide.shade), under = ToLight(hide.belly)](
                       const Spot& at, Surface& surface) {
    const float fine = Grain(at.place * 0.35f);
    surface.colour = Mix(shade, back, Clamp01(SmoothStep(0.3f, 0.55f, fine) * 0.6f + 0.4f * at.normal.z));
    surface.colour = Mix(surface.colour, under, SmoothStep(0.05f, -0.35f, at.normal.z));
    surface.shine = 0.2f;
    surface.polish = 13;
  }});
  plain = mesh.Plain(ToLight(hide.back), 0.2f);
  mark = mesh.Plain(ToLight(hide.mark), 0.2f);
  belly = mesh.Plain(ToLight(hide.belly), 0.1f);
  bone = mesh.Plain(0xFDF6E0);
  dark = mesh.Plain(0x1A1420);
}

int Beast::Patterned(std::function<void(const Spot&, Surface&)> paint) {
  return mesh.Add({[under = mesh.materials[static_cast<size_t>(skin)].paint, paint = std::move(paint)](
                       const Spot& at, Surface& surface) {
    under(at, surface);
    paint(at, surface);
  }});
}

void Beast::Fin(Vec3 front, Vec3 back, Vec3 tip, float chord, int material) {
  const int blade = mesh.Add(
      {[paint = mesh.materials[static_cast<size_t>(material)].paint](const Spot& at, Surface& surface) {
         paint(at, surface);
         surface.colour =
             surface.colour * (0.80f + 0.28f * SmoothStep(0.02f, 0.06f, ToLine(at.u, 0.16f)));  // rays
         surface.sheer = 0.3f;
       },
       true});
  const Vec3 along = Normalized(back - front) * chord;
  mesh.Grid(12, 10, blade, [&](float u, float v) {
    // Both edges sweep back towards the tip, which is notched.
    const Vec3 root = Mix(front, back, u),
               edge = tip + along * (u - 0.3f) - (tip - root) * (0.16f * Sin(u * kPi));
    const float sweep = Power(v, 1.25f);
    return Vec3{Mix(root.x, edge.x, sweep), Mix(root.y, edge.y, v), Mix(root.z, edge.z, v)};
  });
}

void Beast::Eyes(Vec3 between, float apart, float size, Color white) {
  const int eye = mesh.Plain(ToLight(white), 0.3f, 0.25f);
  for (const float side : {-1.0f, 1.0f}) {
    const Vec3 at = between + Vec3{0, side * apart, 0};
    mesh.Ball(at, {size, size * 0.85f, size}, eye, 8);
    mesh.Ball(at + Vec3{size * 0.45f, side * size * 0.36f, size * 0.2f}, Vec3{0.62f, 0.58f, 0.68f} * size,
              dark, 7);
  }
}

void Beast::Leg(Vec3 hip, Vec3 knee, Vec3 foot, float thickness, int material) {
  mesh.Tube(hip, knee, thickness, thickness * 0.8f, material, 8);
  mesh.Ball(knee, Vec3{1, 1, 1} * (thickness * 0.9f), material, 6);
  mesh.Tube(knee, foot, thickness * 0.8f, thickness * 0.25f, material, 8);
}

void Beast::Teeth(Vec3 root, float length, float width, int count, float size) {
  for (int i = 0; i < count; ++i) {
    const float ahead = (static_cast<float>(i) + 0.5f) / static_cast<float>(count);
    for (const float side : {-1.0f, 1.0f}) {
      const Vec3 at = root + Vec3{ahead * length, side * width * (1 - 0.45f * ahead), 0};
      Spike(at, at + Vec3{0, side * size * 0.25f, -size}, size * 0.3f, bone);
    }
  }
}
