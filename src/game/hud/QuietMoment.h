// When a window may open by itself. It covers the sea and takes the clicks there, so it waits until the
// captain has had nothing else to do for a while: no fight, no course, no other window, and his hands rest.
#pragma once

#include "base/Vector.h"
#include "engine/Clock.h"
#include "engine/Component.h"

class Scene;

class QuietMoment : public Component {
 public:
  static void AddTo(Scene& sea);
  static bool HasLasted(double seconds);

  void OnFrame() override;

 private:
  double busyAt_ = Clock::Current().UnscaledTime();
  Vec2 mouse_;
};
