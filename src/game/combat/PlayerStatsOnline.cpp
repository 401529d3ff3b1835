#include "game/combat/PlayerStatsOnline.h"

#include <algorithm>
#include "common/Captain.h"
#include "common/content/Catalogue.h"
#include "common/content/PlayerShipTemplate.h"
#include "engine/Clock.h"
#include "engine/Object.h"

void PlayerStatsOnline::OnServerStart() {
  maxHp = ContentOf<PlayerShipTemplate>().maxHp;
  currentHp = maxHp.Get();
  LoadOnceSignedIn();
}

std::string PlayerStatsOnline::FighterName() const {
  const std::string name = Captain::Of(object()).name;
  return name.empty() ? Combatant::FighterName() : name;
}

double PlayerStatsOnline::SecondsSinceLastDamage() const {
  return Clock::Current().NetworkTime() - lastDamageTime;
}

bool PlayerStatsOnline::IsDoomed() const {
  if (adminGodMode) return false;
  return !IsAfloat() || (pendingDamage > 0 && pendingDamage >= currentHp);
}

// ---- Elite levels

int32_t PlayerStatsOnline::CalculateEliteLevel(int32_t points) {
  const auto above =
      std::upper_bound(EliteLevelRequirements.begin() + 2, EliteLevelRequirements.end(), points);
  return static_cast<int32_t>(above - EliteLevelRequirements.begin()) - 1;
}

int32_t PlayerStatsOnline::GetRequiredPointForLevel(int32_t level) {
  return EliteLevelRequirements[std::clamp(level, 1, MaxEliteLevel)];
}

int32_t PlayerStatsOnline::GetNextEliteLevel() const {
  return std::clamp(eliteLevel + 1, 1, MaxEliteLevel);
}
