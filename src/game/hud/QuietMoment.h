// When a window may open by itself. It covers the sea and takes the clicks there, so it waits until the
// captain has had nothing else to do for a while: no fight, no course, no other window, and his hands rest.
#pragma once

#include "base/Vector.h"
#include "engine/Clock.h"
#include "engine/Component.h"

class KitWindow;
class Scene;

class QuietMoment : public Component {
 public:
  static void AddTo(Scene& sea);
  static bool HasLasted(double seconds);
  // The same, though his hands may move: for what he expects.
  static bool IsFreeSince(double seconds);
  // Another one waits for longer after it.
  static void Open(KitWindow& window);

  void OnFrame() override;

 private:
  double busyAt_ = Clock::Current().UnscaledTime(), touchedAt_ = busyAt_, openAt_ = -100;
  Vec2 mouse_;
  Ref<KitWindow> opened_;
};
