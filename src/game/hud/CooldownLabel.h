// A shade over a slot or button that sinks while what lies below it gets ready, with the seconds left.
#pragma once

#include <string>

#include "ui/UiImage.h"
#include "ui/UiLabel.h"

class CooldownLabel : public Component {
 public:
  static CooldownLabel& AddTo(UiRect& slot);
  // `share` of the whole wait that is left, from 0 to 1.
  void Set(float share, double remainingSeconds);
  // Rounded up: "45", "1:05", "1:02:03".
  static std::string Format(double seconds);
  // "01:02:03", also below an hour.
  static std::string WithHours(int64_t seconds);

 private:
  static std::string Short(double seconds);

  Ref<UiImage> shade_;
  Ref<UiLabel> text_;
};
