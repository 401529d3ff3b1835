// Fire, smoke, sparks, spray: whatever is many and lives for a moment. A kind is a plain record in a table
// next to the effect that uses it; all particles of all effects lie in one array and are drawn in few
// batches.
//
//   particles.Emit(kFlame, ship, 30 * step);           // thirty a second, called each frame
//   particles.Emit(kSpark, place, 12, {.ahead = way}); // twelve at once
//
// Each keeps its own place on the water, so what a ship leaves behind stays where it was left on the tilted
// sea.
#pragma once

#include <vector>

#include "game/sea/AfterFrameOrder.h"
#include "render/Drawable.h"
#include "render/Sprite.h"

// The first lie under the others; embers add their light.
enum class ParticlePicture : uint8_t {
  Smoke,
  Splash,
  Explosion,
  Square,
  Heart,
  Shard,
  Flake,
  Fire,
  Star,
  Ember
};

// A range is drawn anew for each particle. Lengths are units, times seconds, angles radians.
struct ParticleKind {
  struct Range {
    float least = 0, most = least;
  };
  ParticlePicture picture = ParticlePicture::Smoke;
  Range life = {1};
  Range size = {1};
  float endSize = 1;  // at the end of its life, as a share of its first
  float scatter = 0;  // how far from the place it may start
  float speed = 0;    // over the water, at most, in any direction
  float ahead = 0;    // speed in the direction that the effect gives
  float height = 0;   // over the water
  Range rise = {0};   // a second
  float gravity = 0;  // one that falls into the water is gone
  Range angle = {0};
  Color color, otherColor = color;  // any blend of the two
};

class Particles : public Drawable {
 public:
  static constexpr AfterFrameOrder kAfterFrameOrder = AfterFrameOrder::SeaVisuals;

  struct Start {
    Vec2 ahead;        // of length 1
    float delay = 0;   // in seconds
    float height = 0;  // over that of the kind
  };
  // What is left of a broken count is the chance of one more.
  void Emit(const ParticleKind& kind, Vec2 place, float count) { Emit(kind, place, count, Start{}); }
  void Emit(const ParticleKind& kind, Vec2 place, float count, Start start);
  size_t Count() const { return particles_.size(); }

  void OnCreate() override;
  void OnAfterFrame() override;
  Rect Bounds() const override;
  void Draw(WorldPainter& painter) const override;
  std::string Describe() const override;

 private:
  struct Particle {
    ParticlePicture picture;
    Vec2 place, speed;
    float height, rise, gravity;
    float age, life;  // not started below 0
    float size, endSize, angle;
    Color color;
  };
  static constexpr size_t kPictures = 10;

  std::vector<Particle> particles_;
  std::vector<SpritePtr> pictures_[kPictures];  // one, or the cells of an animation
};
