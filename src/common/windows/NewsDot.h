// A small red dot at the corner of a button or tab, while something waits behind it: a reward to be taken.
#pragma once

#include <functional>

#include "engine/Component.h"

class UiRect;

class NewsDot : public Component {
 public:
  // `isNeeded` is asked a few times a second.
  static void AddTo(UiRect& element, std::function<bool()> isNeeded);
  bool IsNeeded() const { return isNeeded_(); }

  void OnFrame() override;

 private:
  std::function<bool()> isNeeded_;
  double nextLook_ = 0;
};
