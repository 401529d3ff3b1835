// The minimap's button with which a captain calls his guild for help.
#pragma once

#include "ui/UiControl.h"

class GuildHelpButtonUI : public Component {
 public:
  static void AddTo(Scene& sea);

  void OnFrame() override;

 private:
  void Call();

  Ref<UiButton> button_;
  double readyAt_ = 0;
};
