// Frames a second, and the milliseconds that the program itself needs for one, at the end of the top bar.
// Shown when the player asks for it.
#pragma once

#include "ui/UiLabel.h"

class FrameRateLabel : public Component {
 public:
  static void AddTo(UiRect& hud);
  static bool IsWanted();
  static void SetWanted(bool on);

  void OnFrame() override;

 private:
  double since_ = 0, cost_ = 0;  // of the frames that are counted
  int frames_ = 0;
};
