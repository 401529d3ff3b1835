/*
 * Builds towers, houses, piers, walls and other masonry out of tubes, grids and boxes in a mesh it
 * does not own. The constructor adds the materials and keeps their numbers, which the building
 * methods then pass along with each shape. Larger buildings are put together from shared parts
 * such as Storey, Cone, Flag and Gun. The condition and seed given at the start run through all of
 * it: a ruin gets soot, ragged wall tops and rubble, and the same seed gives the same damage.
 */
#include "world/masonry/Mason.h"

#include "world/render/Grain.h"

namespace {

// Used by the stone pattern and by Storey when it rounds its circumference; the two have to agree
// or a seam shows.
constexpr float kStoneWidth = 7.2f, kStoneHeight = 4.4f;

// A whole number of stones, or of tiles, around a drum: no seam shows where they meet.
float WholePieces(float around, float piece) {
  // A drum of radius 17 measures 106.8 around, which is 14.8 stones of 7.2. Rounded to 15 it gives
  // 108, and the stones are drawn very slightly narrower.
  return std::nearbyint(around / piece) * piece;
}

}  // namespace

Mason::Mason(Mesh& mesh, const Stonework& colours, Condition condition, int seed)
    : mesh_(mesh), condition_(condition), seed_(seed) {
  // Holds copies of the condition and seed, not the Mason itself, which may be a temporary that is
  // gone while the mesh still uses its materials.
  const auto scorched = [ruined = condition == Condition::Ruined, own = static_cast<float>(seed)](Rgb colour,
                                                                                                  Vec3 at) {
    static const Rgb kSoot = Light(0x1B1512);
    if (!ruined) return colour;
    // Soot follows the position in the mesh, so a patch runs on from wall to roof to wood. The
    // seed shifts the pattern.
    const float burnt = RoughGrain(at.x * 0.09f + own * 3, at.y * 0.09f, at.z * 0.09f, 3);
    return Mix(colour, kSoot, SmoothStep(0.48f, 0.60f, burnt) * 0.9f);
  };

  // u runs around the wall, v up, both in lengths.
  stone_ = mesh.Add(
      {[=, pale = ToLight(colours.stone), deep = ToLight(colours.mortar)](const Spot& at, Surface& surface) {
        // Floors and tops are laid out by position, since the u and v of a wall mean nothing on a
        // level face.
        if (at.normal.z > 0.7f) {  // slabs
          const int row = Floor(at.place.y / 6.5f);
          const float along = at.place.x / 8 + 0.5f * Chance(row, 11);
          // `along` counts slabs, so the distance is multiplied by 8 to compare with the one in y
          // as a length.
          const float toJoint = std::min(ToLine(along, 1) * 8, ToLine(at.place.y, 6.5f));
          const Rgb slab = Mix(deep, pale, 0.68f + 0.3f * Chance(Floor(along), row, 8));
          surface.colour = scorched(slab * (0.78f + 0.22f * SmoothStep(0.2f, 0.9f, toJoint)), at.place);
          return;
        }
        const int course = Floor(at.v / kStoneHeight);
        // Odd courses are moved by half a stone, so that upright joints do not line up.
        const float along = at.u / kStoneWidth + ((course & 1) ? 0.5f : 0);
        const float toJoint = std::min(ToLine(along, 1) * kStoneWidth, ToLine(at.v, kStoneHeight));
        const Rgb stone = Mix(deep, pale, 0.55f + 0.45f * Chance(Floor(along) + 99, course + 99, 5));
        surface.colour = scorched(stone * (0.72f + 0.28f * SmoothStep(0.15f, 0.75f, toJoint)), at.place);
      }});
  wood_ = mesh.Add({[=, wood = Light(0x9A6A3E)](const Spot& at, Surface& surface) {
    const float plank = 0.9f + 0.2f * Chance(Floor(at.u / 3), 7);
    surface.colour =
        scorched(wood * (plank * (0.74f + 0.26f * SmoothStep(0.1f, 0.5f, ToLine(at.u, 3)))), at.place);
  }});
  roof_ = mesh.Add({[=, tile = ToLight(colours.roof)](const Spot& at, Surface& surface) {
    const int row = Floor(at.v / 3.2f);
    const float along = at.u / 3.4f + ((row & 1) ? 0.5f : 0);
    // Three factors: each row brightens from one edge to its middle, tiles differ a little in
    // tone, and a dark strip of 0.12 marks the joint between neighbours.
    const float shade = (0.72f + 0.35f * SmoothStep(0, 0.5f, Fraction(at.v / 3.2f))) *
                        (0.88f + 0.2f * Chance(Floor(along) + 50, row + 50)) *
                        (Fraction(along) < 0.12f ? 0.8f : 1);
    surface.colour = scorched(tile * shade, at.place);
  }});
  dark_ = mesh.Plain(0x1F1A20);
  gold_ = mesh.Plain(0xDCA23A, 0.6f);
  light_ = mesh.Plain(0xFFC766, 0, 1.1f);
  iron_ = mesh.Plain(0x2A2832, 0.5f);
  plaster_ = mesh.Plain(0xF0E2C2);
  flag_ = mesh.Add({[cloth = ToLight(colours.flag)](const Spot&, Surface& surface) {
                      surface.colour = cloth;
                      surface.sheer = 0.3f;
                    },
                    true});
}

// Ruined walls end in a ragged edge.
float Mason::WallTop(float angle, float height) const {
  if (condition_ == Condition::Whole) return height;
  // Sampled on a circle rather than along the angle, so the edge meets itself after a full turn.
  // The wall loses up to 12.
  const float gone = Grain(Cos(angle) * 2.1f + static_cast<float>(seed_) * 5, Sin(angle) * 2.1f + 4);
  return height - 12 * SmoothStep(0.25f, 0.65f, gone);
}

// Stacks tier + 1 storeys on a plinth, each narrower and lower than the one beneath, then adds
// what crowns that tier. `radii` has three entries, so tier must be 0 to 2. A whole tower of tier
// 2 has its floors at 28, 48.5 and 65.5.
void Mason::Tower(Vec3 foot, int tier) {
  const bool ruined = condition_ == Condition::Ruined;
  const float radius = 17 + static_cast<float>(tier) * 2.5f,
              radii[] = {radius, radius * 0.76f, radius * 0.54f};
  constexpr float kGround = 4, kFirstStorey = 24;
  const int storeys = tier + 1;

  Plinth(foot, radius);
  float low = kGround;
  for (int i = 0; i < storeys; ++i) {
    const bool broken = ruined && i + 1 == storeys;  // only the uppermost, so that a ruin shows its size
    const float wide = radii[i], narrow = wide * 0.93f,
                high = low + (kFirstStorey - static_cast<float>(i) * 3.5f) * (broken ? 0.62f : 1);
    Storey(foot, wide, low, high);
    if (!broken) {
      mesh_.Tube(foot + Vec3{0, 0, high - 2.4f}, foot + Vec3{0, 0, high - 0.4f}, narrow + 1.6f, narrow + 2.2f,
                 stone_, 28);
      Battlements(foot, narrow + 1.6f, high - 0.4f, (tier > 0 ? 12 : 8) - i * 2);
    }
    const bool odd = i & 1;
    for (int port = 0; !broken && port < (odd ? 4 : 5); ++port) {
      // Ports spread evenly about -kPi / 2, which faces the viewer. Odd storeys have four and are
      // moved by half a gap, so they sit between the five of the storey below.
      const float angle = -kPi / 2 + static_cast<float>(port - 2) * 0.72f + (odd ? 0.36f : 0);
      Port(foot, wide * 0.955f, Mix(low, high, 0.52f), angle, !ruined && (odd || port % 2 == 0));
    }
    // The next storey starts here, and after the loop `low` is the top of the tower.
    low = high;
  }
  const Vec3 top = foot + Vec3{0, 0, low};
  if (ruined) {
    // Fallen beams. They start 12 below the top, under the ruin's floor at 10, so their lower ends
    // are hidden.
    mesh_.Tube(top + Vec3{-4, -3, -12}, top + Vec3{10, -6, 8}, 1.3f, 1, wood_, 6);
    mesh_.Tube(top + Vec3{5, 2, -12}, top + Vec3{-6, 4, 6}, 1.3f, 1, wood_, 6);
    return Rubble(foot, radius);
  }
  if (tier == 0) {
    for (int i = 0; i < 4; ++i) {
      const Vec3 post = top + Heading(kPi / 4 + static_cast<float>(i) * kPi / 2) * 9;
      // The posts reach 12 and the roof starts at 11, so their tops end inside it.
      mesh_.Tube(post + Vec3{0, 0, -1}, post + Vec3{0, 0, 12}, 1, 1, wood_, 6);
    }
    Cone(foot, 14.5f, low + 11, low + 24);
    Flag(top + Vec3{0, 0, 23}, 13, 14, 8);
  } else if (tier == 1) {
    Cone(foot, radii[1] * 0.80f, low + 1, low + 21);
    Flag(top + Vec3{0, 0, 20}, 13, 15, 9);
    // On the platform of the first storey, whose top is at 4 + 24 = 28. At 0.80 of the radius the
    // guns stand just outside the second storey, which takes 0.76.
    Gun(foot + Vec3{-radius * 0.80f, -6, kGround + kFirstStorey + 2.5f}, -2.6f, 7);
    Gun(foot + Vec3{radius * 0.80f, -6, kGround + kFirstStorey + 2.5f}, -0.5f, 7);
  } else {
    mesh_.Tube(top + Vec3{0, 0, -1}, top + Vec3{0, 0, 3}, 4, 6.5f, gold_, 10);
    mesh_.Ball(top + Vec3{0, 0, 7}, {4.4f, 4.4f, 6}, light_, 8);
    Flag(top + Vec3{radii[2] * 0.75f, 2, 0}, 22, 15, 10);
    Flag(foot + Vec3{-radii[0] * 0.86f, -2, kGround + kFirstStorey}, 20, 12, 8);
    for (const float side : {-1.0f, 0.0f, 1.0f}) {
      // Three guns, one radian apart: the middle one points at the viewer, the others outwards to
      // the left and right.
      const Vec3 at{side * radius * 0.75f, -radius * (side == 0 ? 0.75f : 0.3f),
                    kGround + kFirstStorey + 2.5f};
      Gun(foot + at, -kPi / 2 + side, 7);
    }
  }
}

void Mason::Plinth(Vec3 foot, float radius) {
  mesh_.Grid(24, 3, stone_, [&](float u, float v) {
    // Five whole waves make the foot uneven and still let it close. It narrows from 5 outside the
    // tower to 1.
    const float angle = u * 2 * kPi, out = (radius + 5 - 4 * v) * (1 + 0.05f * Sin(angle * 5 + 1));
    return GridPoint(foot + Heading(angle) * out + Vec3{0, 0, v * 5 - 0.5f}, angle * radius, v * 6);
  });
}

// A tapering drum with a floor. The ragged top moves only the shape; the pattern keeps to the
// nominal heights, so in a whole tower the courses run on from one storey to the next.
void Mason::Storey(Vec3 foot, float radius, float low, float high) {
  constexpr int kSides = 30;
  const float around = WholePieces(2 * kPi * radius, kStoneWidth), narrow = radius * 0.93f;
  mesh_.Grid(kSides, 8, stone_, [&](float u, float v) {
    const float angle = u * 2 * kPi, height = Mix(low, WallTop(angle, high), v);
    return GridPoint(foot + Heading(angle) * Mix(radius, narrow, v) + Vec3{0, 0, height}, u * around,
                     Mix(low, high, v));
  });
  // In a ruin the floor lies 10 below the nominal top, so that broken walls stand up around it.
  const float floor = condition_ == Condition::Ruined ? high - 10 : high - 0.2f;
  mesh_.Tube(foot + Vec3{0, 0, floor - 0.1f}, foot + Vec3{0, 0, floor}, narrow, narrow, stone_, kSides);
}

void Mason::Battlements(Vec3 foot, float radius, float height, int count) {
  for (int i = 0; i < count; ++i) {
    // A ruin loses about 55 of 100 battlements, picked by the seed.
    if (condition_ == Condition::Ruined && Chance(seed_, i, 3) < 0.55f) continue;
    const Vec3 out = Heading((static_cast<float>(i) + 0.5f) * 2 * kPi / static_cast<float>(count)),
               along{-out.y, out.x, 0};
    // Box takes a centre and half sizes: a block 3 thick, 5.2 wide and 4.6 high that stands
    // exactly on `height`.
    mesh_.Box(foot + out * (radius - 1.2f) + Vec3{0, 0, height + 2.3f}, out * 1.5f, along * 2.6f,
              {0, 0, 2.3f}, stone_);
  }
}

void Mason::Cone(Vec3 foot, float radius, float low, float high) {
  // 3.4 is the tile width of the roof pattern and has to match it.
  const float around = WholePieces(2 * kPi * radius, 3.4f);
  mesh_.Grid(24, 6, roof_, [&](float u, float v) {
    // The sine makes the roof sag inwards: halfway up it measures 0.41 of the radius instead of
    // 0.5.
    const float out = radius * (1 - v) * (1 - 0.18f * Sin(v * kPi));
    return GridPoint(foot + Heading(u * 2 * kPi) * out + Vec3{0, 0, Mix(low, high, v)}, u * around,
                     v * (high - low) * 1.3f);
  });
  mesh_.Ball(foot + Vec3{0, 0, high + 1}, {1.6f, 1.6f, 1.8f}, gold_, 6);
}

void Mason::Gun(Vec3 at, float angle, float length) {
  // Raised a little, about 7 degrees.
  const Vec3 out = Heading(angle) + Vec3{0, 0, 0.12f};
  mesh_.Tube(at - out * 2, at + out * length, 2, 1.5f, iron_);
  mesh_.Tube(at + out * (length - 1), at + out * (length + 0.4f), 1.9f, 1.9f, iron_);
}

void Mason::Port(Vec3 foot, float radius, float height, float angle, bool armed) {
  const Vec3 out = Heading(angle), along{-out.y, out.x, 0}, middle = foot + Vec3{0, 0, height};
  // Light shines only from unarmed ports of whole buildings; behind a gun and in ruins the opening
  // is dark.
  const bool lit = !armed && condition_ == Condition::Whole;
  mesh_.Box(middle + out * (radius + 0.2f), out * 0.6f, along * 2.9f, {0, 0, 2.9f}, wood_);
  // Reaches 0.4 further out than the frame, or the frame would cover it.
  mesh_.Box(middle + out * (radius + 0.7f), out * 0.5f, along * 2, {0, 0, 2}, lit ? light_ : dark_);
  if (armed) Gun(middle + out * radius, angle, 5.5f);
}

void Mason::Flag(Vec3 foot, float height, float width, float drop) {
  const Vec3 top = foot + Vec3{0, 0, height};
  mesh_.Tube(foot, top, 0.8f, 0.6f, wood_, 6);
  mesh_.Grid(12, 4, flag_, [&](float u, float v) {
    // The wave is multiplied by u, so the cloth stays fixed to the pole and swings more towards
    // its free end.
    return top + Vec3{u * width, 1.6f * Sin(u * 6) * u - u * 2, -v * drop - u * 1.5f};
  });
  mesh_.Ball(top, {1.1f, 1.1f, 1.1f}, gold_, 5);
}

void Mason::Rubble(Vec3 foot, float radius) {
  for (int i = 0; i < 14; ++i) {
    // Blocks lie 2 to 9 outside the given radius.
    const float angle = Chance(seed_, i, 1) * 2 * kPi, out = radius + 2 + 7 * Chance(seed_, i, 2),
                turn = angle * 3;
    mesh_.Box(foot + Heading(angle) * out + Vec3{0, 0, 1.2f},
              TurnedAboutZ({2.2f + Chance(seed_, i), 0, 0.6f}, turn), TurnedAboutZ({0, 1.8f, 0}, turn),
              {0, 0.3f, 1.5f}, stone_);
  }
}

// Walls, two roof slopes, gables, door and windows, all set out from the half vectors `along` and
// `across`, so that the turn applies to everything. `foot` is the middle of the floor.
void Mason::Build(Vec3 foot, House house) {
  const Vec3 along = TurnedAboutZ({house.width / 2, 0, 0}, house.turn),
             across = TurnedAboutZ({0, house.depth / 2, 0}, house.turn);
  const Vec3 right = Normalized(along), back = Normalized(across);
  const float ridge = house.depth * 0.8f;
  mesh_.Box(foot + Vec3{0, 0, house.height / 2}, along, across, {0, 0, house.height / 2}, plaster_);
  for (const float side : {-1.0f, 1.0f}) {
    // The two slopes are mirrored, which would turn one of them inside out; Facing makes up for
    // it.
    mesh_.Grid(6, 4, roof_, side > 0 ? Facing::Back : Facing::Front, [&](float u, float v) {
      // The roof stands 14 percent over the gables and 22 percent over the long walls, and starts
      // 1 below the wall tops to leave no gap.
      return GridPoint(foot + along * ((2 * u - 1) * 1.14f) + across * (side * (1 - v) * 1.22f) +
                           Vec3{0, 0, house.height - 1 + ridge * v},
                       u * house.width, v * house.depth * 0.8f);
    });
    const Vec3 gable = foot + along * side, out = right * side;
    const int a = mesh_.Point(gable - across + Vec3{0, 0, house.height}, out),
              b = mesh_.Point(gable + across + Vec3{0, 0, house.height}, out),
              top = mesh_.Point(gable + Vec3{0, 0, house.height + ridge * 0.86f}, out);
    mesh_.triangles.push_back({a, b, top, plaster_});
  }
  // The long wall towards the viewer, moved out by 2 percent so that door and windows show in
  // front of the plaster.
  const Vec3 front = foot - across * 1.02f;
  mesh_.Box(front + Vec3{0, 0, house.height * 0.36f}, back * -0.4f, right * 1.5f,
            {0, 0, house.height * 0.36f}, wood_);
  for (const float side : {-1.0f, 1.0f}) {
    mesh_.Box(front + along * (side * 0.58f) + Vec3{0, 0, house.height * 0.6f}, back * -0.4f, right * 1.5f,
              {0, 0, 1.6f}, light_);
  }
  mesh_.Box(foot + along * 0.98f + Vec3{0, 0, house.height * 0.55f}, right * 0.5f, back * 1.5f, {0, 0, 1.7f},
            light_);
}

void Mason::Pier(Vec3 from, Vec3 to, float width) {
  constexpr float kHeight = 4;
  // `across` is a unit vector only if both ends are at the same height.
  const Vec3 along = Normalized(to - from), across{-along.y, along.x, 0};
  const float length = (to - from).Length();
  // One grid column for each plank of 3, the width in the wood pattern. The pier has to be at
  // least 3 long to have any.
  const int planks = static_cast<int>(length / 3);
  mesh_.Grid(planks, 1, wood_, [&](float u, float v) {
    return GridPoint(from + along * (u * length) + across * ((v - 0.5f) * width) + Vec3{0, 0, kHeight},
                     u * length, v);
  });
  for (const float side : {-0.5f, 0.5f}) {
    const Vec3 edge = across * (side * width);
    mesh_.Grid(planks, 1, wood_, side > 0 ? Facing::Back : Facing::Front, [&](float u, float v) {
      // u stays within 2, less than one plank, so the edge looks like a single board along the
      // whole pier.
      return GridPoint(from + along * (u * length) + edge + Vec3{0, 0, kHeight - 1.6f + 1.6f * v}, v * 2, u);
    });
    // Posts every 11 from the land end: a pier of 72 gets seven on each side, the last at 66.
    for (float at = 0; at <= length; at += 11) {
      const Vec3 post = from + along * at + edge;
      mesh_.Tube(post + Vec3{0, 0, -1}, post + Vec3{0, 0, kHeight + 2.5f}, 1.1f, 1, wood_, 6);
    }
  }
}

void Mason::Crate(Vec3 foot, float size, float turn) {
  // `size` is half an edge, so a crate of size 2 is 4 high and stands on `foot`.
  mesh_.Box(foot + Vec3{0, 0, size}, TurnedAboutZ({size, 0, 0}, turn), TurnedAboutZ({0, size, 0}, turn),
            {0, 0, size}, wood_);
}

void Mason::Lighthouse(Vec3 foot, float height) {
  const int bands =
      mesh_.Add({[=, white = Light(0xF6ECD8), red = Light(0xB5382F)](const Spot& at, Surface& surface) {
        // One red and one white band together take 0.36 of the height: 16.6 for a height of 46, so
        // about 8.3 each.
        surface.colour = Fraction(at.v / (height * 0.36f)) < 0.5f ? red : white;
      }});
  const auto up = [&](float by) { return foot + Vec3{0, 0, by}; };
  Storey(foot, 10, 0, 5);
  // Starts at 4, inside the base that ends at 5, so no gap shows. Above it gallery, lamp and roof
  // follow on: with height 46 they begin at 46, 47.6 and 53.
  mesh_.Tube(up(4), up(height), 7.2f, 4.6f, bands, 18);
  mesh_.Tube(up(height), up(height + 1.6f), 6.6f, 6.6f, iron_, 14);
  mesh_.Tube(up(height + 1.6f), up(height + 7), 3.4f, 3.4f, light_, 10);
  Cone(foot, 5.4f, height + 7, height + 13);
}

void Mason::Wall(Vec3 from, Vec3 to, float height) {
  const Vec3 along = Normalized(to - from), across{-along.y, along.x, 0};
  const float length = (to - from).Length();
  const int columns = static_cast<int>(length / 3) + 1;
  // Two faces and the top between them, all with the same ragged edge.
  const auto top = [&](float u) {
    if (condition_ == Condition::Whole) return height;
    const Vec3 at = Mix(from, to, u);
    // Between 0.1 and 1.05 of the height. It depends on position, so both faces and the top agree,
    // and walls that meet at a corner match there.
    return height * (1.05f - 0.95f * Grain(at.x * 0.09f + static_cast<float>(seed_), at.y * 0.09f));
  };
  for (const float side : {-2.6f, 2.6f}) {
    mesh_.Grid(columns, 4, stone_, side > 0 ? Facing::Back : Facing::Front, [&](float u, float v) {
      // Starts 4 below the foot, so that uneven ground does not show a gap.
      const float up = Mix(-4, top(u), v);
      return GridPoint(Mix(from, to, u) + across * side + Vec3{0, 0, up}, u * length, up + 4);
    });
  }
  mesh_.Grid(columns, 1, stone_, [&](float u, float v) {
    return GridPoint(Mix(from, to, u) + across * Mix(-2.6f, 2.6f, v) + Vec3{0, 0, top(u)}, u * length, v);
  });
}

void Mason::Fort(Vec3 foot, float size) {
  const Vec3 corners[] = {{-size, -size, 0}, {size, -size, 0}, {size, size, 0}, {-size, size, 0}};
  for (int i = 0; i < 4; ++i) {
    const Vec3 from = foot + corners[i], to = foot + corners[(i + 1) % 4];
    // The gate is the 0.28 left between the two pieces, about 18 wide for a size of 32.
    if (i == 0) {  // the front has a gate
      Wall(from, Mix(from, to, 0.36f), 16);
      Wall(Mix(from, to, 0.64f), to, 16);
    } else {
      Wall(from, to, 20);
    }
    // Each side builds the tower at its starting corner, so the four corners get one each. The one
    // at the back left is the tallest.
    Storey(from, 9, -4, i == 3 ? 34 : 24);
  }
  for (int i = 0; i < 4; ++i) {
    // Four pillars in a row, at -0.54, -0.18, 0.18 and 0.54 of the size, a little behind the
    // middle.
    const Vec3 base = foot + Vec3{(static_cast<float>(i) - 1.5f) * size * 0.36f, size * 0.2f, 0};
    const float height = 10 + 10 * Chance(seed_, i, 6);
    mesh_.Tube(base, base + Vec3{0, 0, 2}, 4, 4, stone_, 12);
    mesh_.Tube(base, base + Vec3{0, 0, height}, 2.6f, 2.3f, stone_, 12);
  }
  // With size 32 the blocks lie 18 to 25 from the middle, inside the walls.
  Rubble(foot, size * 0.5f);
}

void Mason::Foundation(Vec3 foot, float radius) {
  mesh_.Tube(foot + Vec3{0, 0, -2}, foot + Vec3{0, 0, 1.2f}, radius + 0.6f, radius, stone_, 26);
}
