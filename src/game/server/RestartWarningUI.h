// Tells the player that the server will restart soon, until he has read it. The sea around it stays his.
#pragma once

#include <string_view>

#include "ui/UiLabel.h"

class RestartWarningUI : public Component {
 public:
  static RestartWarningUI& AddTo(UiRect& hud);

  // In whatever language the server sent it.
  void Show(std::string_view message);
  void Hide() { object().SetActive(false); }

 private:
  Ref<UiLabel> messageText_;
};
