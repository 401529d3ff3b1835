// Shows the calendar the time, and tells operators when the machine's clock has jumped, which the server does
// not follow at once.
#pragma once

#include "engine/Component.h"

class ClockWatch : public Component {
 public:
  void OnStart() override;

 private:
  void Look();

  bool isWrong_ = false;
};
