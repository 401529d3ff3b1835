#include "engine/Object.h"
#include "game/Feature.h"
#include "game/staff/AdminSystem.h"
#include "game/staff/view/PlayerStatsTestInput.h"

namespace {

void AddToShip(Object& ship) {
  ship.Add<AdminSystem>();
  ship.Add<PlayerStatsTestInput>();
}

}  // namespace

extern const Feature StaffFeature = {.addToShip = AddToShip};
