// Plays pictures one after the other on its object's sprite: hits, explosions, frost, stars over dizzy crews.
//
//   FlipBook::PlayOnce(scene, Sprites::LoadCells("Combat/explosion"), where, 25);
#pragma once

#include <functional>
#include <vector>

#include "render/SpriteRenderer.h"

class FlipBook : public Component {
 public:
  std::vector<SpritePtr> frames;
  float framesPerSecond = 12;
  bool repeats = true;
  // After the last picture has had its time; only without repeats.
  std::function<void()> atEnd;

  // An object of its own that goes with the last picture.
  static SpriteRenderer& PlayOnce(Scene& scene, std::vector<SpritePtr> frames, Vec3 where, int sortingOrder,
                                  float framesPerSecond = 12);

  void Restart() { time_ = 0; }
  void OnEnable() override { Restart(); }
  void OnFrame() override;

 private:
  float time_ = 0;
};
