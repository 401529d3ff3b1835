// When a window may open by itself. It covers the sea and takes the clicks there, so it waits until the
// captain has had nothing else to do for a while: no fight, no course, no other window.
#pragma once

#include "engine/Clock.h"
#include "engine/Component.h"

class KitWindow;
class Scene;

class QuietMoment : public Component {
 public:
  static void AddTo(Scene& sea);
  static bool HasLasted(double seconds);
  // The same, though another one has just been open: for what he expects.
  static bool IsFreeSince(double seconds);
  // Another one waits for longer after it.
  static void Open(KitWindow& window);

  void OnFrame() override;

 private:
  double busyAt_ = Clock::Current().UnscaledTime(), openAt_ = -100;
  Ref<KitWindow> opened_;
};
