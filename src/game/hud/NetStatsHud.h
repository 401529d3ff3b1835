// How long a message takes to the server and back, in a chip below the top bar.
#pragma once

#include <string>

#include "ui/UiImage.h"
#include "ui/UiLabel.h"

class NetStatsHud : public Component {
 public:
  static NetStatsHud& AddTo(UiRect& hud);

  void OnFrame() override;

 private:
  void Refresh();
  void Show(std::string text, Color color, Color dot);

  Ref<UiLabel> pingValue_;
  Ref<UiImage> pingDot_;
  double nextRefresh_ = 0;
  float smoothedPing_ = -1;  // milliseconds; below 0 before the first answer
};
