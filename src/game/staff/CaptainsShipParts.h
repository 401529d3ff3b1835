// What staff act on: the parts that every captain's ship has.
#pragma once

#include <stdexcept>
#include <string>

#include "common/Captain.h"
#include "common/saving/PlayerModule.h"
#include "engine/Object.h"
#include "game/combat/PlayerStatsOnline.h"

template <class Part>
Part& PartOf(Object& ship) {
  if (auto* part = ship.Get<Part>()) return *part;
  throw std::runtime_error(ship.name() + " lacks a part that every captain's ship has");
}

// Until then, what is changed would be overwritten by what the account has.
inline bool IsCaptainLoaded(Object& ship) {
  return PlayerModule::AreAllLoaded(ship) && PartOf<PlayerStatsOnline>(ship).IsStatsLoaded();
}
