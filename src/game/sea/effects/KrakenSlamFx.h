// An arm of the kraken: it rises out of the sea beside a ship, strikes when the damage lands, and sinks.
#pragma once

#include <array>

#include "engine/Ref.h"
#include "game/combat/Combatant.h"
#include "game/sea/AfterFrameOrder.h"
#include "render/Drawable.h"

class Particles;

class KrakenSlamFx : public Drawable {
 public:
  static constexpr AfterFrameOrder kAfterFrameOrder = AfterFrameOrder::SeaVisuals;

  static void Spawn(const Combatant& kraken, const Combatant::Shot& shot, Particles& sea);

  void OnAfterFrame() override;
  Rect Bounds() const override;
  void Draw(WorldPainter& painter) const override;
  std::string Describe() const override { return "kraken's arm"; }

 private:
  static constexpr int kRings = 34;

  // The arm is a line that leaves its root at an angle and curls towards its tip.
  struct Pose {
    float emerged = 0;   // how much of it is out of the water
    float angle = 0;     // in degrees
    float curl = 0;      // in radians, at the tip
    float squeezed = 0;  // thicker at the root
  };
  struct Ring {
    Vec2 middle, across;  // `across` is half its width, towards the back of the arm
  };
  Pose PoseAt(float time) const;
  void Bend(const Pose& pose);
  // Where the arm breaks the surface.
  Vec2 Surface() const;
  bool Once(bool& done, bool isTime) const { return isTime && !std::exchange(done, true); }

  Particles* sea_ = nullptr;
  Ref<Object> target_;
  float age_ = 0, riseTime_ = 0.3f, side_ = 1;
  bool hasRisen_ = false, hasHit_ = false, sinks_ = false;
  std::array<Ring, kRings + 1> rings_;
};
