/*
 * Makes the material of one sail from its colours, size and wear. SailCloth returns a paint
 * function that lays shading, emblem, battens, hem and damage over one another in that order, so
 * later steps darken or cover earlier ones. InEmblem tells how far a point lies inside the emblem,
 * and Torn how badly the cloth is ripped there. Paint and hole test both ask Torn with the same
 * seed, which keeps charred edges around the holes.
 */
#include "world/ships/Cloth.h"

#include "world/render/Grain.h"

namespace {

// Above 0 inside the emblem, which has a radius of about 1; x to the right, y up.
float InEmblem(Emblem emblem, float x, float y) {
  const float radius = Length(x, y), angle = Angle(y, x), wide = std::fabs(x), high = std::fabs(y);
  switch (emblem) {
    case Emblem::Disc:
      return (0.95f - radius) * 4;
    case Emblem::Cross:
      // Each bar is the smaller of its two margins; taking the larger of the bars joins them.
      return std::max(std::min(0.3f - wide, 0.92f - high), std::min(0.3f - high, 0.92f - wide)) * 6;
    case Emblem::Sun:
      // The edge waves between 0.28 and 0.96 in eight rays; the inner disc fills the dips between
      // them.
      return radius < 0.5f ? 1 : (0.62f + 0.34f * Cos(angle * 8) - radius) * 5;
    case Emblem::Skull: {
      const float head = 0.62f - Length(x, y - 0.26f),
                  jaw = std::min(0.34f - wide, 0.34f - std::fabs(y + 0.46f));
      const float eye = 0.20f - Length(wide - 0.27f, y - 0.14f);
      const float gap = y < -0.5f ? 0.045f - std::fabs(wide - 0.12f) : -1;
      // Eyes and gaps are cut out by their negated values; because x is folded, one of each serves
      // both halves.
      return std::min(std::max(head, jaw), -std::max(eye, gap)) * 8;
    }
    case Emblem::Crescent:
      return std::min(0.85f - radius, Length(x - 0.3f, y) - 0.68f) * 6;
    case Emblem::Star:
      // The folded cosine peaks five times in a turn, and the quarter turn sets one point upright.
      return (0.42f + 0.5f * Power(std::fabs(Cos((angle - kPi / 2) * 2.5f)), 3) - radius) * 6;
    case Emblem::Stripes:
      return (0.2f - ToLine(x, 0.8f)) * 8;
    case Emblem::Waves:
      return std::min((0.14f - ToLine(y + 0.18f * Sin(x * 5), 0.62f)) * 8, (1 - radius) * 4);
    case Emblem::Chevron:
      return std::min(0.24f - std::fabs(y - 0.45f + wide), 0.95f - wide) * 6;
    default:
      return -1;
  }
}

// How torn the cloth is: above 1 there is a hole, just below it a charred edge. One rip in from the edge, one
// hole in the middle, and a ragged foot.
float Torn(const Spot& at, int seed, Wear wear) {
  const float u = at.u, v = at.v, own = static_cast<float>(seed),
              side = Chance(seed, 9) < 0.5f ? -1.0f : 1.0f;
  // Gives 1.6 at its centre and falls outwards: with raggedness 1 and radius 0.5 the hole ends at
  // a distance of 0.3, where the value is 1.
  const auto hole = [&](float x, float y, float radius, float height, float shift) {
    const float dx = u - x, dy = (v - y) * height;
    const float ragged = 0.6f + 0.85f * Grain(Angle(dy, dx) * 2.4f + shift, own * 3.1f);
    return 1.6f - Length(dx, dy) / radius * ragged;
  };
  const float rip = hole(side, 0.35f + 0.45f * Chance(seed, 3), 0.46f + 0.2f * Chance(seed, 5), 2.3f, 9);
  const float shot = hole(-side * (0.15f + 0.4f * Chance(seed, 1)), 0.3f + 0.35f * Chance(seed, 2),
                          0.20f + 0.10f * Chance(seed, 4), 1.4f, 16);
  const float rags = wear == Wear::Ghostly ? 0.85f : 0.30f;  // how far up the foot is in strips
  // With a grain of 0.5 the cloth ends at v = 0.86 when shot through, but at 0.58 when ghostly.
  const float foot = (v - 0.84f + rags * Grain(u * 4.5f + own * 11, 3.3f)) * 6;
  return std::max({rip, shot, foot});
}

}  // namespace

Material SailCloth(const Cloth& cloth, const SailSize& size, Wear wear) {
  const Rgb lit = ToLight(cloth.lit), shade = ToLight(cloth.shade), emblem = ToLight(cloth.emblem),
            secondBand = ToLight(cloth.secondBand.value_or(cloth.emblem)),
            foot = ToLight(cloth.foot.value_or(cloth.lit)), batten = Light(0x4A2C22),
            charred = Light(0x2B1A14);
  const float own = static_cast<float>(size.seed);
  const bool isDyed = cloth.foot.has_value();

  // Captures by value, since the material keeps this function after the call has returned.
  const auto paint = [=](const Spot& at, Surface& surface) {
    const float u = at.u, v = at.v;
    // In units of the sail, not of u and v: at width 30, u = 0.9 is 1.5 from the edge.
    const float toEdge =
        std::min({(1 - std::fabs(u)) * size.width / 2, v * size.height, (1 - v) * size.height});
    const float hollow =
        SmoothStep(0.35f, 1.05f, v) * 0.55f + 0.16f * (RoughGrain(u * 2 + own * 5, v * 3 + own, 0, 3) - 0.5f);
    Rgb colour = Mix(lit, shade, Clamp01(hollow));
    if (isDyed) colour = Mix(colour, foot * (1 - 0.3f * Clamp01(hollow)), SmoothStep(0.1f, 0.65f, v));
    colour = colour * (0.87f + 0.13f * SmoothStep(0.1f, 0.55f, ToLine(u * size.width / 2, 4.6f)));  // seams

    switch (size.emblem) {
      case Emblem::None:
        break;
      case Emblem::Border:
        if (toEdge < 3.2f) colour = emblem;
        break;
      case Emblem::BandsAcross:
        colour = v < 0.36f ? emblem : v > 0.66f ? secondBand : colour;
        break;
      case Emblem::BandsUpright:
        colour = u < -0.33f ? emblem : u > 0.33f ? secondBand : colour;
        break;
      default: {
        // High up on the sail: its lower half curls out of sight.
        const float y = (0.37f - v) * 3.1f * size.height / size.width;
        // One unit of the emblem is width / 2 across but width / 3.1 down, so it lies flatter on
        // the cloth than it is wide.
        const float inside = InEmblem(size.emblem, u / size.emblemSize, y / size.emblemSize);
        colour = Mix(colour, emblem * (0.9f + 0.2f * Grain(u * 20, v * 20)), Clamp01(inside) * 0.92f);
      }
    }
    if (size.battened) {
      const float panel = Fraction(v * 6);
      colour = panel < 0.13f ? batten : colour * (0.80f + 0.22f * panel);
    }
    colour = colour * (0.78f + 0.22f * SmoothStep(0.3f, 1.1f, toEdge));                           // hem
    if (size.height > 13 && std::fabs(v - 0.22f) * size.height < 0.35f) colour = colour * 0.84f;  // reef line

    surface.sheer = 0.62f;
    surface.glow = wear == Wear::Ghostly ? 0.37f : 0.09f;
    if (wear == Wear::ShotThrough) {
      // Charring is complete at 0.95, before the hole opens above 1, so the rim shows no fresh
      // cloth.
      colour = Mix(colour, charred, SmoothStep(0.62f, 0.95f, Torn(at, size.seed, wear))) *
               Rgb{0.86f, 0.80f, 0.76f};
      const float soot = SmoothStep(0.40f, 0.72f, RoughGrain(u * 1.9f + own, v * 1.9f + 7, 0, 3));
      colour = Mix(colour, colour * Rgb{0.56f, 0.51f, 0.50f}, soot);
    }
    surface.colour = colour;
  };

  Material material{paint, true};
  if (wear != Wear::Whole) {
    material.hole = [seed = size.seed, wear](const Spot& at) { return Torn(at, seed, wear) > 1; };
  }
  return material;
}
