// What appears by itself lets nobody answer it who hasn't seen it yet: for its first moment it takes every
// press and does nothing with it.
//
//   SleepsAtFirst::Begin(box.object());  // whenever it appears
#pragma once

#include "engine/Component.h"

class SleepsAtFirst : public Component {
 public:
  static void Begin(Object& shown);

  void OnFrame() override;

 private:
  void SetAwake(bool isAwake);
  double shownAt_ = 0;
};
