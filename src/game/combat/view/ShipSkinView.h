// Shows a captain's ship in the skin that it wears, torn when little of the hull is left.
#pragma once

#include <cstdint>
#include <utility>

#include "engine/Component.h"

class ShipSkinView : public Component {
 public:
  void OnCreate() override;

 private:
  void Refresh();

  std::pair<int32_t, bool> shown_ = {0, false};  // the skin, and whether it is torn
};
