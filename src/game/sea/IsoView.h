// The world is a flat plane, and the game thinks on it: sea, islands, ships, distances. The player sees it
// from an elevation of 40 degrees: on the ground, distances up the screen shrink by K, while ships and texts
// stand upright. Whoever places or turns something on the screen against the ground converts here.
#pragma once

#include "base/Vector.h"

class Object;

class IsoView {
 public:
  static constexpr float Elevation = 40;
  static constexpr float K = 0.6427876f;  // the sine of the elevation

  // While the view is off, every conversion gives back what it was given.
  static bool Active();
  static void SetActive(bool active);  // for the driver of the view only

  // A step on the ground, as the screen shows it; and the other way round.
  static Vec2 WorldToScreenVec(Vec2 ground);
  static Vec2 ScreenToWorldVec(Vec2 screen);
  // The step on the ground that leads straight up the screen; longer than 1.
  static Vec2 ScreenUpWorld() { return ScreenToWorldVec({0, 1}); }
  // The ground direction of length 1 for a heading of the game's logic.
  static Vec2 CameraGroundDir(Vec2 logicDir);
  // In degrees, from 0 to 360 while the view is on.
  static float LogicAngleToScreenAngle(float degrees);

  // Lays what was built for the water onto the ground, so that it is flattened with it. What has a collider
  // keeps its layer: physics chooses by it.
  static void MarkGround(Object* object, bool includeChildren);
};
