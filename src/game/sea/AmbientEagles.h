// Now and then a few eagles cross the view, high over the sea, with their shadows on the water.
#pragma once

#include <vector>

#include "render/Drawable.h"
#include "render/Sprite.h"

class Program;

class AmbientEagles : public Drawable {
 public:
  // From the first scene on.
  static void Start(Program& program);

  void OnCreate() override;
  void OnFrame() override;
  void Draw(WorldPainter& painter) const override;
  std::string Describe() const override;

 private:
  struct Bird {
    Vec2 place;
    float heading, phase;  // degrees; any number that no other bird has
    float flapRate;        // beats a second
    double nextGlide, glideUntil = 0;
    float turn = 0, life = 0;  // degrees a second; seconds
  };
  void SpawnFlock(const class Camera& camera);
  static void Fly(Bird& bird);

  std::vector<SpritePtr> frames_;  // from raised wings to spread ones
  std::vector<Bird> birds_;
  double nextFlock_ = 0;
};
