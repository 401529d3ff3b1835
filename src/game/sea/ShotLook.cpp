/*
 * Holds the looks of shots as constant tables and chooses one by the ammunition. Three makers give
 * particles their way of moving: left behind, thrown or drifting as a cloud. Plumes pair such a
 * kind with a number, and a look joins a colour with the plumes of the trail and of the landing.
 * Of hands out references to these constants, so there is nothing to create or free for a shot.
 */
#include "game/sea/ShotLook.h"

#include "common/content/AmmoDefinition.h"

namespace {

using Picture = ParticlePicture;
using Plume = ShotLook::Plume;

// Stays where the ball has been.
constexpr ParticleKind Behind(Picture picture, float size, Color color, Color other) {
  // Sizes spread round the given one: 0.24 becomes 0.168 to 0.288. No rise or gravity is set here,
  // unlike in Thrown, and the angle spans a full turn in radians.
  return {.picture = picture,
          .life = {0.3f, 0.55f},
          .size = {size * 0.7f, size * 1.2f},
          .endSize = 0.4f,
          .scatter = 0.06f,
          .speed = 0.3f,
          .angle = {0, 6.28f},
          .color = color,
          .otherColor = other};
}

// Flies apart and falls into the water.
constexpr ParticleKind Thrown(Picture picture, float size, Color color, Color other) {
  // Speed, rise and gravity together make the arc. Taken per second, a rise of 1.5 from height 0.5
  // against a gravity of 6 is back at zero after about 0.73, which lies within the life of 0.6 to
  // 1.1.
  return {.picture = picture,
          .life = {0.6f, 1.1f},
          .size = {size * 0.7f, size * 1.3f},
          .endSize = 0.7f,
          .scatter = 0.2f,
          .speed = 2.4f,
          .height = 0.5f,
          .rise = {1.5f, 4},
          .gravity = 6,
          .angle = {0, 6.28f},
          .color = color,
          .otherColor = other};
}

// Sets a rise but no gravity, and an end size above 1 where the other two makers stay below it.
constexpr ParticleKind Cloud(Picture picture, float size, Color color, Color other) {
  return {.picture = picture,
          .life = {0.5f, 1},
          .size = {size * 0.7f, size * 1.2f},
          .endSize = 1.7f,
          .scatter = 0.4f,
          .speed = 0.5f,
          .height = 0.4f,
          .rise = {0.4f, 1},
          .angle = {0, 6.28f},
          .color = color,
          .otherColor = other};
}

// Shared by the plumes below, so a change to one of these shows in several looks. Soot and violet
// have an alpha below 1.
constexpr Color kWhite = {1, 1, 1, 1}, kGold = {1, 0.85f, 0.4f, 1}, kOrange = {1, 0.45f, 0.1f, 1},
                kSteel = {0.35f, 0.36f, 0.4f, 1}, kSoot = {0.2f, 0.18f, 0.2f, 0.7f},
                kIce = {0.6f, 0.88f, 1, 1}, kRed = {0.95f, 0.1f, 0.1f, 1}, kBlood = {0.5f, 0, 0.03f, 1},
                kPink = {1, 0.4f, 0.6f, 1}, kBone = {0.97f, 0.92f, 0.78f, 1},
                kViolet = {0.45f, 0.25f, 0.7f, 0.9f};

// Serves plain iron, which is also what a shot without a definition gets.
constexpr Plume kIronLanding[] = {{Cloud(Picture::Fire, 0.8f, kGold, kOrange), 5},
                                  {Thrown(Picture::Ember, 0.24f, kGold, kOrange), 7},
                                  {Cloud(Picture::Smoke, 0.6f, kSoot, {0.4f, 0.38f, 0.37f, 0.6f}), 4}};
constexpr Plume kHollowTrail[] = {{Behind(Picture::Smoke, 0.24f, kWhite, {0.85f, 0.88f, 0.92f, 0.8f}), 26}};
// Splinters are Square pictures, here in wood and bone colours; shrapnel and skulls use the same
// picture in others.
constexpr Plume kHollowLanding[] = {{Cloud(Picture::Smoke, 0.5f, kWhite, {0.8f, 0.8f, 0.82f, 0.8f}), 6},
                                    {Thrown(Picture::Square, 0.16f, {0.62f, 0.4f, 0.22f, 1}, kBone), 14}};
constexpr Plume kShrapnelTrail[] = {{Behind(Picture::Ember, 0.35f, kGold, kOrange), 40}};
// The same Cloud of fire and Thrown embers as iron, but larger and more of them, with steel
// splinters between.
constexpr Plume kShrapnelLanding[] = {{Cloud(Picture::Fire, 1, kGold, kOrange), 6},
                                      {Thrown(Picture::Square, 0.15f, kSteel, {0.15f, 0.15f, 0.17f, 1}), 26},
                                      {Thrown(Picture::Ember, 0.3f, kGold, kOrange), 14}};
constexpr Plume kIceTrail[] = {{Behind(Picture::Flake, 0.3f, kWhite, kIce), 24}};
// Shards fall while flakes drift, because the two come from different makers.
constexpr Plume kIceLanding[] = {{Cloud(Picture::Smoke, 0.6f, kIce, kWhite), 5},
                                 {Thrown(Picture::Shard, 0.42f, kIce, kWhite), 16},
                                 {Cloud(Picture::Flake, 0.3f, kWhite, kIce), 8}};
constexpr Plume kHeartTrail[] = {{Behind(Picture::Heart, 0.3f, kPink, kRed), 18}};
constexpr Plume kHeartLanding[] = {{Thrown(Picture::Heart, 0.42f, kPink, kRed), 18}};
constexpr Plume kBloodTrail[] = {{Behind(Picture::Smoke, 0.24f, kRed, kBlood), 34}};
// Drawn with the Smoke picture; the reds and the falling motion set it apart from real smoke.
constexpr Plume kBloodLanding[] = {{Thrown(Picture::Smoke, 0.3f, kRed, kBlood), 28}};
constexpr Plume kSnowTrail[] = {{Behind(Picture::Smoke, 0.34f, kWhite, {0.85f, 0.93f, 1, 1}), 30}};
constexpr Plume kSnowLanding[] = {{Cloud(Picture::Smoke, 0.65f, kWhite, {0.85f, 0.93f, 1, 1}), 7},
                                  {Thrown(Picture::Smoke, 0.22f, kWhite, {0.85f, 0.93f, 1, 1}), 22}};
// The size of 1 is far above the 0.6 that the largest of the other trails has, so a new picture
// here needs its size checked by eye.
constexpr Plume kStarTrail[] = {{Behind(Picture::Star, 1, {1, 0.4f, 0.92f, 1}, {0.35f, 1, 0.5f, 1}), 24}};
constexpr Plume kStarLanding[] = {{Thrown(Picture::Star, 1.4f, {1, 0.4f, 0.92f, 1}, kGold), 14},
                                  {Thrown(Picture::Star, 1.4f, {0.35f, 1, 0.5f, 1}, {0.4f, 0.6f, 1, 1}), 14}};
// Fire outweighs smoke by 44 to 8. Soot is given twice, so the smoke has a single colour.
constexpr Plume kDragonTrail[] = {{Behind(Picture::Fire, 0.6f, kGold, kOrange), 44},
                                  {Behind(Picture::Smoke, 0.24f, kSoot, kSoot), 8}};
constexpr Plume kDragonLanding[] = {{Cloud(Picture::Fire, 1.1f, kGold, kOrange), 16},
                                    {Thrown(Picture::Fire, 0.5f, kGold, kOrange), 14}};
constexpr Plume kSkullTrail[] = {{Behind(Picture::Smoke, 0.36f, kViolet, kSoot), 28}};
constexpr Plume kSkullLanding[] = {{Cloud(Picture::Smoke, 0.75f, kViolet, kSoot), 8},
                                   {Thrown(Picture::Square, 0.17f, kBone, kWhite), 20}};
constexpr Plume kPumpkinTrail[] = {{Behind(Picture::Square, 0.16f, kOrange, kGold), 20}};
// Smoke is thrown here, not clouded, so the orange falls with the squares.
constexpr Plume kPumpkinLanding[] = {{Thrown(Picture::Smoke, 0.36f, kOrange, {0.9f, 0.35f, 0, 1}), 14},
                                     {Thrown(Picture::Square, 0.18f, kOrange, {0.3f, 0.6f, 0.15f, 1}), 16}};
// Serves as both trail and landing of one bomb, so its trail flies apart too instead of staying
// behind the ball.
constexpr Plume kConfetti[] = {{Thrown(Picture::Square, 0.16f, kPink, {0.2f, 0.8f, 1, 1}), 20},
                               {Thrown(Picture::Square, 0.16f, kGold, {0.3f, 0.9f, 0.4f, 1}), 20}};

// Iron names its landing alone and leaves the rest to the defaults of ShotLook. The five looks
// named here are those that Of can return without going through its table of bombs; iron and ice
// stand in that table as well.
constexpr ShotLook kIron = {.landing = kIronLanding},
                   kHollow = {{2.2f, 2.2f, 2.3f, 1}, kHollowTrail, kHollowLanding},
                   kFirework = {{4, 4, 4, 1}, kStarTrail, kStarLanding},
                   kDragon = {{5, 2.5f, 0.6f, 1}, kDragonTrail, kDragonLanding},
                   kFrozen = {{2.5f, 4, 5, 1}, kIceTrail, kIceLanding};

}  // namespace

// The first mark that fits wins, so the order of the tests is the order of rank: a firework shell
// that also has a bomb style still looks like a firework. Hollow ammunition comes last, and what
// has no mark looks like iron.
const ShotLook& ShotLook::Of(const AmmoDefinition* ammo) {
  // The place in the table is the number of the style: 1 gives blood, 7 the skull. Entries must
  // keep the order of BombShellStyle, and a new style needs its entry here, since the eleven cover
  // the numbers 0 to 10.
  static constexpr ShotLook kBombs[] = {kIron,
                                        {{4, 0.5f, 0.5f, 1}, kBloodTrail, kBloodLanding},
                                        kFrozen,
                                        {{1, 1, 1, 1}, kConfetti, kConfetti},
                                        {{5, 1, 2, 1}, kHeartTrail, kHeartLanding},
                                        {{5, 2, 0.3f, 1}, kPumpkinTrail, kPumpkinLanding},
                                        {{1, 1, 1, 1}, kShrapnelTrail, kShrapnelLanding},
                                        {{4.5f, 4.2f, 3.5f, 1}, kSkullTrail, kSkullLanding},
                                        {{5, 5, 5, 1}, kSnowTrail, kSnowLanding},
                                        {{4, 4, 4, 1}, kHollowTrail, kHollowLanding},
                                        kFrozen};
  if (!ammo) return kIron;
  if (ammo->fireworkShell) return kFirework;
  if (ammo->bombShell != BombShellStyle::None) return kBombs[static_cast<size_t>(ammo->bombShell)];
  if (ammo->iceShell) return kFrozen;
  if (ammo->dragonFire) return kDragon;
  return ammo->isHollowAmmo ? kHollow : kIron;
}
