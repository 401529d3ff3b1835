// The long button over the sea with which a captain leaves a map. It shrinks into place when it appears, and
// glows.
#pragma once

#include "ui/UiControl.h"
#include "ui/UiImage.h"
#include "ui/UiLabel.h"

class MapPillButton : public Component, public HandlesHover {
 public:
  // Hidden at first. `rightPad` is what the label leaves free for more than itself.
  static MapPillButton& AddTo(UiRect& parent, std::string name, std::string_view icon, float width,
                              float rightPad, OwnedCall onClick);

  UiButton& button() const { return *Sibling<UiButton>(); }
  UiLabel& label() const { return *label_; }

  void OnEnable() override;
  void OnFrame() override;
  void OnPointerEnter(const PointerEvent&) override { hoverScale_ = 1.04f; }
  void OnPointerExit(const PointerEvent&) override { hoverScale_ = 1; }

 private:
  Ref<UiLabel> label_;
  Ref<UiImage> glow_;
  double shownAt_ = 0;
  float hoverScale_ = 1;
};
