// Name and hit points of a fighter without a captain: under pirates and monsters, on the towers of islands.
#pragma once

#include "game/sea/plates/Nameplate.h"

struct Color;
class WorldText;

class FighterPlate : public Nameplate {
 public:
  // Builds the plate "Nameplate" below a fighter that is being built, so far above its place.
  static void AddTo(Object& fighter, float height, Color nameColor);
  // Whoever shows the fighter writes it.
  WorldText& name() const { return *name_; }

 private:
  WorldText* name_ = nullptr;
};
