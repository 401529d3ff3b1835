// The captain's name over the ship.
#pragma once

#include "engine/Component.h"

class WorldText;

class ShipNameplate : public Component {
 public:
  void OnCreate() override;

 private:
  void Refresh();
  WorldText* name_ = nullptr;
};
