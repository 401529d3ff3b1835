// The large countdown that every player sees before staff restart the server. It lies over all windows.
#pragma once

#include <cstdint>

#include "ui/UiLabel.h"

class RestartCountdownUI : public Component {
 public:
  static RestartCountdownUI& AddTo(UiRect& hud);

  void Show(int32_t seconds);
  void Hide() { object().SetActive(false); }

 private:
  Ref<UiLabel> countdownText_;
};
