#include "game/npc/Lookout.h"

#include <algorithm>

#include "common/maps/MapContents.h"
#include "common/maps/MapLocationOnline.h"
#include "game/combat/CombatRange.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/economy/PlayerStealthOnline.h"
#include "game/npc/DamageShareOwners.h"

float Lookout::Away(const Component& other) const {
  return CombatRange::Distance(post.object().position().Flat(), other.object().position().Flat());
}

bool Lookout::WasHitBy(const PlayerStatsOnline& captain) const {
  return hitters && hitters->Has(captain.identity());
}

bool Lookout::Reaches(const PlayerStatsOnline& captain) const {
  const float away = Away(captain);
  return away <= attackRange || (away <= CombatRange::LongestGuns && WasHitBy(captain));
}

bool Lookout::Sees(const PlayerStatsOnline& captain) const {
  constexpr float kAfterAShot = 3;  // who fires and sails back a little is not forgotten
  if (!captain.IsAfloat() || PlayerStealthOnline::IsHidden(captain.object()) ||
      !post.Sibling<MapLocationOnline>()->IsSameMap(captain.object().Get<MapLocationOnline>()))
    return false;
  const float away = Away(captain);
  return away <= std::max(detectionRange, attackRange) ||
         (away <= CombatRange::LongestGuns + kAfterAShot && WasHitBy(captain));
}

PlayerStatsOnline* Lookout::Choose(const std::function<bool(const PlayerStatsOnline&)>& isTarget) const {
  const auto& here = *post.Sibling<MapLocationOnline>();
  PlayerStatsOnline* chosen = nullptr;
  std::pair<bool, float> best = {true, std::max(detectionRange, CombatRange::LongestGuns)};
  // The distance of combat is never the shorter one.
  const auto near = MapContents::CaptainsNear(here.mapNumber, here.mapLayer, post.object().position().Flat(),
                                              std::max(best.second, attackRange));
  for (const auto* ship : near) {
    auto* captain = ship->object().Get<PlayerStatsOnline>();
    if (!captain) continue;
    const std::pair<bool, float> turn = {!Reaches(*captain), Away(*captain)};
    if (turn >= best || !(turn.second < detectionRange || WasHitBy(*captain)) || !Sees(*captain) ||
        !isTarget(*captain))
      continue;
    chosen = captain;
    best = turn;
  }
  return chosen;
}
