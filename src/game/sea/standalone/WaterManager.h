// A square of water with two rolling waves, for a scene that has no sea of maps. What floats on it asks for
// the height that is drawn.
#pragma once

#include "render/Drawable.h"
#include "render/Sprite.h"

class WaterManager : public Drawable {
 public:
  struct Wave {
    float amplitude, number, speed, angle;  // units, radians a unit, units a second, degrees
  };
  float size = 200;
  int resolution = 80;  // points across what is seen of it
  Wave first = {0.18f, 0.8f, 1.2f, 0};
  Wave second = {0.09f, 1.4f, 0.9f, 45};  // its angle is added to the first one's
  float steepness = 0.6f;

  // Of the water that was enabled last; `fallback` without any.
  static float SampleHeight(Vec2 place, float fallback);
  float GetWaveHeight(Vec2 place) const;

  void OnCreate() override;
  void OnEnable() override;
  void OnFrame() override;
  Rect Bounds() const override;
  void Draw(WorldPainter& painter) const override;

 private:
  struct Point {
    Vec2 shift;  // crests draw the water towards them
    float height = 0;
    Vec2 slope;
  };
  Point At(Vec2 rest) const;

  float time_ = 0;  // in seconds
  SpritePtr water_, light_;
};
