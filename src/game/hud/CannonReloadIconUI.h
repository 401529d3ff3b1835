// Beside the own ship while it attacks: a badge with a gun or a harpoon, in a ring of pips that fill up until
// the next one.
#pragma once

#include <vector>

#include "engine/Component.h"
#include "game/sea/AfterFrameOrder.h"
#include "render/Sprite.h"

class SpriteRenderer;

class CannonReloadIconUI : public Component {
 public:
  static constexpr AfterFrameOrder kAfterFrameOrder = AfterFrameOrder::ShipViews;

  void OnCreate() override;
  void OnAfterFrame() override;

 private:
  bool FiresHarpoons() const;
  // The part of the reload that is done; below 0 while nothing fires.
  float Progress() const;
  void Show(float progress);

  SpritePtr gun_, harpoon_;
  SpriteRenderer* badge_ = nullptr;
  std::vector<SpriteRenderer*> pips_;
  float last_ = 0, kick_ = 0;  // the badge jumps with each shot
};
