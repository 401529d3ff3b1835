#include "engine/Object.h"
#include "game/Feature.h"
#include "game/staff/AdminSystem.h"

namespace {

void AddToShip(Object& ship) {
  ship.Add<AdminSystem>();
}

}  // namespace

extern const Feature StaffFeature = {.addToShip = AddToShip};
