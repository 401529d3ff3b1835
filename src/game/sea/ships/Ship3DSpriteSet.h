// What a look of a ship consists of: its pictures from all sides, whole and damaged, and the model of the
// same ship.
//
//   const Ship3DSpriteSet& set = Ship3DSpriteSet::Of("Ships/skin_1");
#pragma once

#include <string>
#include <vector>

#include "render/Model.h"
#include "render/Sprite.h"

class Ship3DSpriteSet {
 public:
  using Frames = std::vector<SpritePtr>;
  // Units for a length of 1 in the models: as large as on the pictures.
  static constexpr float liveScale = 0.91f / 32;

  // Each look is one object for as long as the program runs.
  static const Ship3DSpriteSet& Of(const std::string& look);

  // The damaged ones only where the look has all of them.
  const Frames& GetFrames(bool damaged) const;
  // For an angle on the screen in degrees, counter-clockwise from the right.
  const SpritePtr& FrameAt(bool damaged, float degrees) const;

  bool HasLive() const { return hasLive_; }
  // Null until it is read, which the first call starts.
  ModelPtr Live(bool damaged) const;

  explicit Ship3DSpriteSet(std::string look);

 private:
  std::string look_, live_;
  Frames frames_, damagedFrames_;  // counter-clockwise, at equal steps
  float firstAngle_ = 0;
  bool hasLive_ = false;
};
