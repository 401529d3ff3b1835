// The first steps of a new captain, one after the other, until they are done or the captain has had enough of
// them. Nothing of it is kept but that it is closed, for each account on this device.
#pragma once

#include <string>

#include "ui/UiControl.h"
#include "ui/UiLabel.h"

class FirstStepsTracker : public Component {
 public:
  static FirstStepsTracker& AddTo(UiRect& column);

  void OnFrame() override;

 private:
  void Check();
  void Show(bool isShown);
  void Dismiss();

  Ref<UiRect> box_;
  Ref<UiLabel> title_, step_;
  std::string key_;
  double nextCheck_ = 0, doneHideAt_ = -1, heardFrom_ = 0;
  int lastDone_ = 0;
};
