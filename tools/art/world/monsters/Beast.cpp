/*
 * Gives sea beasts their materials and shared body pieces, and rigs the finished mesh for
 * swimming. The constructor registers the materials whose indices the other methods use, and these
 * methods add geometry to the same mesh. AddSpine and AddPaddles come last: they write a part
 * number into each point present at that time, and return a Rig whose parts stand in the order of
 * those numbers, part 1 first.
 */
#include "world/monsters/Beast.h"

Beast::Beast(const Hide& hide_) : hide(hide_) {
  skin = mesh.Add({[back = ToLight(hide.back), shade = ToLight(hide.shade), under = ToLight(hide.belly)](
                       const Spot& at, Surface& surface) {
    // Grain gives up to 0.6 of the back's colour and facing upward up to 0.4, so flanks stay
    // darker than the top.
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

// Runs the skin's painter first, so `paint` need only set what differs. The painter is copied, so
// the new material does not depend on where mesh.materials keeps the old one.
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
  // u runs from front to back and v from root to edge. The edge reaches from 0.3 chords ahead of
  // the tip to 0.7 behind it, and its middle is drawn 16% back to the root. Along x the sweep
  // lags: 0.42 at v = 0.5.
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
    // The dark ball is smaller on every axis, so without this shift ahead, outward and up it would
    // lie hidden in the white one.
    mesh.Ball(at + Vec3{size * 0.45f, side * size * 0.36f, size * 0.2f}, Vec3{0.62f, 0.58f, 0.68f} * size,
              dark, 7);
  }
}

void Beast::Leg(Vec3 hip, Vec3 knee, Vec3 foot, float thickness, int material) {
  mesh.Tube(hip, knee, thickness, thickness * 0.8f, material, 8);
  // Wider than the 0.8 at which both tubes meet, so it covers the joint.
  mesh.Ball(knee, Vec3{1, 1, 1} * (thickness * 0.9f), material, 6);
  mesh.Tube(knee, foot, thickness * 0.8f, thickness * 0.25f, material, 8);
}

void Beast::Teeth(Vec3 root, float length, float width, int count, float size) {
  for (int i = 0; i < count; ++i) {
    // Teeth stand in the middle of equal steps: 4 pairs lie at 0.125, 0.375, 0.625 and 0.875 of
    // the length.
    const float ahead = (static_cast<float>(i) + 0.5f) / static_cast<float>(count);
    for (const float side : {-1.0f, 1.0f}) {
      const Vec3 at = root + Vec3{ahead * length, side * width * (1 - 0.45f * ahead), 0};
      Spike(at, at + Vec3{0, side * size * 0.25f, -size}, size * 0.3f, bone);
    }
  }
}

Rig AddSpine(Mesh& beast, Stroke stroke) {
  struct Piece {
    float start;  // ahead of it the one before
    int carrier;
    float swing;  // radians
  };
  static constexpr Piece kPieces[] = {{4, 0, 0.05f},   {-14, 1, 0.10f}, {-30, 2, 0.14f},
                                      {-44, 3, 0.18f}, {-57, 4, 0.22f}, {24, 0, -0.07f}};
  constexpr int kHead = 6;
  constexpr float kSeconds = 2.2f;
  constexpr int kMoments = 24;

  // Starts fall from piece to piece towards the tail, so the last match wins: x = −35 lies behind
  // 4, −14 and −30 and gets part 3. Points from 4 to 24 stay with the body.
  for (Spot& point : beast.points) {
    point.part = point.place.x > kPieces[kHead - 1].start ? kHead : 0;
    for (int piece = 1; piece < kHead; ++piece) {
      if (point.place.x < kPieces[piece - 1].start) point.part = piece;
    }
  }
  Rig rig;
  Motion swim{"Swim", {}, std::vector<std::vector<Pose>>(std::size(kPieces))};
  for (int moment = 0; moment <= kMoments; ++moment) {
    const float share = static_cast<float>(moment) / kMoments;
    swim.moments.push_back(share * kSeconds);
    for (size_t piece = 0; piece < std::size(kPieces); ++piece) {
      // Each piece follows the one before by 0.75 radians, so a wave runs to the tail. Turns add
      // up along the carriers.
      const float late = piece + 1 == kHead ? 0 : 0.75f * static_cast<float>(piece);
      swim.poses[piece].push_back({stroke == Stroke::Sideways ? Vec3{0, 0, 1} : Vec3{0, 1, 0},
                                   kPieces[piece].swing * Sin(2 * kPi * share - late)});
    }
  }
  for (const Piece& piece : kPieces) rig.parts.push_back({{piece.start, 0, 4}, piece.carrier});
  rig.motions.push_back(std::move(swim));
  return rig;
}

Rig AddPaddles(Mesh& beast, Vec2 body, float swing) {
  constexpr float kSeconds = 2.6f;
  constexpr int kMoments = 24;
  for (Spot& point : beast.points) {
    // Outside the body's ellipse by more than 2%, and far enough from the middle line to leave out
    // head and tail.
    const bool standsOut = Length(point.place.x / body.x, point.place.y / body.y) > 1.02f &&
                           std::fabs(point.place.y) > 0.4f * body.y;
    // Parts 1 and 2 are the front pair, 3 and 4 the back pair, y > 0 first; the loop over paddles
    // below keeps this order.
    point.part = !standsOut ? 0 : (point.place.x > 0 ? 1 : 3) + (point.place.y > 0 ? 0 : 1);
  }
  Rig rig;
  Motion swim{"Swim", {}, std::vector<std::vector<Pose>>(4)};
  for (int moment = 0; moment <= kMoments; ++moment)
    swim.moments.push_back(kSeconds * static_cast<float>(moment) / kMoments);
  for (size_t paddle = 0; paddle < 4; ++paddle) {
    const float ahead = paddle < 2 ? 1.0f : -1.0f, side = paddle % 2 == 0 ? 1.0f : -1.0f;
    rig.parts.push_back({{ahead * 0.55f * body.x, side * 0.7f * body.y, 0}});
    // Rows, and lifts on the way ahead; those at the back half as far, and later.
    for (const float time : swim.moments) {
      const float turn = 2 * kPi * time / kSeconds - (ahead > 0 ? 0 : 1.6f),
                  strength = ahead > 0 ? swing : swing / 2;
      // The part about z rows and the part about x lifts, a quarter turn apart; `side` makes both
      // sides move alike. The length stays between 0.7 and 1, so it can be normalized, and it
      // scales the angle.
      const Vec3 axis = Vec3{0, 0, -side * Sin(turn)} + Vec3{side * 0.7f * Cos(turn), 0, 0};
      swim.poses[paddle].push_back({Normalized(axis), strength * axis.Length()});
    }
  }
  rig.motions.push_back(std::move(swim));
  return rig;
}
