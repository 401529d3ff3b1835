// Trees, bushes and boulders, in groves on a jittered grid.
#include "world/islands/Island.h"
#include "world/render/Grain.h"

// Fills the material numbers that the plant builders below pass to the mesh, so it has to run
// before any of them. The shaders capture their colours by value, as they are still needed after
// this function has returned.
void Island::AddPlantMaterials() {
  const Rgb leaf = ToLight(biome_.leaf), bright = ToLight(biome_.brightLeaf), paleRock = ToLight(biome_.rock),
            darkRock = ToLight(biome_.darkRock), snow = Light(0xCFDDE9), spark = Light(0x6FF0D8),
            vein = Light(0xD8E07A);
  const bool snowy = biome_.plants == Plants::Pines, glowing = biome_.plants == Plants::Glowing;
  const bool dead = biome_.plants == Plants::Burnt || biome_.plants == Plants::Bare;

  trunk_ = mesh_.Plain(dead ? 0x5A4640 : 0x9A7048);
  leaves_ = mesh_.Add({[=](const Spot& at, Surface& surface) {
    const Vec3 p = at.place * 0.42f + Vec3{0, 0, 0.5f};
    const float fine = Grain(p);
    // Faces turned upwards are brighter. With grain 0.5 and u 0, a top face reaches 0.275 + 0.30 =
    // 0.575 and is nearly all bright, while an upright one stays at 0.275, below the ramp.
    surface.colour =
        Mix(leaf, bright, SmoothStep(0.32f, 0.62f, fine * 0.55f + at.normal.z * 0.30f + at.u * 0.25f));
    if (snowy) {
      // A level face gets at least 0.7 here and is white whatever its grain; an upright one gets
      // 0.35 at most and stays green.
      surface.colour = Mix(surface.colour, snow, SmoothStep(0.35f, 0.6f, at.normal.z * 0.7f + fine * 0.35f));
    }
    // The second sample is taken 7 further along, so that the two directions of the bump do not
    // move together.
    surface.bump = Vec3{fine - 0.5f, Grain(p + Vec3{7, 0, 0}) - 0.5f, 0} * 0.9f;
    surface.sheer = 0.12f;
    if (glowing && fine > 0.72f) {
      surface.colour = spark;
      surface.glow = 0.5f;
    }
  }});
  // 0 along the middle of the frond, 1 at both edges.
  const auto fromRib = [](const Spot& at) { return std::fabs(at.v - 0.5f) * 2; };
  fronds_ =
      mesh_.Add({[=](const Spot& at, Surface& surface) {
                   surface.colour = Mix(bright, leaf, SmoothStep(0.1f, 0.85f, fromRib(at) + at.u * 0.25f));
                   if (fromRib(at) < 0.14f) surface.colour = Mix(surface.colour, vein, 0.6f);
                   surface.sheer = 0.35f;
                 },
                 true,
                 [=](const Spot& at) {  // notched, and pointed towards the end
                   // True where the frond is cut away. The sine moves the notches between 0.44 and
                   // 1 of the half width; the second limit starts to bite at u = 1/3 and leaves
                   // 0.30 at the tip.
                   return fromRib(at) > 0.72f + 0.28f * Sin(at.u * 46) || fromRib(at) > 1.35f - at.u * 1.05f;
                 }});
  rock_ = mesh_.Add({[=](const Spot& at, Surface& surface) {
    const float fine = Grain(at.place * 0.3f + Vec3{0, 0, 0.5f});
    surface.colour = snowy && at.normal.z > 0.6f
                         ? snow
                         : Mix(darkRock, paleRock, SmoothStep(0.2f, 0.8f, fine * 0.6f + at.normal.z * 0.5f));
  }});
}

void Island::AddPlants() {
  AddPlantMaterials();
  constexpr float kSpacing = 13;
  const Rect frame = shore_.Frame();
  for (int row = 0; static_cast<float>(row) * kSpacing < frame.Height(); ++row) {
    for (int column = 0; static_cast<float>(column) * kSpacing < frame.Width(); ++column) {
      // The seed depends only on the cell and the island, so plants come out the same on each run.
      // Two cells of an island share a seed only if they are at least 131 columns and 7 rows
      // apart.
      const int seed = column * 91 + row * 1703 + seed_ * 977;
      // Up to 0.55 of a cell either way, about 7 pixels, which is enough to hide the grid.
      const Vec2 jitter = Vec2{Chance(seed, 21) - 0.5f, Chance(seed, 22) - 0.5f} * 1.1f;
      AddPlantAt(frame.min + (Vec2{static_cast<float>(column), static_cast<float>(row)} + jitter) * kSpacing,
                 seed);
    }
  }
}

// Decides what grows at one point, from the strictest ground to the mildest: water and claimed
// ground, peaks, slopes, beach, then open land. Each case returns, so a point gets one plant or
// boulder at most. `luck` is compared with the share of points that should be filled.
void Island::AddPlantAt(Vec2 at, int seed) {
  const float inland = shore_.Inland(at), luck = Chance(seed, 23), other = Chance(seed, 4),
              size = Chance(seed, 3);
  if (inland < 5 || !IsFree(at)) return;
  const Vec3 foot = OnGround(at);

  for (const Peak& peak : relief_.peaks) {
    // The bare zone grows with the peak: at height 60 it reaches 27 pixels, or 51 around a crater.
    if (Distance(at, peak.at) > peak.height * (peak.crater ? 0.85f : 0.45f)) continue;
    if (luck < 0.06f) AddBoulder(foot, 3 + 30 * luck, seed);
    return;
  }
  // Height differences over 6 pixels in both directions; the limit of 5 is a slope of about 40
  // degrees.
  const float slope = Length(Height(at + Vec2{3, 0}) - Height(at - Vec2{3, 0}),
                             Height(at + Vec2{0, 3}) - Height(at - Vec2{0, 3}));
  if (slope > 5) {
    if (luck < 0.10f) AddBoulder(foot, 3 + 4 * size, seed);
    return;
  }
  const float room = shore_.RoomBehind(at);
  if (inland < BeachWidth(at) * 0.8f) {
    if (biome_.plants == Plants::Palms && luck < 0.06f && room > 30) {
      AddPalm(foot, 24 + 8 * other, seed);
    } else if (biome_.plants == Plants::Mangroves && luck < 0.5f) {
      AddLeafyTree(foot, 6 + 2 * other, seed);
    } else if (luck > 0.965f) {
      // Palms use the low end of `luck` and boulders the high end, so the two do not compete for a
      // point.
      AddBoulder(foot, 2.5f + 3 * size, seed);
    }
    return;
  }

  const float growth = biome_.growth * relief_.growth;
  // Slow noise makes the groves. With growth 1, 85 of 100 points get a tree where Wander gives
  // 0.30 or more, and none do at -0.35 or less.
  if (luck > growth * SmoothStep(-0.35f, 0.30f, Wander(at, 0.022f, 12)) * 0.85f) {
    if (Chance(seed, 31) < 0.10f * growth) {
      // Only points that missed a tree come here, so in a dense grove their `luck` is high and the
      // bushes are larger.
      mesh_.Lump(foot + Vec3{0, 0, 0.5f}, 2.6f + 1.6f * luck, leaves_, seed,
                 {.roughness = 0.25f, .flatness = 0.8f, .tone = 0.3f});
    }
    return;
  }
  // With 18 pixels of land behind it a tree gets 0.4 + 0.35 = 0.75 of its size; from about 29
  // pixels on it is full grown.
  const float scale = std::min(1.0f, room / 45 + 0.35f);  // low at the far shore
  const bool first = Chance(seed, 24) < 0.45f;
  switch (biome_.plants) {
    case Plants::Palms:
      if (first) {
        AddPalm(foot, (26 + 9 * other) * scale, seed);
      } else {
        AddLeafyTree(foot, (6.5f + 3 * other) * scale, seed);
      }
      return;
    case Plants::Leafy:
    case Plants::Mangroves:
    case Plants::Glowing:
      return AddLeafyTree(foot, (7.2f + 3.4f * other) * scale, seed);
    case Plants::Pines:
      return AddPine(foot, (24 + 9 * other) * scale, seed);
    case Plants::Burnt:
    case Plants::Bare:
      if (first) {
        AddBareTree(foot, (18 + 8 * other) * scale, seed);
      } else {
        AddLeafyTree(foot, (5 + 2 * other) * scale, seed);
      }
  }
}

void Island::AddPalm(Vec3 foot, float height, int seed) {
  const Vec2 lean{(Chance(seed, 1) - 0.35f) * height * 0.45f, (Chance(seed, 2) - 0.6f) * height * 0.3f};
  constexpr int kPieces = 5, kFronds = 8;
  Vec3 crown = foot - Vec3{0, 0, 1};
  for (int i = 1; i <= kPieces; ++i) {
    const float t = static_cast<float>(i) / kPieces;
    // The lean grows with the square of the height, which bends the trunk: at 0.4 of the height it
    // has moved over by 0.16 of the lean.
    const Vec3 next = foot + Vec3{lean * (t * t), height * t};
    // 0.2 is one piece of five, so each piece starts as thick as the last one ended. It has to
    // change along with kPieces.
    mesh_.Tube(crown, next, Mix(1.7f, 0.95f, t - 0.2f), Mix(1.7f, 0.95f, t), trunk_, 6, Mesh::Ends::Open);
    crown = next;
  }
  for (int i = 0; i < kFronds; ++i) {
    const float angle =
        Chance(seed, 3) * 6 + static_cast<float>(i) * 2 * kPi / kFronds + 0.3f * Chance(seed, i, 4);
    const float length = height * (0.46f + 0.14f * Chance(seed, i, 5)) + 3,
                rise = 0.40f + 0.3f * Chance(seed, i, 6);
    const Vec3 out = Heading(angle), aside{-out.y, out.x, 0};
    mesh_.Grid(9, 2, fronds_, [&](float u, float v) {
      const float off = v - 0.5f;
      // Fronds rise, then droop. With a rise of 0.55 the highest point is at u = 0.26, and the tip
      // hangs half a length below the crown.
      return crown + out * (length * u) + aside * (off * length * 0.42f) +
             Vec3{0, 0, length * (rise * u - 1.05f * u * u - std::fabs(off) * 0.16f)};
    });
  }
  mesh_.Ball(crown, {1.8f, 1.8f, 1.6f}, trunk_, 5);
}

void Island::AddLeafyTree(Vec3 foot, float radius, int seed) {
  // The trunk ends at 0.9 of the radius, inside the middle lump centred at 1.25, so its open end
  // is hidden.
  mesh_.Tube(foot - Vec3{0, 0, 1}, foot + Vec3{0, 0, radius * 0.9f}, radius * 0.18f, radius * 0.14f, trunk_,
             6, Mesh::Ends::Open);
  const int lumps = 3 + static_cast<int>(3 * Chance(seed, 1));
  const float tone = 0.5f * Chance(seed, 8);
  mesh_.Lump(foot + Vec3{0, 0, radius * 1.25f}, radius * 0.85f, leaves_, seed,
             {.flatness = 0.86f, .tone = tone});
  // Starts at 1 because the middle lump is already made; two to four smaller ones go around it in
  // the same tone.
  for (int i = 1; i < lumps; ++i) {
    const Vec3 off = Heading(Chance(seed, i, 2) * 2 * kPi) * (radius * 0.55f);
    mesh_.Lump(foot + off + Vec3{0, 0, radius * (1.25f - 0.4f * Chance(seed, i, 3))}, radius * 0.62f, leaves_,
               seed + i, {.flatness = 0.86f, .tone = tone});
  }
}

void Island::AddPine(Vec3 foot, float height, int seed) {
  mesh_.Tube(foot - Vec3{0, 0, 1}, foot + Vec3{0, 0, height * 0.3f}, 1.3f, 1.1f, trunk_, 6, Mesh::Ends::Open);
  for (int i = 0; i < 4; ++i) {
    // Tiers start 0.155 of the height apart but are 0.40 tall, so each covers the tip of the one
    // below.
    const float tier = static_cast<float>(i) / 4, radius = height * 0.34f * (1 - tier * 0.72f),
                low = height * (0.18f + tier * 0.62f);
    const float start = static_cast<float>(i) + Chance(seed, 9) * 6;
    mesh_.Grid(14, 3, leaves_, [&](float u, float v) {
      // Six whole waves around the tier make the boughs and let the skirt close where u returns to
      // its start.
      const float angle = u * 2 * kPi, out = radius * (1 - v) * (1 + 0.16f * Cos(angle * 6 + start));
      return GridPoint(
          foot + Heading(angle) * out + Vec3{0, 0, low + height * 0.40f * v - 0.1f * radius * (1 - v)},
          v * 0.4f, 0);
    });
  }
}

// The boughs leave the trunk at 0.6 to 0.9 of its length, but their tips are set out around the
// fork, so the lower ones are the longer and steeper.
void Island::AddBareTree(Vec3 foot, float height, int seed) {
  const Vec3 root = foot - Vec3{0, 0, 1}, fork = foot + Vec3{2 * Chance(seed, 1), 0, height * 0.6f};
  mesh_.Tube(root, fork, 1.6f, 1, trunk_, 6, Mesh::Ends::Open);
  for (int i = 0; i < 4; ++i) {
    const float angle = static_cast<float>(i) * 1.7f + Chance(seed, i) * 2;
    const Vec3 tip =
        fork + Heading(angle) * (height * 0.32f) + Vec3{0, 0, height * (0.25f + 0.2f * Chance(seed, i, 3))};
    mesh_.Tube(Mix(root, fork, 0.6f + 0.1f * static_cast<float>(i)), tip, 0.9f, 0.35f, trunk_, 5,
               Mesh::Ends::Open);
  }
}
