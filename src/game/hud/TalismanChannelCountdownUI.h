// Counts down, on a banner over the sea, while a talisman gathers its power.
#pragma once

#include <string>

#include "ui/UiLabel.h"

class TalismanChannelCountdownUI : public Component {
 public:
  static TalismanChannelCountdownUI& AddTo(UiRect& hud);

  // The format has the seconds at "{0}". An empty one speaks of the hunt map.
  void Show(int32_t seconds, std::string format = {});
  void UpdateSeconds(int32_t seconds);
  void Hide() { object().SetActive(false); }

 private:
  Ref<UiLabel> countdownText_;
  std::string activeFormat_;
};
