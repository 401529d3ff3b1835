// What a captain's ship carries about with it: the glitter of its skin, the dark trail of staff's skins, and
// the signs of its state, such as stars round a dizzy crew or ice on a frozen hull.
#pragma once

#include "common/maps/ShipNetworkSync.h"
#include "engine/Component.h"
#include "game/sea/AfterFrameOrder.h"

class Particles;
class SpriteRenderer;
struct ShipSkinDefinition;

class ShipAura : public Component {
 public:
  static constexpr AfterFrameOrder kAfterFrameOrder = AfterFrameOrder::SeaVisuals;

  void OnAfterFrame() override;

 private:
  // `strength` is less for a ship that is half out of sight, and includes the seconds of the frame.
  void Glitter(Particles& sea, const ShipSkinDefinition& skin, float strength) const;
  void LeaveVoid(Particles& sea, Vec2 before, float strength) const;
  void ShowStates(Particles& sea, SpriteRenderer& picture, float strength);

  Vec2 before_;  // where the ship was a frame ago
  float nextStar_ = 0;
};
