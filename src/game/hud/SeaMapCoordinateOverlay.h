// The names of the sea's columns and rows at the upper and left side of the view, each on its line.
#pragma once

#include <string>
#include <vector>

#include "ui/UiLabel.h"

class Camera;

class SeaMapCoordinateOverlay : public Component {
 public:
  static SeaMapCoordinateOverlay& AddTo(UiRect& hud);

  void OnAfterFrame() override;

 private:
  struct Strip {
    Ref<UiRect> rect;
    std::vector<Ref<UiLabel>> labels;  // only grows; those over are switched off
  };
  struct Line {
    Vec2 place;  // a point of it in the world
    std::string name;
  };
  static void Show(Strip& strip, const Camera& camera, const std::vector<Line>& lines);

  Strip columns_, rows_;
};
