// Fire, smoke, sparks, spray: whatever is many and lives for a moment. A kind is a plain record in a table
// next to the effect that uses it; all particles of all effects lie together and are drawn in few batches.
//
//   particles.Emit(kFlame, ship, 30 * step);                    // thirty a second, called each frame
//   particles.Emit(kSpark, place, 12, {.ahead = way});          // twelve at once
//   particles.Leave(kEmbers, {.unit = 7}, before, now, step);   // seven on each unit of the way
//   particles.Emit(kAura, {}, 3 * step, {.carrier = ship});     // rides on the ship
//
// Each keeps its own place on the water, so what a ship leaves behind stays where it was left on the tilted
// sea.
#pragma once

#include <span>
#include <vector>

#include "engine/Ref.h"
#include "game/sea/AfterFrameOrder.h"
#include "render/Drawable.h"
#include "render/Sprite.h"

class Object;

// The first lie under the others; what glows adds its light.
enum class ParticlePicture : uint8_t {
  Smoke,
  GunSmoke,  // of a gun that fires to the right
  Splash,
  Explosion,
  Ring,
  Glow,  // covers what is below, where an ember adds its light
  Disc,
  Square,
  Heart,
  Bone,
  Shard,
  Flake,
  Fire,
  Star,
  Ember,
  Own  // from here on those that only an effect knows: Particles::Own gives them
};
using Mote = ParticlePicture;  // for tables of effects

// A range is drawn anew for each particle. Lengths are units, times seconds, angles radians.
struct ParticleKind {
  struct Range {
    float least = 0, most = least;
  };
  // At a share of the life, from 0 to 1, in ascending order.
  struct Shade {
    float at;
    Color color;  // multiplied in
  };
  struct Growth {
    float at, size;  // as a share of the first
  };

  ParticlePicture picture = ParticlePicture::Smoke;
  Range life = {1};
  Range size = {1};
  float endSize = 1;  // at the end of its life, as a share of its first
  float scatter = 0;  // how far from the place it may start
  float speed = 0;    // over the water, at most, in any direction
  float ahead = 0;    // speed in the direction that the effect gives
  float spread = 0;   // to either side of it
  float height = 0;   // over the water
  Range rise = {0};   // a second
  float gravity = 0;  // one that falls into the water is gone
  Range angle = {0};
  Color color, otherColor = color;  // any blend of the two
  // ---- For finer ones
  std::span<const Shade> shades;   // without any it fades away
  std::span<const Growth> growth;  // in place of endSize
  Range spin = {0};                // a second
  Range orbit = {0};               // a second, round the carrier
  float calm = 0, drag = 0;        // of what it is faster than `calm` it loses this share in 1/60 s
  float gust = 0, gustWidth = 1;   // speed of the air's whirls, and their size
  bool isUnderShips = false;
  bool isFlat = false;  // lies on the water
};
constexpr ParticleKind::Range kAnyAngle = {0, 6.28f};

class Particles : public Drawable {
 public:
  static constexpr AfterFrameOrder kAfterFrameOrder = AfterFrameOrder::SeaVisuals;

  struct Start {
    Vec2 ahead;           // of length 1
    float delay = 0;      // in seconds
    float height = 0;     // over that of the kind
    float scale = 1;      // of sizes, ways and speeds
    float angle = 0;      // to that of the kind
    Color tint;           // of its colours
    Ref<Object> carrier;  // it rides on this, starting at `place` beside it, and ends with it
  };
  struct Rate {
    float second = 0, unit = 0;  // how many a second, and on each unit of the way
  };

  // What is left of a broken count is the chance of one more.
  void Emit(const ParticleKind& kind, Vec2 place, float count) { Emit(kind, place, count, Start{}); }
  void Emit(const ParticleKind& kind, Vec2 place, float count, const Start& start);
  // Spreads them over the way that something has come in these seconds.
  void Leave(const ParticleKind& kind, Rate rate, Vec2 from, Vec2 to, float seconds) {
    Leave(kind, rate, from, to, seconds, Start{});
  }
  void Leave(const ParticleKind& kind, Rate rate, Vec2 from, Vec2 to, float seconds, const Start& start);
  // For a kind whose picture only its effect knows: a flag, an item.
  ParticlePicture Own(const SpritePtr& picture);
  size_t Count() const;

  void OnCreate() override;
  void OnAfterFrame() override;
  void Draw(WorldPainter& painter) const override;
  std::string Describe() const override;

 private:
  struct Particle {
    Vec2 place, speed;  // beside the carrier, if it has one
    float height, rise, gravity;
    float age, life;  // not started below 0
    float size, endSize, angle, spin, orbit;
    float calm, drag, gust, gustWidth;
    Color color;
    std::span<const ParticleKind::Shade> shades;
    std::span<const ParticleKind::Growth> growth;
    bool isFlat;
    Ref<Object> carrier;
    Vec2 Place() const;
    bool IsGone() const;
  };
  // All that share a picture: one batch over the ships and one under them.
  struct Cloud {
    std::vector<SpritePtr> pictures;  // one, or the cells of an animation
    std::vector<Particle> over, under;
  };

  template <class Do>
  void ForEachList(const Do& act) {
    for (Cloud& cloud : clouds_) act(cloud.over), act(cloud.under);
  }
  void DrawBatch(WorldPainter& painter, size_t cloud, const std::vector<Particle>& particles,
                 const DrawOrder& order) const;

  std::vector<Cloud> clouds_;
};
