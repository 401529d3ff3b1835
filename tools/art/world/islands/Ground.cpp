// The land itself: a beach, two terraces, mountains; sand, grass and rock by height and slope.
#include "world/islands/Island.h"
#include "world/render/Grain.h"

namespace {

// Nothing may rise far over the shore behind it, or ships there would seem to sail on the hill.
float HighestBefore(float roomBehind) {
  // The limit grows in proportion to the room behind, and 16 is added so that land with no room at
  // all may still rise a little.
  return (roomBehind + 16) * kGroundShare / kUprightShare;
}

}  // namespace

// The biome is kept by reference and must outlive the island. The relief is a copy, so lowering
// its peaks leaves the caller's untouched.
Island::Island(Shore shore, const Biome& biome, const Relief& relief, int seed)
    : shore_(std::move(shore)), biome_(biome), relief_(relief), seed_(seed) {
  for (Peak& peak : relief_.peaks) {  // lower mountains look better than cut ones
    // Asks shore_, since the parameter has been moved from. A crater may be given more than the
    // limit because Height cuts its top off at 0.70: 1.15 * 0.70 is only 0.8 of the limit.
    peak.height =
        std::min(peak.height, HighestBefore(shore_.RoomBehind(peak.at)) * (peak.crater ? 1.15f : 0.92f));
  }
}

// The seed and the channel only shift where the noise is read: seed 2 with channel 3 moves the
// place by (107.6, 6.2). Two uses sharing a channel and a frequency would show the same pattern,
// so give a new use its own channel.
float Island::Wander(Vec2 at, float frequency, int channel) const {
  const float own = static_cast<float>(seed_);
  const Vec2 place = at * frequency + Vec2{own * 7.3f + static_cast<float>(channel) * 31, own * 3.1f};
  return 2 * RoughGrain(place.x, place.y, 0, 3) - 1;
}

// With a beach of 20 and a relief of 1 this runs from 6 to 34. Height and GroundAt both ask here,
// which keeps the edge of the grass at the top of the beach.
float Island::BeachWidth(Vec2 at) const {
  return biome_.beach * relief_.beach * (1 + 0.7f * Wander(at, 0.012f, 0));
}

// Builds up in a fixed order: beach, two terraces, unevenness, peaks, then clearings, then the
// limit. Clearings come after the peaks so that they can cut into a mountain, and the limit comes
// last so that nothing exceeds it.
float Island::Height(Vec2 at) const {
  const float inland = shore_.Inland(at);
  if (inland < -3) return -3;
  if (inland < 0) return std::max(inland * 0.4f, -3.0f);

  const float beach = BeachWidth(at);
  float height = 4.5f * SmoothStep(0, beach, inland);
  // On some sides the terraces are cliffs, on others slopes.
  const float steepness = SmoothStep(-0.25f, 0.15f, Wander(at, 0.010f, 4) + 0.12f);
  // The first terrace begins 8 to 30 behind the beach, and the second 4 to 64 behind that. A cliff
  // climbs within 4.5 or 5, a slope takes 30 or 34.
  const float first = beach + 8 + 22 * std::max(0.0f, Wander(at, 0.016f, 1));
  const float second = first + 34 + 30 * Wander(at, 0.014f, 2);
  height += biome_.cliff * relief_.cliffs * SmoothStep(first, first + Mix(30, 4.5f, steepness), inland);
  height += biome_.upperCliff * relief_.cliffs * SmoothStep(second, second + Mix(34, 5, steepness), inland);
  height += 2.2f * Wander(at, 0.035f, 3) * SmoothStep(beach, beach + 20, inland);

  for (const Peak& peak : relief_.peaks) {
    const Vec2 way = at - peak.at;
    const float distance = way.Length(), rim = peak.height * 0.20f;
    // Eleven must stay a whole number, or the gullies would not meet where the angle jumps from
    // one end of its range to the other. They fade out towards the top, where they would crowd
    // together.
    const float gullies = Sin(Angle(way.y, way.x) * 11 + 3 * Wander(at, 0.02f, 6)) *
                          SmoothStep(peak.height * 0.2f, peak.height * 0.7f, distance);
    const float foot = peak.height * (peak.crater ? 1.15f : 0.85f);
    float cone =
        peak.height * Power(1 - distance / foot, 1.5f) * (1 + (peak.crater ? 0.09f : 0.2f) * gullies);
    if (peak.crater) {
      // With a height of 100 the cone is still 75 at the rim, 20 from the middle, so the cut
      // leaves a flat edge at 70, and the bowl inside sinks to 61.
      cone = std::min(cone, peak.height * 0.70f);
      if (distance < rim) cone -= 9 * (1 - distance / rim);
    }
    // The peak stands on 0.4 of the ground beneath, so it grows out of the land without a step at
    // its foot. On ground of 30 a cone of 15 makes 27 and changes nothing, while one of 40 makes
    // 52.
    height = std::max(height, height * 0.4f + cone);
  }

  for (const Clearing& place : levelled_) {
    const float near = 1 - SmoothStep(place.radius, place.radius + 16, Distance(at, place.at));
    // Only lowers: ground already under 3.5 stays as it is. With a radius of 25 the land is fully
    // levelled up to there and untouched from 41 on.
    height = Mix(height, std::min(height, 3.5f), near);
  }

  const float most = HighestBefore(shore_.RoomBehind(at));
  // Rounds the tops off below the limit instead of slicing them. With a limit of 40, land of 30
  // stays 30 and land of 50 becomes 37. The 0.05 keeps land above 0, which AddGround takes for the
  // sea.
  return std::max(0.05f, std::min(height, most - 3 * Exp(-std::max(0.0f, most - height) * 0.2f)));
}

bool Island::IsFree(Vec2 at, float radius) const {
  // The two circles may touch but not overlap, so the radius passed in is room the newcomer needs
  // for itself.
  const auto covers = [&](const Clearing& place) { return Distance(at, place.at) < place.radius + radius; };
  return std::none_of(levelled_.begin(), levelled_.end(), covers) &&
         std::none_of(free_.begin(), free_.end(), covers);
}

Surface Island::GroundAt(const Spot& spot, const GroundColours& colours) const {
  static const Rgb kSnow = Light(0xCFDDE9);
  const Vec2 at = spot.place.Flat();
  const float inland = shore_.Inland(at), patchy = Wander(at, 0.06f, 8),
              fine = Grain(at.x * 0.55f, at.y * 0.55f);

  Rgb colour =
      Mix(colours.wetSand, colours.sand, SmoothStep(1.5f, 7, inland + 2 * patchy)) * (0.95f + 0.1f * fine);
  // With a beach of 20 and patchy at 0, grass fades in between 16.4 and 20.4 from the water;
  // patchy moves that edge by up to 5 either way.
  const float grassy = SmoothStep(-2, 2, inland - BeachWidth(at) * 0.92f + 5 * patchy);
  if (grassy > 0) {
    const float dark = SmoothStep(0.05f, 0.35f, Wander(at, 0.030f, 9) + 0.25f * patchy);
    const Rgb grass =
        Mix(colours.grass, colours.darkGrass, dark) * (0.90f + 0.2f * SmoothStep(0.45f, 0.6f, fine));
    colour = Mix(colour, grass, grassy);
  }

  // Cliffs: blocks between wandering cracks, with a pale lip on top.
  const float steep = 1 - SmoothStep(0.60f, 0.80f, spot.normal.z + 0.06f * patchy);
  if (steep > 0) {
    const Vec3 p = spot.place;
    // The grain changes about a third as fast in height as across, which draws the cracks out down
    // the face. A crack lies where the grain is near 0.5.
    const float wide = Grain(p.x * 0.11f, p.y * 0.11f, p.z * 0.035f + 0.5f),
                narrow = Grain(p.x * 0.26f + 9, p.y * 0.26f, p.z * 0.07f + 0.5f);
    const float ribs = SmoothStep(0.04f, 0.45f, std::fabs(wide * 2 - 1)) *
                       (0.65f + 0.5f * SmoothStep(0.02f, 0.30f, std::fabs(narrow * 2 - 1)));
    const float ledges = 0.80f + 0.20f * SmoothStep(0.2f, 0.9f, ToLine(p.z + 9 * wide, 9));
    const Rgb rock = Mix(colours.darkRock, colours.rock, Clamp01(0.25f + 0.9f * ribs)) * ledges;
    colour =
        Mix(colour, Mix(rock, colours.rock * 1.15f, SmoothStep(0.32f, 0.60f, spot.normal.z) * 0.75f), steep);
  }
  if (biome_.plants == Plants::Pines && spot.normal.z > 0.55f) {
    // Snow starts at 6, above the 4.5 at which a beach ends, and the test of the normal keeps it
    // off the cliffs.
    colour = Mix(colour, kSnow, SmoothStep(6, 10, spot.place.z));
  }

  Surface surface{.colour = colour};
  const float rough = 0.22f + 0.3f * steep;
  // The second sample is taken 9 further along, so that the two tilts differ; the same one twice
  // would tip everything along one diagonal.
  surface.bump = {(Grain(at.x * 0.4f, at.y * 0.4f, 5.5f) - 0.5f) * rough,
                  (Grain(at.x * 0.4f + 9, at.y * 0.4f, 5.5f) - 0.5f) * rough, 0};
  AddLava(spot, colours.darkRock, surface);
  return surface;
}

// Ash around a crater, a glowing pool in it and streams down its sides.
void Island::AddLava(const Spot& spot, Rgb ash, Surface& surface) const {
  static const Rgb kCrust = Light(0x7A1E18), kBank = Light(0x8A2A1C);
  for (const Peak& peak : relief_.peaks) {
    if (!peak.crater) continue;
    const Vec2 way = spot.place.Flat() - peak.at;
    // The pool's share of 0.20 is the rim's in Height; change both together, or the lava no longer
    // fits its bowl.
    const float distance = way.Length(), size = peak.height, pool = size * 0.20f, streamsEnd = size * 0.95f;
    if (distance > size * 1.2f) continue;
    const float fine = Grain(spot.place.x * 0.55f, spot.place.y * 0.55f);
    surface.colour = Mix(surface.colour, ash * (0.8f + 0.5f * fine),
                         SmoothStep(size * 1.2f, size * 0.6f, distance) * 0.85f);

    const float bend = 0.9f + 0.22f * Sin(distance * 0.13f) + 0.1f * fine;
    // The sine crosses zero three times in a full turn, which makes three streams. Where the angle
    // jumps, it only changes sign, and fabs hides that. Times the distance, it measures roughly
    // how far a spot lies from the middle of a stream, so the streams don't widen like wedges.
    const float aside = std::fabs(Sin(Angle(way.y, way.x) * 1.5f + bend)) * distance,
                halfWidth = Mix(3.4f, 1.6f, distance / streamsEnd);
    // The initial -1 stands for no lava and remains for spots past the end of the streams. In a
    // stream, heat falls from 1 in the middle to 0 at the bank.
    float heat = -1;
    if (distance < pool) {
      heat =
          1 - SmoothStep(0.45f, 0.95f,
                         Grain(spot.place.x * 0.16f, spot.place.y * 0.16f, 3.5f) + distance / pool * 0.45f);
    } else if (distance < streamsEnd) {
      heat = 1 - aside / halfWidth;
    }
    if (heat > 0) {
      surface.colour =
          ToLight(Mix(Color::Hex(0xD8361A), Color::Hex(0xFFC24A), SmoothStep(0.15f, 0.85f, heat)));
      surface.glow = 0.25f + 0.5f * heat;
    } else if (distance < pool) {
      surface.colour = kCrust;
      surface.glow = 0.3f;
    } else if (distance < streamsEnd && aside < halfWidth * 2.2f) {
      surface.colour = Mix(kBank, surface.colour, aside / halfWidth - 1.1f);
    }
  }
}

void Island::AddGround() {
  const GroundColours colours{ToLight(biome_.sand),      ToLight(biome_.wetSand), ToLight(biome_.grass),
                              ToLight(biome_.darkGrass), ToLight(biome_.rock),    ToLight(biome_.darkRock)};
  // The colours are copied into the surface, which is still used by Paint after this method has
  // returned. It also holds this, so the island must stay where it is.
  const int ground =
      mesh_.Add({[=, this](const Spot& spot, Surface& surface) { surface = GroundAt(spot, colours); }});
  constexpr float kStep = 2;
  const Rect frame = shore_.Frame();
  const int columns = static_cast<int>(frame.Width() / kStep),
            rows = static_cast<int>(frame.Height() / kStep);
  const auto place = [&](int column, int row) {
    return frame.min + Vec2{static_cast<float>(column), static_cast<float>(row)} * kStep;
  };

  std::vector<float> heights;
  heights.reserve(static_cast<size_t>((columns + 1) * (rows + 1)));
  for (int row = 0; row <= rows; ++row) {
    // Each height is worked out once and kept, since the cells and normals around a corner ask for
    // it again and again.
    for (int column = 0; column <= columns; ++column) heights.push_back(Height(place(column, row)));
  }
  const auto height = [&](int column, int row) {
    // Clamped because the normals at the edge of the frame ask for neighbours outside it.
    return heights[static_cast<size_t>(std::clamp(row, 0, rows) * (columns + 1) +
                                       std::clamp(column, 0, columns))];
  };

  std::vector<int> points(heights.size(), -1);
  const auto point = [&](int column, int row) {
    int& index = points[static_cast<size_t>(row * (columns + 1) + column)];
    // A corner becomes a point when a cell first needs it and is then shared by its neighbours.
    // Open sea makes no points.
    if (index < 0) {
      // Compares the neighbours on either side, 4 apart. Land rising by 1 per pixel along x gives
      // (-4, 0, 4), a tilt of 45 degrees.
      const Vec3 normal{height(column - 1, row) - height(column + 1, row),
                        height(column, row - 1) - height(column, row + 1), 2 * kStep};
      index = mesh_.Point({place(column, row), height(column, row)}, Normalized(normal));
    }
    return index;
  };
  for (int row = 0; row < rows; ++row) {
    for (int column = 0; column < columns; ++column) {
      const float highest = std::max({height(column, row), height(column + 1, row), height(column, row + 1),
                                      height(column + 1, row + 1)});
      // One corner above 0 is enough, so cells on the shoreline are kept and dip under the water
      // instead of ending short of it.
      if (highest > 0) {
        mesh_.Quad(point(column, row), point(column + 1, row), point(column + 1, row + 1),
                   point(column, row + 1), ground);
      }
    }
  }
}

// Pale at the shore and gone after three units, with foam at the edge. The waves roll in while one plays.
Color Island::ShallowsAt(Vec2 at) const {
  const float out = -shore_.Inland(at), slow = Wander(at, 0.03f, 14), quick = Wander(at, 0.11f, 15);
  constexpr float kReach = 3 * kPixelsPerUnit;
  const float depth = out + 9 * slow;
  float opacity = 0.86f * Power(1 - SmoothStep(-6, kReach, depth), 1.25f);
  const Color water = Mix(biome_.shallows, biome_.deeperShallows, SmoothStep(0, kReach * 0.42f, depth));

  const float edge = 1 - SmoothStep(0.8f, 2.6f, std::fabs(out - 2 - 1.2f * quick));
  // Foam also lies under the edge of the land, so no gap opens between the ground and the water.
  const float foam = std::max(edge * 0.95f, out < 2 ? 0.75f : 0);
  opacity = std::max(opacity, foam * 0.9f);

  const Rect frame = shore_.Frame();
  const float toFrame =
      std::min({at.x - frame.min.x, at.y - frame.min.y, frame.max.x - at.x, frame.max.y - at.y});
  // Fades out over the last 8 pixels, so the frame doesn't show as a straight edge in the sea.
  return Mix(water, Color::Hex(0xF4FFFA), foam).WithAlpha(opacity * SmoothStep(0, 8, toFrame));
}

// Draws what the mesh holds by now, so ground, buildings and plants must be added before.
Canvas Island::Paint() {
  View view;
  view.width = static_cast<int>(shore_.Frame().Width());
  view.height = static_cast<int>(shore_.Frame().Height());
  // A frame from (-120, -90) to (130, 110) makes a picture of 250 by 200 with its origin at (120,
  // 110), counted from the left and from the top.
  view.origin = {-shore_.Frame().min.x, static_cast<float>(view.height) + shore_.Frame().min.y};
  view.samples = 3;
  view.lying = true;
  view.ink = 0.5f;
  view.inkStep = 4;
  view.line = 0.8f;
  view.foam = 0;
  view.foamHeight = 2.5f;
  view.shadow = 0.32f;
  view.contact = 0;
  view.sharpness = 0.3f;
  view.ground = [this](Vec2 at) { return ShallowsAt(at); };
  return Exposure(mesh_, view, {.skyMaps = 24, .skyResolution = 256, .sunResolution = 1600, .block = 3})
      .Develop(mesh_);
}
