// Who sees whose work within a frame: a ship's shown place first, then what hangs on it, then the camera. A
// class states its own with: static constexpr AfterFrameOrder kAfterFrameOrder = …;
#pragma once

enum class AfterFrameOrder {
  ShownMovement,
  ShipSprite,
  ShipViews,
  Nameplates,
  FollowCamera,
  SeaVisuals,
  IsometricView
};
