// Tells the player that the server will restart soon, until the player has read it. The sea around it stays
// free for orders.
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
