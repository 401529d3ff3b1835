// Enemies that are no ships, though they sail among them.
#include "world/monsters/Beast.h"

namespace {
// Builds two creatures as meshes, one with eight arms and one a hollow lit pumpkin, and the
// swimming motion of the first. The arms are swept along computed curves, and their points are
// then numbered by arm and by piece. KrakenRig finds its joints by reading those numbers and the u
// of each point back from the finished mesh, so it has to run after Kraken. Both share the
// constants here and the angles at which the arms stand, and a change to either must suit both.
constexpr int kArms = 8;
// Below the first an arm counts as body, between the two it is the root piece, beyond the second
// the tip piece.
constexpr float kShoulder = 0.10f, kElbow = 0.45f;  // on an arm's length
}  // namespace

Mesh Kraken(const Hide& hide) {
  Beast beast(hide);
  Mesh& mesh = beast.mesh;
  const int spotted = beast.Patterned([light = ToLight(hide.mark)](const Spot& at, Surface& surface) {
    // Grain is sampled by place and not by u and v, so one pattern runs on from the mantle to the
    // ball below it.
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

  const int arm = beast.Patterned([pale = ToLight(hide.belly)](const Spot& at, Surface& surface) {
    // v is 0.5 on the underside, so this is the distance from its middle line; the rows lie at v
    // 0.38 and 0.62. Past 0.24 the plain skin stays.
    const float below = std::fabs(at.v - 0.5f);  // suckers in two rows
    if (below > 0.24f) return;
    const float sucker = Length(ToLine(at.u + 0.02f, 0.04f) / 0.02f, (below - 0.12f) * 12);
    surface.colour = Mix(pale, pale * 0.5f, SmoothStep(0.5f, 0.8f, sucker));
  });
  for (int i = 0; i < kArms; ++i) {
    // The half step keeps arms off the axes: the first stands at 22.5 degrees. KrakenRig repeats
    // this angle.
    const float angle = (static_cast<float>(i) + 0.5f) * 2 * kPi / kArms, own = Chance(i, 3);
    const Vec3 out = Heading(angle), side{out.y, -out.x, 0};
    const float length = 92 + 18 * own, sway = (i % 2 ? 11.0f : -11.0f);
    // Out along the water, up, and over into a curl that ends in a thin tip.
    const auto rise = [=](float t) {
      // The slope in radians at t. It starts at -0.25, climbs steeply by the middle, and the fifth
      // power then throws it over: with `own` at 0 it ends at 1.65 - 4 = -2.35, past straight
      // down.
      return -0.25f + 1.9f * SmoothStep(0.1f, 0.55f, t) - (4 + own) * Power(t, 5);
    };
    const auto path = [=](float t) {
      constexpr int kSteps = 24;
      Vec3 at = out * 14 + Vec3{0, 0, 4};
      // Adds up the slope from the root to t in 24 steps, each taken at its middle. The steps sum
      // to length * t, so t stays in proportion to the way along the arm, apart from the sway.
      for (int step = 0; step < kSteps; ++step) {
        const float angleHere = rise(t * (static_cast<float>(step) + 0.5f) / kSteps);
        at += (out * Cos(angleHere) + Vec3{0, 0, Sin(angleHere)}) * (length * t / kSteps);
      }
      return at + side * (sway * Sin(t * 4));
    };
    const size_t first = mesh.points.size();
    mesh.Grid(60, 16, arm, Facing::Back, [&](float t, float around) {
      // Body would take its side from the upright axis, which fails where the curl points straight
      // down. A fixed side for the whole arm keeps the rings from twisting there.
      const Vec3 along = Normalized(path(t + 0.01f) - path(t - 0.01f)), up = Normalized(Cross(side, along));
      const float girth = Mix(11, 1, Power(t, 0.8f));
      return GridPoint(path(t) + (up * Cos(around * 2 * kPi) + side * Sin(around * 2 * kPi)) * girth, t,
                       around);
    });
    for (size_t point = first; point < mesh.points.size(); ++point) {
      const float t = mesh.points[point].u;
      // Arm 3 gets parts 7 and 8: t = 0.05 is part 0, 0.3 is 7 and 0.6 is 8.
      mesh.points[point].part = t < kShoulder ? 0 : 1 + 2 * i + (t > kElbow ? 1 : 0);
    }
  }
  // `mesh` is a reference into the beast, so without the move the whole mesh would be copied.
  return std::move(mesh);
}

// Each arm sways and curls in its own time.
Rig KrakenRig(Mesh& beast) {
  constexpr float kSeconds = 4;
  constexpr int kMoments = 32;
  Rig rig;
  Motion swim{"Swim", {}, std::vector<std::vector<Pose>>(2 * kArms)};
  // The last moment is a full turn after the first, so the motion closes into a loop.
  for (int moment = 0; moment <= kMoments; ++moment)
    swim.moments.push_back(kSeconds * static_cast<float>(moment) / kMoments);
  for (int part = 1; part <= 2 * kArms; ++part) {
    const bool isTip = part % 2 == 0;
    Vec3 pivot;
    float count = 0;
    for (const Spot& point : beast.points) {
      // Takes just the first rings of a piece, whose centre is the joint. Rings are 1/60 apart, so
      // a window of 0.02 holds at least one; with coarser arms it could be empty, and `count`
      // divides below.
      if (point.part != part || point.u > (isTip ? kElbow : kShoulder) + 0.02f) continue;
      pivot += point.place;
      ++count;
    }
    // Part n is entry n - 1, so the order of pushing matters. A tip hangs on its root, a root on
    // the body.
    rig.parts.push_back({pivot * (1 / count), isTip ? part - 1 : 0});
    const float arm = static_cast<float>((part - 1) / 2), late = arm * 2.4f + (isTip ? 1.2f : 0);
    const Vec3 out = Heading((arm + 0.5f) * 2 * kPi / kArms), aside{out.y, -out.x, 0};
    for (const float time : swim.moments) {
      const float turn = 2 * kPi * time / kSeconds - late;
      // The axis circles through an ellipse and its length stays between 0.8 and 1, so it can be
      // normalized and also scales the turn.
      const Vec3 axis = aside * Sin(turn) + Vec3{0, 0, 0.8f * Cos(turn)};
      swim.poses[static_cast<size_t>(part - 1)].push_back(
          {Normalized(axis), (isTip ? 0.34f : 0.15f) * axis.Length()});
    }
  }
  rig.motions.push_back(std::move(swim));
  return rig;
}

// A hollow pumpkin with a light inside and a face on either side. Its stem holds a lantern ahead.
Mesh PumpkinShip(const Hide& hide) {
  Beast beast(hide);
  Mesh& mesh = beast.mesh;
  constexpr float kRadius = 37;
  const auto carved = [](float y,
                         float z) {  // the face, seen from ahead; the middle of the pumpkin is at 0, 0
    const float wide = std::fabs(y);
    const bool eye = z > 3 && z < 16 && wide > 5 && wide < 19 && z - 3 < 13 - std::fabs(wide - 12) * 1.9f;
    const bool nose = z > -4 && z < 2 && wide < 3.5f - (z + 4) * 0.5f;
    // The teeth are a zigzag that repeats every 9 across: the mouth is 10 high at y = 0 and 6.15
    // at y = 4.5.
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
        // The same ball as in the grid below, without ribs, dent or the lift of 19. The two must
        // agree, or the face slips. x is left out, which puts the face on both ends.
        const float y = Sin(at.u * 2 * kPi) * Sin(at.v * kPi) * kRadius, z = Cos(at.v * kPi) * kRadius * 0.8f;
        if (carved(y, z)) {
          surface.colour = light;
          surface.glow = 1.5f;
        }
      }});
  mesh.Grid(96, 40, rind, Facing::Back, [&](float u, float v) {
    // The same sine as in the paint, so the dark stripes fall into the twelve grooves, where the
    // radius is 7% smaller.
    const float around = u * 2 * kPi, down = v * kPi, rib = 1 - 0.07f * (1 - std::fabs(Sin(u * kPi * 12)));
    // Presses the top in around the stem by up to 16%; the effect is gone well before the equator.
    const float dent = 1 - 0.16f * Exp(-down * down * 9);
    return Vec3{kRadius * Sin(down) * Cos(around) * rib, kRadius * Sin(down) * Sin(around) * rib,
                19 + kRadius * 0.8f * Cos(down) * rib * dent};
  });
  const int stem = mesh.Plain(0x6E8A3C), leaf = mesh.Plain(0x4F8A3A), iron = mesh.Plain(0x3A3238, 0.4f),
            lamp = mesh.Plain(ToLight(hide.mark), 0, 1.4f);
  // The height peaks at 84 near t = 0.75 and drops to about 78 at the end, so the stem bows over
  // before the lantern hangs from it.
  const auto path = [](float t) { return Vec3{-4 + 44 * t * t, 0, 42 + 42 * Sin(t * 2.1f)}; };
  beast.Body(stem, 24, path, [](float t) { return Vec2{1, 1} * Mix(9, 2.4f, Power(t, 0.5f)); });
  for (const float side : {-1.0f, 1.0f}) {
    beast.Fin({4, side * 4, 48}, {-8, side * 4, 48}, {-10, side * 34, 50}, 16, leaf);
  }
  const Vec3 hook = path(1);
  mesh.Tube(hook, hook - Vec3{0, 0, 8}, 0.9f, 0.9f, iron, 5);
  mesh.Tube(hook - Vec3{0, 0, 8}, hook - Vec3{0, 0, 12}, 2, 6.5f, iron, 8);
  mesh.Tube(hook - Vec3{0, 0, 12}, hook - Vec3{0, 0, 23}, 5.5f, 4.6f, lamp, 8);
  mesh.Tube(hook - Vec3{0, 0, 23}, hook - Vec3{0, 0, 25}, 5.6f, 5.6f, iron, 8);
  return std::move(mesh);
}
