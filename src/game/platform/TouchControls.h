// The play screen for fingers: a stick that moves the view, and the buttons of a fight and the quick slots
// under the right thumb. The buttons are those of the play screen, lent while the player uses fingers.
#pragma once

#include <string_view>
#include <vector>

#include "ui/UiCanvas.h"

class TouchControls : public Component {
 public:
  static void AddTo(UiRect& hud);

  void OnStart() override;
  void OnFrame() override;

 private:
  struct Lent {
    Ref<UiRect> element;
    Ref<Object> home;
    int place;  // among its siblings
    Vec2 anchorMin, anchorMax, pivot, position;
  };
  void FollowMode();
  void Take();
  void GiveBack();
  UiRect* Lend(std::string_view element, Vec2 anchor, Vec2 position, float scale);
  // Around the attack button; angles count from the right, against the clock.
  void LendArc(std::initializer_list<std::string_view> elements, float radius, float from, float to,
               float scale);
  void MoveBars(float up);
  void Zoom() const;

  std::vector<Lent> lent_;
  Ref<Object> shade_;
};
