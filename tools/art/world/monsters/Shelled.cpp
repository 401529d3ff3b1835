// Turtles, a crab and an isopod.
#include "world/monsters/Beast.h"

namespace {

// Half axes: AddShell scales them by v from 0 to 1, so the shell covers 108 by 82.
constexpr float kShellLength = 54, kShellWidth = 41;

// The middles of the shell's plates: a row on the spine, one on each side, small ones along the rim.
std::vector<Vec2> Plates() {
  std::vector<Vec2> middles;
  for (int i = -2; i <= 2; ++i) middles.push_back({static_cast<float>(i) * 17, 0});
  for (const float side : {-1.0f, 1.0f}) {
    for (int i = 0; i < 4; ++i) middles.push_back({(static_cast<float>(i) - 1.5f) * 18.5f, side * 18});
    for (int i = 0; i < 7; ++i) {
      // Angles run from 0.35 to 2.75 on each side, short of 0 and pi, where both sides would put a
      // plate on the same spot.
      const float angle = side * (0.35f + static_cast<float>(i) * 0.40f);
      middles.push_back({kShellLength * Cos(angle), (kShellWidth - 1) * Sin(angle)});
    }
  }
  return middles;
}

// toSeam is how much farther the second nearest middle is than the nearest, so it is 0 on a seam.
// It isn't a true distance: on the line between two middles 17 apart it falls from 17 to 0 within
// 8.5 units.
struct PlateSpot {
  int plate;
  float toMiddle, toSeam;
};
// Gives each place to its nearest middle. AddShell and the shell painters both ask here, which
// keeps the raised plates and the painted ones on the same edges. The list is built at the first
// call and kept.
PlateSpot OnPlates(Vec2 at) {
  static const std::vector<Vec2> kMiddles = Plates();
  PlateSpot spot{0, 1e9f, 0};
  float second = 1e9f;
  for (size_t i = 0; i < kMiddles.size(); ++i) {
    const float distance = (at - kMiddles[i]).Length();
    if (distance < spot.toMiddle) {
      // The old nearest becomes the second nearest. Distances of 10, 4 and 7 leave 4 and 7, so
      // toSeam is 3.
      second = spot.toMiddle;
      spot = {static_cast<int>(i), distance, 0};
    } else {
      second = std::min(second, distance);
    }
  }
  spot.toSeam = second - spot.toMiddle;
  return spot;
}

void AddShell(Beast& beast, int material, float height, float roundness) {
  // u goes round the shell, v from its top to its rim. The dome starts at height - 3 and ends at
  // -3.
  beast.mesh.Grid(72, 26, material, Facing::Back, [&](float u, float v) {
    const Vec2 at{kShellLength * v * Cos(u * 2 * kPi), kShellWidth * v * Sin(u * 2 * kPi)};
    const float dome = height * Power(1 - Power(v, roundness), 0.8f) - 3;
    // A plate rises by 2.8 once toSeam reaches 7, and by only half of that at the rim. The point's
    // u and v are set to at.x and at.y, not to the grid's own, because the shell painters hand
    // them back to OnPlates.
    return GridPoint({at, dome + 2.8f * SmoothStep(0, 7, OnPlates(at).toSeam) * (1 - 0.5f * v)}, at.x, at.y);
  });
}

void AddTurtleBody(Beast& beast) {
  Mesh& mesh = beast.mesh;
  mesh.Ball({58, 0, 3}, {15, 9, 8}, beast.skin);
  mesh.Ball({72, 0, 8}, {13, 11, 10}, beast.skin);
  mesh.Ball({82, 0, 5}, {7, 7, 5}, beast.belly);
  beast.Eyes({76, 0, 13}, 8.2f, 4);
  for (const float side : {-1.0f, 1.0f}) {
    mesh.Ball({36, side * 50, -3}, {12, 30, 4.5f}, beast.skin, 10, side * -0.55f);
    mesh.Ball({-42, side * 38, -4}, {9, 18, 3.5f}, beast.skin, 10, side * 0.8f);
  }
  mesh.Ball({-62, 0, -2}, {13, 4, 3}, beast.skin);
}

}  // namespace

Mesh Turtle(const Hide& hide) {
  Beast beast(hide);
  const Rgb middle = Mix(ToLight(hide.mark), {1, 1, 1}, 0.2f);
  const int shell = beast.mesh.Add({[=, pale = ToLight(hide.mark), seam = Light(0xE0B24A),
                                     deep = ToLight(hide.mark) * 0.34f](const Spot& at, Surface& surface) {
    const PlateSpot spot = OnPlates({at.u, at.v});
    // The weight of deep is at most 0.15 at a plate's middle and 0.7 to 0.95 from 13 units on.
    // Chance takes only the plate's number, so its share is the same all over one plate.
    Rgb colour =
        Mix(pale, deep, Clamp01(Clamp01(spot.toMiddle / 13) * 0.8f + 0.25f * Chance(spot.plate, 3) - 0.1f));
    if (spot.toMiddle < 5) colour = Mix(colour, middle, 0.5f * (1 - spot.toMiddle / 5));
    surface.colour = Mix(seam, colour, SmoothStep(1.2f, 2.6f, spot.toSeam));
    surface.shine = 0.22f;
    surface.polish = 14;
  }});
  AddShell(beast, shell, 27, 2.3f);
  AddTurtleBody(beast);
  // A plain return would copy the mesh, since it is a member of a local and not a local itself.
  return std::move(beast.mesh);
}

// Its plates are basalt, molten in the seams, with a small crater on top.
Mesh LavaTortoise(const Hide& hide) {
  Beast beast(hide);
  const int shell =
      beast.mesh.Add({[rock = ToLight(hide.shade), hot = hide.mark](const Spot& at, Surface& surface) {
        const PlateSpot spot = OnPlates({at.u, at.v});
        // Full heat up to 0.6 from the seam, none beyond 3.6 to 5.6; the grain moves that outer
        // limit and so frays the edge.
        const float fine = Grain(at.place * 0.3f), heat = 1 - SmoothStep(0.6f, 3.6f + 2 * fine, spot.toSeam);
        surface.colour =
            Mix(rock * (0.6f + 0.9f * fine), ToLight(Mix(hot, Color::Hex(0xFFE08A), heat * heat)), heat);
        surface.glow = heat * 1.1f;
      }});
  AddShell(beast, shell, 36, 1.9f);
  const int lava = beast.mesh.Plain(0xFFB84A, 0, 1.4f), rock = beast.mesh.Plain(ToLight(hide.shade));
  // The dome's top is at 36 - 3 = 33, so a foot at 28 is sunk into it. The lava disc ends 0.6
  // above the crater's rim, or the rock's end would hide it.
  beast.mesh.Tube({-4, 0, 28}, {-4, 0, 44}, 17, 9, rock, 11);
  beast.mesh.Tube({-4, 0, 44}, {-4, 0, 44.6f}, 6.5f, 6.5f, lava, 11);
  for (int i = 0; i < 10; ++i) {
    const Vec3 out = Heading(static_cast<float>(i) * 2 * kPi / 10 + 0.3f);
    // At 0.78 of the way to the rim the dome of 36 and 1.9 is about 13.5 high, plus up to 1.7 for
    // a plate, hence 15. Adjust it when the shell's height or roundness changes.
    const Vec3 root = out * Vec3{kShellLength * 0.78f, kShellWidth * 0.78f, 0} + Vec3{0, 0, 15};
    beast.Spike(root, root + out * 7 + Vec3{0, 0, 12}, 5, rock);
  }
  AddTurtleBody(beast);
  return std::move(beast.mesh);
}

Mesh Crab(const Hide& hide) {
  Beast beast(hide);
  Mesh& mesh = beast.mesh;
  const int shell = beast.Patterned([pale = ToLight(hide.mark)](const Spot& at, Surface& surface) {
    const float spots = Grain(at.place.x * 0.13f + 3, at.place.y * 0.13f, 0.5f);
    surface.colour =
        Mix(surface.colour, pale, SmoothStep(0.62f, 0.70f, spots) * SmoothStep(0.3f, 0.7f, at.normal.z));
  });
  mesh.Ball({0, 0, 6}, {32, 42, 19}, shell, 16);
  for (int i = 0; i < 9; ++i) {  // coral grows on its back
    // Chance depends on its numbers alone, so the coral comes out the same each time. The second
    // number keeps the draws for one i apart.
    const Vec3 root{-18 + 30 * Chance(i, 1), -26 + 52 * Chance(i, 2), 21 - 4 * Chance(i, 3)};
    for (int branch = 0; branch < 3; ++branch) {
      const Vec3 tip = root + Heading(static_cast<float>(branch) * 2.1f + Chance(i, 4) * 6) * 5 +
                       Vec3{0, 0, 8 + 6 * Chance(i, branch, 5)};
      mesh.Tube(root, tip, 2, 1.2f, beast.mark, 6);
    }
  }
  for (const float side : {-1.0f, 1.0f}) {
    // The stalks end at 12 to the side and 30 up, just under the eyes set below with 12 and 32;
    // move them together.
    mesh.Tube({26, side * 10, 16}, {33, side * 12, 30}, 2.2f, 1.8f, beast.skin, 8);
    for (int i = 0; i < 3; ++i) {
      const float back = static_cast<float>(i) * 17;
      beast.Leg({10 - back, side * 36, 6}, {14 - back * 1.4f, side * 58, 17},
                {12 - back * 1.7f, side * 72, -9}, 4.6f, beast.skin);
    }
    // The arm, and a claw of two fingers that opens ahead.
    mesh.Tube({22, side * 30, 8}, {44, side * 46, 14}, 6.5f, 6, beast.skin, 10);
    const Vec3 hand{58, side * 38, 17};
    mesh.Ball(hand, {17, 11, 11}, shell, 10, side * -0.5f);
    // The same turn as the hand's, so that the fingers follow it. aside is ahead turned by a
    // quarter.
    const Vec3 ahead = Heading(side * -0.5f), aside{-ahead.y, ahead.x, 0};
    for (const float finger : {-1.0f, 1.0f}) {
      const Vec3 root = hand + ahead * 11 + aside * (finger * 6),
                 knuckle = root + ahead * 11 + aside * (finger * 5);
      // Each finger goes from 6 to 11 off the claw's axis and its tip comes back to 5, which
      // leaves the claw open by 10.
      mesh.Tube(root, knuckle, 5.5f, 4.4f, shell, 9);
      mesh.Tube(knuckle, knuckle + ahead * 12 - aside * (finger * 6), 4.4f, 0.6f, beast.bone, 9);
    }
  }
  beast.Eyes({34, 0, 32}, 12, 4.6f);
  return std::move(mesh);
}

// Nine plates that overlap like tiles, pale at their edges.
Mesh Isopod(const Hide& hide) {
  Beast beast(hide);
  Mesh& mesh = beast.mesh;
  constexpr int kPlates = 9;
  const int armour = beast.Patterned([rim = ToLight(hide.mark)](const Spot& at, Surface& surface) {
    surface.colour = Mix(
        surface.colour, rim,
        std::max(SmoothStep(0.72f, 0.95f, at.u), 0.6f * SmoothStep(0.75f, 0.95f, std::fabs(at.v * 2 - 1))));
    surface.shine = 0.4f;
  });
  // 39 in the middle of the body and 3 at its ends, for a place from -1 at the tail to 1 at the
  // head.
  const auto halfWidth = [](float place) { return 36 * Power(1 - Power(std::fabs(place), 2.8f), 0.55f) + 3; };
  for (int i = 0; i < kPlates; ++i) {  // from the tail to the head, each over the one behind
    const float first = static_cast<float>(i) / kPlates * 2 - 1;
    mesh.Grid(8, 18, armour, [&](float u, float v) {
      // Plates start 2/9 apart but are 2.5/9 long, so neighbours overlap. u = 1 is the rear edge.
      // The clamp keeps the ends about 12 wide to a side; without it they would shrink to 3.
      const float place = first + (1 - u) * 2.5f / kPlates - 0.06f, across = v * 2 - 1,
                  wide = halfWidth(std::clamp(place, -0.97f, 0.97f));
      // The rear edge is 1.5 higher and 2 wider to a side, which lifts it clear of the plate
      // behind.
      const float high = wide * 0.66f + 1.5f * u;
      return GridPoint({place * 62, -across * (wide + 2 * u), high * Power(1 - across * across, 0.6f) - 4}, u,
                       v);
    });
  }
  mesh.Ball({58, 0, 6}, {15, 19, 12}, beast.skin, 12);
  beast.Eyes({66, 0, 11}, 12, 5, Color::Hex(0x2A3A5A));
  for (const float side : {-1.0f, 1.0f}) {
    Vec3 from{70, side * 8, 8};
    for (int i = 1; i <= 6; ++i) {  // antennae
      const float t = static_cast<float>(i) / 6;
      const Vec3 to{70 + 22 * t, side * (8 + 26 * t * t), 8 + 17 * Sin(t * 2.6f)};
      mesh.Tube(from, to, 1.9f - t, 1.7f - t, beast.mark, 6, Mesh::Ends::Open);
      from = to;
    }
    for (int i = 0; i < 6; ++i) {
      const float x = 42 - static_cast<float>(i) * 16;
      beast.Leg({x, side * 26, 0}, {x + 3, side * 44, 6}, {x - 2, side * 52, -9}, 3, beast.belly);
    }
    for (int i = 0; i < 2; ++i) {
      beast.Fin({-56, side * static_cast<float>(4 + i * 8), 0},
                {-60, side * static_cast<float>(14 + i * 10), -2},
                {-88 + static_cast<float>(i) * 8, side * static_cast<float>(12 + i * 18), 2}, 10, beast.mark);
    }
  }
  for (int i = 0; i < 6; ++i) {  // ice along the back
    const float x = -44 + static_cast<float>(i) * 17;
    // The height of the plates along the spine, as the grid above works it out; x / 62 undoes its
    // place * 62. Change both together, or the ice floats or sinks.
    beast.Spike({x, 0, halfWidth(x / 62) * 0.66f - 4}, {x - 5, 0, halfWidth(x / 62) * 0.66f + 10}, 4,
                beast.mark);
  }
  return std::move(mesh);
}
