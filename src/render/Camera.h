// What the player sees of the world. The first running one is the main camera; it looks straight along z, and
// y is up on the screen.
//
// With `groundHeight` below 1 the ground (objects on the layers "IsoGround" and "Island") is drawn that much
// flatter, as if seen at an angle. All else stands upright on its place on that ground and covers it.
#pragma once

#include "base/Color.h"
#include "engine/Component.h"
#include "render/Placement.h"

class Camera : public Component {
 public:
  float size = 5;  // half the visible height, in units
  float groundHeight = 1;
  float groundTurn = 0;          // in degrees, counter-clockwise
  Rect view = {{0, 0}, {1, 1}};  // its share of the screen
  Color background = {0, 0, 0, 1};

  // Null before the scene has one.
  static Camera* Main();

  // Between a place on the ground and the pixel that shows it. Both ways exact, also for clicks of the last
  // frame.
  Vec2 ToScreen(Vec2 ground) const { return GroundPlacement()(ground); }
  Vec2 ToGround(Vec2 pixel) const { return GroundPlacement().Inverse()(pixel); }

  Rect PixelView() const;
  float PixelsPerUnit() const { return PixelView().Height() / (2 * size); }
  float AspectRatio() const { return PixelView().Width() / PixelView().Height(); }
  // The ground that it shows.
  Rect SeenGround() const { return GroundPlacement().Inverse().Around(PixelView()); }

  // From the world to pixels: for what lies on the ground, and for what stands upright at `foot`.
  Placement GroundPlacement() const;
  Placement UprightPlacement(Vec2 foot) const;

  void OnCreate() override;
};
