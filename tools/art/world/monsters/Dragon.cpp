// The empress of all serpents: crowned, winged, and always in the air.
#include "world/monsters/Beast.h"

namespace {

// Builds a winged serpent and, separately, the skeleton that moves it. The mesh method tags every
// piece with a part number as it is added; the rig method never sees the mesh, but takes its
// joints from the same spine, section tables, wing points and jaw root. Moving one of these
// therefore moves skin and joint together. Parts count from 0 for the body, then tail, neck, jaw
// and wings, and the rig has to push its joints in exactly that order.
constexpr float kHeight = 44;  // of her body, over the sea

// From the tip of the tail to the back of the head.
Vec3 Spine(float t) {
  // Both run from 0 at the body to 1 at their end; the tail's edges are given in reverse for that.
  // The sine draws the middle of the neck back by 8, which gives it an S shape.
  const float neck = SmoothStep(0.70f, 1, t), tail = SmoothStep(0.42f, 0, t);
  return {Mix(-98, 52, t) - 8 * Sin(neck * kPi), 0, kHeight + 30 * neck + 9 * tail * tail};
}
float Girth(float t) {
  // Grows from 1.6 at the tail tip to 14 at t = 0.62, then thins to 6.5 from t = 0.86 on.
  return Mix(1.6f, 14, Power(SmoothStep(0, 0.62f, t), 0.8f)) - 7.5f * SmoothStep(0.62f, 0.86f, t);
}

// ---- How she moves: the body carries a tail of five pieces, a neck of four with the jaw, and the wings.

// Turns about them nod, and look to port.
constexpr Vec3 kAhead = {1, 0, 0}, kDown = {0, 1, 0}, kLeft = {0, 0, 1};

struct Section {
  // The end nearer the body, which is also the joint the section turns about.
  float end;  // on the spine
  int part;
};
// Both lists go from the body outwards; PartAt and the parents in DragonRig depend on it.
constexpr Section kTail[] = {{0.47f, 1}, {0.38f, 2}, {0.28f, 3}, {0.18f, 4}, {0.08f, 5}},
                  kNeck[] = {{0.72f, 6}, {0.79f, 7}, {0.86f, 8}, {0.93f, 9}};
// The head shares the number of the last neck section and so moves with it.
constexpr int kHead = 9, kJaw = 10, kPortWing = 11, kStarboardWing = 13;  // the hand follows the arm

// The last section that matches wins. t = 0.2 passes the ends 0.47, 0.38 and 0.28 and gets part 3;
// t = 0.8 gets 7; between 0.47 and 0.72 it stays 0, the body.
int PartAt(float t) {
  int part = 0;
  for (const Section& section : kTail) part = t < section.end ? section.part : part;
  for (const Section& section : kNeck) part = t > section.end ? section.part : part;
  return part;
}

struct Wing {
  // 1 for port, -1 for starboard. It has to stay the first member, because the points after it are
  // computed from it while a Wing is being made.
  float side;
  Vec3 At(float x, float y, float z) const { return {x, side * y, kHeight + z}; }
  Vec3 shoulder = At(14, 8, 8), hip = At(-36, 7, 5);
  Vec3 wrist = At(27, 40, 18);
  Vec3 tips[3] = {At(-38, 50, 9), At(-20, 78, 12), At(14, 92, 15)};  // of the fingers
};

// Shared by mesh and rig, so that the jaw opens about the place where it is attached.
Vec3 JawRoot() {
  return Spine(1) + Vec3{6, 0, -3};
}

}  // namespace

Mesh Dragon(const Hide& hide) {
  Beast beast(hide);
  Mesh& mesh = beast.mesh;
  const int scales = beast.Patterned(
      [gold = ToLight(hide.mark), under = ToLight(hide.belly)](const Spot& at, Surface& surface) {
        // Every other row is shifted by half a scale: the fraction of row / 2 is 0 for even rows
        // and 0.5 for odd ones.
        const float along = Fraction(at.u * 60), row = static_cast<float>(Floor(at.u * 60)),
                    across = Fraction(at.v * 12 + 0.5f * Fraction(row / 2) * 2) - 0.5f;
        const float below = std::fabs(at.v - 0.5f);
        if (below < 0.17f) {
          surface.colour = under * (0.7f + 0.3f * SmoothStep(0.1f, 0.4f, Fraction(at.u * 40)));
        } else {
          surface.colour =
              surface.colour * (0.68f + 0.40f * SmoothStep(0.55f, 0.2f, Length(across, along - 0.4f)));
          // A thin gold line at v 0.31 and 0.69, just outside the belly plates.
          surface.colour = Mix(surface.colour, gold, SmoothStep(0.03f, 0.01f, std::fabs(below - 0.19f)));
        }
        surface.shine = 0.3f;
      });
  const size_t first = mesh.points.size();
  beast.Body(scales, 110, Spine, [](float t) { return Vec2{1, 1.05f} * Girth(t); });
  // The body is one grid across many parts, so its points are numbered afterwards by their u.
  // Everything else takes the value of `mesh.part` at the time it is added.
  for (size_t i = first; i < mesh.points.size(); ++i) mesh.points[i].part = PartAt(mesh.points[i].u);

  for (int i = 0; i < 25; ++i) {  // a comb of blades
    const float t = 0.05f + static_cast<float>(i) * 0.037f;
    mesh.part = PartAt(t);
    // Square to the spine, so the blades also stand properly where the neck climbs.
    const Vec3 along = Normalized(Spine(t + 0.01f) - Spine(t - 0.01f)), up = Cross(along, {0, 1, 0});
    const Vec3 root = Spine(t) + up * (Girth(t) - 1);
    beast.Spike(root, root + up * (6 + Girth(t) * 0.45f) - along * 6, 2.8f, beast.mark);
  }
  mesh.part = PartAt(0);
  const Vec3 tail = Spine(0);
  for (const float side : {-1.0f, 1.0f}) {
    for (const float turn : {0.0f, 1.0f}) {
      // Two blades lie nearly flat and two stand nearly upright, a cross seen from behind.
      beast.Fin(tail + Vec3{10, 0, 0}, tail + Vec3{-2, 0, 0},
                tail + Vec3{-17, side * (turn > 0 ? 14 : 3), turn > 0 ? 2 : side * 13}, 12, beast.mark);
    }
  }

  // Legs, drawn up.
  mesh.part = 0;
  for (const float side : {-1.0f, 1.0f}) {
    for (const float x : {-16.0f, 17.0f}) {
      const Vec3 hip{x, side * 10, kHeight - 7}, knee = hip + Vec3{7, side * 6, -9},
                                                 foot = hip + Vec3{-9, side * 7, -17};
      beast.Leg(hip, knee, foot, 4.6f, beast.skin);
      for (const float toe : {-1.0f, 0.0f, 1.0f})
        beast.Spike(foot, foot + Vec3{6 - 2 * std::fabs(toe), toe * 4, -5}, 1.6f, beast.bone);
    }
  }

  // Wings: skin between an arm and three fingers. It glows where the sun comes through.
  const int skin =
      mesh.Add({[light = ToLight(hide.mark), dark = ToLight(hide.back)](const Spot& at, Surface& surface) {
                  // Where the grain passes 0.5 it draws thin winding lines, which serve as veins.
                  const float vein = std::fabs(Grain(at.place * 0.09f) - 0.5f);
                  surface.colour = Mix(light, dark, 0.25f + 0.6f * SmoothStep(0.55f, 1, at.v));
                  surface.colour = Mix(surface.colour, dark * 0.8f, 0.5f * SmoothStep(0.03f, 0.01f, vein));
                  surface.sheer = 0.5f;
                },
                true});
  for (const float side : {1.0f, -1.0f}) {
    const Wing wing{side};
    const int arm = side > 0 ? kPortWing : kStarboardWing;
    const auto& [inner, middle, outer] = wing.tips;
    mesh.part = arm;
    mesh.Grid(14, 12, skin, [&](float u, float v) {  // from the body out, and from the arm back
      const Vec3 front = Mix(wing.shoulder, wing.wrist, u), back = Mix(wing.hip, inner, u);
      // Zero at the body, the wrist and the arm, so the skin stays fixed there while its free edge
      // is drawn forward.
      const float hollow = 9 * Sin(u * kPi) * v * v;  // the edge hangs between its ends
      return Mix(front, back, v) + Vec3{hollow, 0, 5 * Sin(u * kPi) * Sin(v * 2)};
    });
    const auto bone = [&](Vec3 from, Vec3 to, float thick) {
      mesh.Tube(from, to, thick, thick * 0.35f, beast.skin, 7);
    };
    bone(wing.shoulder, wing.wrist, 4.6f);
    mesh.Ball(wing.wrist, {3.2f, 3.2f, 3.2f}, beast.skin, 6);
    beast.Spike(wing.wrist, wing.wrist + Vec3{10, side * 3, 5}, 2, beast.bone);
    // The inner finger still belongs to the arm. The hand folds about this finger, so the two
    // skins stay joined along it.
    bone(wing.wrist, inner, 2.2f);
    mesh.part = arm + 1;
    mesh.Grid(20, 10, skin, [&](float u, float v) {  // from the inner finger to the outer one, and outwards
      // The first half of u spans inner to middle finger, the second middle to outer. Without the
      // limit, u = 1 would give a fraction of 0 and the edge would jump back to the middle finger.
      const float finger = u * 2, between = Fraction(std::min(finger, 1.999f));
      const Vec3 tip = finger < 1 ? Mix(inner, middle, between) : Mix(middle, outer, between);
      // Cuts the edge in by up to 17% halfway between two fingers.
      return Mix(wing.wrist, tip, v * (1 - 0.17f * Sin(between * kPi) * v)) + Vec3{0, 0, 4 * Sin(v * kPi)};
    });
    bone(wing.wrist, middle, 2.4f);
    bone(wing.wrist, outer, 2.8f);
  }

  // The head with its crown.
  mesh.part = kHead;
  const Vec3 head = Spine(1) + Vec3{5, 0, 3};
  mesh.Ball(head, {13, 10.5f, 9.5f}, beast.skin, 12);
  mesh.Ball(head + Vec3{17, 0, -1}, {15, 7.5f, 5}, beast.skin, 12);
  beast.Teeth(head + Vec3{9, 0, -3}, 20, 7.5f, 4, 6);
  beast.Eyes(head + Vec3{7, 0, 5}, 7.5f, 3.8f, Color::Hex(0xFFE27A));
  for (const float side : {-1.0f, 1.0f}) {
    beast.Fin(head + Vec3{0, side * 8, 7}, head + Vec3{-7, side * 9, -7}, head + Vec3{-19, side * 29, 6}, 17,
              beast.mark);
    beast.Spike(head + Vec3{-4, side * 5, 8}, head + Vec3{-24, side * 12, 23}, 3.2f, beast.bone);
  }
  const int gold = mesh.Plain(0xF0BE4A, 0.8f, 0.2f), ruby = mesh.Plain(0xE8324A, 0.6f, 0.6f);
  const Vec3 crown = head + Vec3{-3, 0, 7};
  mesh.Tube(crown, crown + Vec3{-1, 0, 5}, 7, 8, gold, 14);
  for (int i = 0; i < 7; ++i) {
    const Vec3 out = Heading(static_cast<float>(i) * 2 * kPi / 7);
    beast.Spike(crown + out * 7 + Vec3{-1, 0, 4}, crown + out * 9 + Vec3{-1, 0, 13}, 2.6f, gold);
    mesh.Ball(crown + out * 9 + Vec3{-1, 0, 13}, {1.7f, 1.7f, 1.7f}, ruby, 5);
  }
  mesh.part = kJaw;
  mesh.Ball(JawRoot() + Vec3{14, 0, -4}, {14, 6.5f, 2.8f}, beast.belly, 10);
  // Back to the body, so that whatever is added later does not move with the jaw.
  mesh.part = 0;
  return std::move(mesh);
}

// Part n is entry n - 1 here and in the poses. The exchange hands each section the one before it
// as parent: 0, 1, 2, 3, 4 along the tail. `before` then returns to 0, because the neck starts at
// the body again.
Rig DragonRig() {
  Rig rig;
  int before = 0;
  for (const Section& section : kTail)
    rig.parts.push_back({Spine(section.end), std::exchange(before, section.part)});
  before = 0;
  for (const Section& section : kNeck)
    rig.parts.push_back({Spine(section.end), std::exchange(before, section.part)});
  rig.parts.push_back({JawRoot(), kHead});
  for (const float side : {1.0f, -1.0f}) {
    const Wing wing{side};
    rig.parts.push_back({wing.shoulder});
    // The size is read before this push, so it is the number of the shoulder just added: 11 to
    // port, 13 to starboard.
    rig.parts.push_back({wing.wrist, static_cast<int>(rig.parts.size())});
  }
  const auto neckIn = [](auto& poses, int piece) -> std::vector<Pose>& {
    return poses[static_cast<size_t>(kNeck[piece].part - 1)];
  };
  // A small turn about two axes at once.
  const auto both = [](float down, float left) {
    // For small turns the axes can simply be added; the length of the sum is the angle.
    const Vec3 axis = kDown * down + kLeft * left;
    return Pose{Normalized(axis), axis.Length()};
  };

  // Three beats of the wings, then a glide.
  constexpr float kBeat = 1.4f, kSeconds = 4 * kBeat;
  constexpr int kMoments = 96;
  Motion fly{"Fly", {}, std::vector<std::vector<Pose>>(rig.parts.size())};
  for (int moment = 0; moment <= kMoments; ++moment) {
    // Over the whole motion `beat` makes four full turns and `slow` one, so the last pose equals
    // the first.
    const float time = kSeconds * static_cast<float>(moment) / kMoments, beat = 2 * kPi * time / kBeat,
                slow = 2 * kPi * time / kSeconds;
    // Full from 0.5 to 4.0 seconds, and down to 0.12 from 5.1 on for the glide. It starts at 0.12
    // too, which keeps the loop smooth.
    const float strength =
        0.12f + 0.88f * SmoothStep(0, 0.5f, time) * SmoothStep(kSeconds - 0.5f, kSeconds - 1.6f, time);
    fly.moments.push_back(time);
    // The hand trails the arm by a bit more than a quarter beat, so the wing folds and unfolds as
    // it goes.
    const float arm = 0.10f + 0.62f * strength * Sin(beat),
                hand = 0.08f - 0.42f * strength * Cos(beat - 0.3f);
    for (const float side : {1.0f, -1.0f}) {
      const Wing wing{side};
      const auto part = static_cast<size_t>(side > 0 ? kPortWing : kStarboardWing) - 1;
      // Mirrored wings need opposite turns about the same axis to rise together.
      fly.poses[part].push_back({kAhead, side * arm});
      // This axis runs along the inner finger, which therefore keeps its place on the arm.
      fly.poses[part + 1].push_back({Normalized(wing.wrist - wing.tips[0]), side * hand});
    }
    for (size_t piece = 0; piece < std::size(kTail); ++piece) {
      const float late = static_cast<float>(piece);
      // Each piece lags the one before it, while the neck pieces below lead, so a wave travels
      // from head to tail.
      fly.poses[piece].push_back(
          both(0.09f * strength * Sin(beat - 0.9f * late - 0.5f), 0.17f * Sin(slow - 0.8f * late)));
    }
    for (int piece = 0; piece < 4; ++piece) {
      const float early = static_cast<float>(piece);
      neckIn(fly.poses, piece)
          .push_back(
              both(0.05f * strength * Sin(beat + 0.7f * early + 1.5f), 0.06f * Sin(slow + 0.6f * early)));
    }
    fly.poses[kJaw - 1].push_back({kDown, 0.08f + 0.05f * Sin(slow)});
  }
  rig.motions.push_back(std::move(fly));

  // The neck is stretched and the jaw open; it trembles.
  Motion breath{"Breath", {}, std::vector<std::vector<Pose>>(rig.parts.size())};
  for (int moment = 0; moment <= 8; ++moment) {
    const float shake = moment % 2 == 0 ? 0.02f : -0.02f;
    breath.moments.push_back(0.06f * static_cast<float>(moment));
    for (int piece = 0; piece < 4; ++piece)
      neckIn(breath.poses, piece).push_back({kDown, (piece < 2 ? 0.30f : -0.12f) + shake});
    breath.poses[kJaw - 1].push_back({kDown, 0.62f + shake});
  }
  rig.motions.push_back(std::move(breath));

  // The mouth is tied to the head and follows the neck.
  rig.sockets = {{"BodyCenter", {0, 0, kHeight}}, {"MouthSocket", Spine(1) + Vec3{30, 0, -3}, kHead}};
  return rig;
}
