// Name and hit points of a fighter without a captain: under pirates and monsters, on the towers of islands.
#pragma once

#include "engine/Component.h"
#include "game/sea/AfterFrameOrder.h"

struct Color;
class WorldText;

class FighterPlate : public Component {
 public:
  static constexpr AfterFrameOrder kAfterFrameOrder = AfterFrameOrder::Nameplates;

  // Builds the plate "Nameplate" below a fighter that is being built, so far above its place.
  static void AddTo(Object& fighter, float height, Color nameColor);
  // Whoever shows the fighter writes it.
  WorldText& name() const { return *name_; }

  void OnAfterFrame() override;

 private:
  WorldText* name_ = nullptr;
};
