#include "game/sea/effects/BombShellFx.h"

#include <array>

namespace {

using Range = ParticleKind::Range;
using Burst = ShotLook::Burst;
using Trail = ShotLook::Trail;
using Light = ShotLook::Light;

constexpr Color kWhite = {1, 1, 1, 1}, kSnow = {0.86f, 0.94f, 1, 1}, kIce = {0.6f, 0.88f, 1, 1},
                kGold = {1, 0.9f, 0.5f, 1}, kOrange = {1, 0.5f, 0.1f, 1}, kRed = {1, 0.15f, 0.1f, 1},
                kBlood = {0.5f, 0.01f, 0.03f, 1}, kSteel = {0.27f, 0.28f, 0.31f, 1};

// ---- What most of them are made of

// Stays where the shell has been.
constexpr ParticleKind Left(Mote picture, Range size, Range life, Color color, Color other,
                            float endSize = 0.3f) {
  return {.picture = picture,
          .life = life,
          .size = size,
          .endSize = endSize,
          .scatter = 0.05f,
          .speed = 0.2f,
          .angle = kAnyAngle,
          .color = color,
          .otherColor = other};
}

// Flies apart and falls into the water.
constexpr ParticleKind Flung(Mote picture, Range size, float speed, Color color, Color other,
                             float gravity = 2.5f) {
  return {.picture = picture,
          .life = {0.6f, 1.1f},
          .size = size,
          .endSize = 0.8f,
          .speed = speed,
          .height = 0.25f,
          .rise = {0.5f, 1.8f},
          .gravity = gravity,
          .angle = kAnyAngle,
          .color = color,
          .otherColor = other,
          .spin = {-8, 8}};
}

// Swells where the shell burst.
constexpr ParticleKind Cloud(Mote picture, Range size, Range life, Color color, Color other,
                             float endSize = 1.8f) {
  return {.picture = picture,
          .life = life,
          .size = size,
          .endSize = endSize,
          .scatter = 0.15f,
          .speed = 0.7f,
          .height = 0.3f,
          .rise = {0.1f, 0.5f},
          .angle = kAnyAngle,
          .color = color,
          .otherColor = other,
          .calm = 0.15f,
          .drag = 0.1f};
}

constexpr ParticleKind Flash(Color color, float size = 0.7f) {
  return {.picture = Mote::Ember,
          .life = {0.22f},
          .size = {size},
          .endSize = 2.2f,
          .height = 0.25f,
          .color = color};
}

constexpr ParticleKind kFuse = {.picture = Mote::Ember,
                                .life = {0.18f, 0.32f},
                                .size = {0.08f, 0.14f},
                                .speed = 0.9f,
                                .rise = {0, 0.6f},
                                .color = {1, 0.95f, 0.5f, 1},
                                .otherColor = kOrange};
constexpr Trail kFuseTrail = {kFuse, {.unit = 9}};
constexpr ParticleKind kSmoke = Left(Mote::Smoke, {0.12f, 0.18f}, {0.3f, 0.5f}, {0.94f, 0.94f, 0.92f, 0.4f},
                                     {0.8f, 0.8f, 0.8f, 0.35f}, 2);
constexpr Trail kSmokeTrail = {kSmoke, {.unit = 5}};
constexpr ParticleKind kPuff =
    Cloud(Mote::Smoke, {0.2f, 0.28f}, {0.5f, 0.8f}, {0.9f, 0.9f, 0.9f, 0.6f}, {0.78f, 0.78f, 0.8f, 0.55f}, 2);

// ---- Flames, from their white heart to the dark tip

constexpr ParticleKind::Shade kHot[] = {{0, {1, 0.92f, 0.55f, 1}},
                                        {0.14f, {1, 0.6f, 0.15f, 0.95f}},
                                        {0.5f, {0.95f, 0.25f, 0.05f, 0.7f}},
                                        {1, {0.2f, 0.03f, 0.02f, 0}}};
constexpr ParticleKind::Shade kCold[] = {{0, {0.9f, 1, 1, 1}},
                                         {0.2f, {0.45f, 0.85f, 1, 0.95f}},
                                         {0.55f, {0.15f, 0.4f, 1, 0.7f}},
                                         {1, {0.05f, 0.08f, 0.4f, 0}}};
constexpr ParticleKind::Growth kShrinks[] = {{0, 1}, {0.35f, 0.9f}, {1, 0.2f}};
constexpr ParticleKind::Growth kSwells[] = {{0, 0.6f}, {0.4f, 1.2f}, {1, 1.4f}};

constexpr ParticleKind FlameLeft(std::span<const ParticleKind::Shade> shades) {
  return {.picture = Mote::Fire,
          .life = {0.28f, 0.48f},
          .size = {0.2f, 0.32f},
          .scatter = 0.04f,
          .angle = kAnyAngle,
          .shades = shades,
          .growth = kShrinks,
          .spin = {-2, 2},
          .gust = 0.25f};
}
constexpr ParticleKind Blaze(std::span<const ParticleKind::Shade> shades) {
  return {.picture = Mote::Fire,
          .life = {0.45f, 0.85f},
          .size = {0.24f, 0.44f},
          .scatter = 0.05f,
          .speed = 1.5f,
          .height = 0.25f,
          .rise = {0.1f, 0.6f},
          .angle = kAnyAngle,
          .shades = shades,
          .growth = kSwells,
          .spin = {-2, 2},
          .calm = 0.3f,
          .drag = 0.12f};
}

// ---- One by one

constexpr Light kBloodyLights[] = {{{1, 0.1f, 0.08f, 0.45f}, 0.42f}};
constexpr Trail kBloodyTrail[] = {kFuseTrail,
                                  {Left(Mote::Smoke, {0.13f, 0.18f}, {0.4f, 0.55f},
                                        {0.62f, 0.02f, 0.04f, 0.95f}, {0.85f, 0.06f, 0.06f, 0.95f}),
                                   {.unit = 10}}};
constexpr Burst kBloodyLanding[] = {
    {Flash({1, 0.25f, 0.15f, 0.9f})},
    {Cloud(Mote::Smoke, {0.16f, 0.26f}, {0.4f, 0.7f}, {0.7f, 0.02f, 0.04f, 0.8f}, kBlood, 1.6f), 5},
    {Flung(Mote::Smoke, {0.09f, 0.18f}, 1.8f, kBlood, kRed), 24}};

constexpr ParticleKind kShards = Flung(Mote::Shard, {0.1f, 0.18f}, 2.4f, {0.9f, 0.98f, 1, 1}, kIce, 1.8f);
constexpr ParticleKind kFrost =
    Cloud(Mote::Smoke, {0.25f, 0.4f}, {0.7f, 1.2f}, {0.45f, 0.8f, 1, 0.65f}, {0.75f, 0.93f, 1, 0.6f}, 1.5f);
constexpr ParticleKind kFlakes = {.picture = Mote::Flake,
                                  .life = {0.9f, 1.5f},
                                  .size = {0.1f, 0.2f},
                                  .scatter = 0.15f,
                                  .speed = 1.1f,
                                  .height = 0.4f,
                                  .rise = {0.3f, 0.9f},
                                  .gravity = 0.8f,
                                  .angle = kAnyAngle,
                                  .spin = {-2.4f, 2.4f},
                                  .calm = 0.3f,
                                  .drag = 0.05f};
constexpr ParticleKind kFrostRing = {.picture = Mote::Ring,
                                     .life = {0.5f},
                                     .size = {0.25f},
                                     .endSize = 6,
                                     .color = {0.85f, 0.97f, 1, 0.9f},
                                     .isUnderShips = true,
                                     .isFlat = true};
constexpr Light kIceLights[] = {{{0.25f, 0.65f, 1, 0.5f}, 0.5f}};
constexpr Trail kIceTrail[] = {
    {Left(Mote::Smoke, {0.12f, 0.2f}, {0.45f, 0.7f}, {0.4f, 0.78f, 1, 0.6f}, {0.7f, 0.92f, 1, 0.5f}, 1.9f),
     {.unit = 7}},
    {Left(Mote::Flake, {0.08f, 0.13f}, {0.35f, 0.55f}, kWhite, kIce, 0.6f), {.unit = 5}}};
constexpr Burst kIceLanding[] = {
    {Flash({0.7f, 0.92f, 1, 0.9f}, 0.6f)}, {kFrostRing}, {kFrost, 6}, {kShards, 18}, {kFlakes, 8, 0.08f}};

constexpr Light kBurningIceLights[] = {{{0.35f, 0.75f, 1, 0.6f}, 0.42f}};
constexpr Trail kBurningIceTrail[] = {{FlameLeft(kCold), {.unit = 12}}, kIceTrail[1]};
constexpr Burst kBurningIceLanding[] = {
    {Flash({0.7f, 0.92f, 1, 0.9f}, 0.6f)}, {kFrostRing}, {kFrost, 3}, {Blaze(kCold), 20}, {kShards, 14}};

constexpr Color kPaper[] = {{1, 0.3f, 0.36f, 1},
                            {1, 0.78f, 0.2f, 1},
                            {0.25f, 0.85f, 0.45f, 1},
                            {0.25f, 0.65f, 1, 1},
                            {1, 0.4f, 0.85f, 1}};
constexpr auto kConfettiTrail = [] {
  std::array<Trail, std::size(kPaper) + 1> trail{};
  for (size_t i = 0; i < std::size(kPaper); ++i) {
    ParticleKind kind = Left(Mote::Square, {0.06f, 0.1f}, {0.5f, 0.8f}, kPaper[i], kPaper[i], 0.8f);
    kind.spin = {-9, 9};
    kind.speed = 0.5f;
    trail[i] = {kind, {.unit = 2.4f}};
  }
  trail.back() = kFuseTrail;
  return trail;
}();
constexpr auto kConfettiLanding = [] {
  std::array<Burst, std::size(kPaper) + 2> landing{};
  for (size_t i = 0; i < std::size(kPaper); ++i)
    landing[i] = {Flung(Mote::Square, {0.07f, 0.12f}, 2, kPaper[i], kPaper[i], 1.8f), 9};
  landing[std::size(kPaper)] = {kPuff, 3};
  landing.back() = {Flash({1, 0.82f, 0.45f, 0.9f})};
  return landing;
}();

constexpr Color kPink = {1, 0.45f, 0.6f, 1}, kRose = {1, 0.12f, 0.28f, 1};
constexpr Light kHeartLights[] = {{{1, 0.3f, 0.45f, 0.45f}, 0.42f}};
constexpr ParticleKind kHeartLeft = {.picture = Mote::Heart,
                                     .life = {0.5f, 0.7f},
                                     .size = {0.12f, 0.18f},
                                     .endSize = 0.5f,
                                     .speed = 0.3f,
                                     .rise = {0.1f, 0.4f},
                                     .angle = {-0.5f, 0.5f},
                                     .color = kPink,
                                     .otherColor = kRose};
constexpr Trail kHeartTrail[] = {kFuseTrail, {kHeartLeft, {.unit = 7}}};
constexpr ParticleKind kHeartFlung = {.picture = Mote::Heart,
                                      .life = {0.7f, 1.1f},
                                      .size = {0.16f, 0.3f},
                                      .endSize = 0.6f,
                                      .speed = 1.5f,
                                      .height = 0.3f,
                                      .rise = {0.6f, 1.6f},
                                      .gravity = 1.2f,
                                      .angle = {-0.6f, 0.6f},
                                      .color = kPink,
                                      .otherColor = kRose,
                                      .spin = {-2, 2}};
constexpr Burst kHeartLanding[] = {{Flash({1, 0.5f, 0.6f, 0.9f})}, {kPuff, 2}, {kHeartFlung, 16}};

constexpr Light kPumpkinLights[] = {{{1, 0.6f, 0.15f, 0.45f}, 0.42f}};
constexpr Trail kPumpkinTrail[] = {
    kFuseTrail,
    kSmokeTrail,
    {Left(Mote::Ember, {0.12f, 0.2f}, {0.35f, 0.5f}, {1, 0.55f, 0.1f, 1}, {1, 0.7f, 0.2f, 1}), {.unit = 9}}};
constexpr Burst kPumpkinLanding[] = {
    {Flash({1, 0.82f, 0.45f, 0.9f})},
    {kPuff, 3},
    {Flung(Mote::Smoke, {0.14f, 0.26f}, 1.6f, {0.95f, 0.42f, 0.04f, 1}, {1, 0.66f, 0.18f, 1}), 14},
    {Flung(Mote::Square, {0.07f, 0.12f}, 1.9f, {1, 0.6f, 0.1f, 1}, {0.35f, 0.55f, 0.15f, 1}), 12},
    {Flung(Mote::Ember, {0.1f, 0.14f}, 2, {1, 0.7f, 0.25f, 1}, kOrange), 8}};

constexpr Light kShrapnelLights[] = {{{1, 0.45f, 0.1f, 0.3f}, 0.42f}};
constexpr Trail kShrapnelTrail[] = {
    kFuseTrail,
    {kSmoke, {.unit = 8}},
    {Left(Mote::Square, {0.04f, 0.07f}, {0.4f, 0.5f}, kSteel, kSteel, 1), {.unit = 3}}};
constexpr Burst kShrapnelLanding[] = {
    {Flash({1, 0.82f, 0.45f, 0.9f}, 0.9f)},
    {Blaze(kHot), 14},
    {kPuff, 4, 0.08f},
    {Flung(Mote::Square, {0.05f, 0.1f}, 3, kSteel, {0.5f, 0.5f, 0.54f, 1}, 3), 26},
    {Flung(Mote::Ember, {0.1f, 0.14f}, 3.4f, kGold, kOrange, 3), 14}};

constexpr Light kSkullLights[] = {{{1, 0.45f, 0.1f, 0.35f}, 0.42f}};
constexpr Trail kSkullTrail[] = {{FlameLeft(kHot), {.unit = 12}},
                                 {Left(Mote::Smoke, {0.14f, 0.24f}, {0.6f, 0.9f}, {0.12f, 0.1f, 0.1f, 0.55f},
                                       {0.25f, 0.2f, 0.2f, 0.45f}, 2.2f),
                                  {.unit = 4}}};
constexpr Color kBone = {1, 0.96f, 0.86f, 1};
constexpr Burst kSkullLanding[] = {
    {Flash({1, 0.65f, 0.25f, 0.9f}, 0.75f)},
    {Cloud(Mote::Smoke, {0.22f, 0.36f}, {0.9f, 1.4f}, {0.12f, 0.1f, 0.1f, 0.55f}, {0.25f, 0.23f, 0.23f, 0.5f},
           2),
     5},
    {Blaze(kHot), 18},
    {Flung(Mote::Bone, {0.14f, 0.24f}, 2.6f, kBone, {0.9f, 0.84f, 0.7f, 1}), 18},
    {Flung(Mote::Ember, {0.08f, 0.13f}, 2.8f, {1, 0.95f, 0.6f, 1}, kOrange, 1), 10}};

constexpr Light kSnowLights[] = {{{1, 1, 1, 0.35f}, 0.42f}};
constexpr Trail kSnowTrail[] = {
    {Left(Mote::Smoke, {0.12f, 0.2f}, {0.4f, 0.7f}, {1, 1, 1, 0.8f}, {0.9f, 0.95f, 1, 0.7f}, 1.8f),
     {.unit = 10}},
    {Left(Mote::Smoke, {0.05f, 0.08f}, {0.4f, 0.6f}, kWhite, kSnow, 1), {.unit = 6}}};
constexpr Burst kSnowLanding[] = {
    {Flash({1, 1, 1, 0.9f}, 0.75f)},
    {Cloud(Mote::Smoke, {0.26f, 0.42f}, {0.5f, 0.9f}, {1, 1, 1, 0.8f}, {0.92f, 0.97f, 1, 0.7f}, 1.5f), 6},
    {Flung(Mote::Smoke, {0.1f, 0.2f}, 2.2f, kWhite, kSnow), 26},
    {kFlakes, 8}};

constexpr Trail kPlainTrail[] = {kFuseTrail, kSmokeTrail};
constexpr Burst kSoccerLanding[] = {
    {Flash({1, 0.82f, 0.45f, 0.9f})},
    {kPuff, 4},
    {Flung(Mote::Square, {0.06f, 0.1f}, 1.6f, kWhite, kWhite), 9},
    {Flung(Mote::Square, {0.06f, 0.1f}, 1.6f, {0.1f, 0.1f, 0.1f, 1}, kSteel), 9}};

constexpr Burst kPowderLanding[] = {{Flash({1, 0.82f, 0.45f, 0.9f}, 0.9f)},
                                    {Blaze(kHot), 12},
                                    {kPuff, 5, 0.08f},
                                    {Flung(Mote::Ember, {0.1f, 0.14f}, 3, kGold, kOrange, 3), 14}};

// The first is of a ball that has only powder in it.
constexpr ShotLook kLooks[] = {{"Explosive", {}, kPlainTrail, kPowderLanding},
                               {"Bloody", kBloodyLights, kBloodyTrail, kBloodyLanding},
                               {"BurningIce", kBurningIceLights, kBurningIceTrail, kBurningIceLanding},
                               {"Confetti", {}, kConfettiTrail, kConfettiLanding},
                               {"Heartbreaker", kHeartLights, kHeartTrail, kHeartLanding},
                               {"Pumpkin", kPumpkinLights, kPumpkinTrail, kPumpkinLanding},
                               {"Shrapnel", kShrapnelLights, kShrapnelTrail, kShrapnelLanding},
                               {"Skull", kSkullLights, kSkullTrail, kSkullLanding, true},
                               {"Snowball", kSnowLights, kSnowTrail, kSnowLanding},
                               {"Soccer", {}, kPlainTrail, kSoccerLanding},
                               {"Ice", kIceLights, kIceTrail, kIceLanding}};

}  // namespace

const ShotLook& BombShellFx::Look(BombShellStyle style) {
  return kLooks[static_cast<size_t>(style)];
}
