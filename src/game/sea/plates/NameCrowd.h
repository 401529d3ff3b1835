// Where names lie on each other, only the target's stays bright, else that of a captain with a bounty, else
// the one nearest to the own ship. None moves.
#pragma once

#include "engine/Component.h"
#include "game/sea/AfterFrameOrder.h"

class NameCrowd : public Component {
 public:
  static constexpr AfterFrameOrder kAfterFrameOrder = AfterFrameOrder::Nameplates;

  void OnAfterFrame() override;

 private:
  double nextLook_ = 0;
};
