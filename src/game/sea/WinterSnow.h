// Snow before the view while winter lasts. Each flake's way follows from the time alone, so there is nothing
// to move or remember. The player may switch it off.
#pragma once

#include "render/Drawable.h"
#include "render/Sprite.h"

class Program;

class WinterSnow : public Drawable {
 public:
  // From the first scene on.
  static void Start(Program& program);

  void OnCreate() override;
  void OnFrame() override;
  void Draw(WorldPainter& painter) const override;

 private:
  bool isFalling_ = false;
  double nextCheck_ = 0;
  SpritePtr flake_;
};
