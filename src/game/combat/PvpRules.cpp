#include "game/combat/PvpRules.h"

#include "common/maps/MapLocationOnline.h"
#include "common/maps/MapRulesOnline.h"
#include "engine/Object.h"
#include "game/social/DuelManager.h"

bool PvpRules::MayFight(const Object& captain, const Object& victim) {
  const auto* location = victim.Get<MapLocationOnline>();
  return location && (MapRulesOnline::IsPvpMap(location->mapNumber, location->mapLayer) ||
                      DuelManager::AreDueling(captain, victim));
}
