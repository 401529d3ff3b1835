/*
 * Finds missions by id and draws a day's missions from the pool by weight, none of them twice. The
 * generator is seeded from the day key alone, so the same key and pool give the same result.
 */
#include "common/content/DailyMissionDefinition.h"

#include <algorithm>
#include <set>

#include "base/Random.h"
#include "base/Text.h"

const DailyMissionDefinition::Mission* DailyMissionDefinition::Get(std::string_view id) const {
  const auto found = std::ranges::find(pool, id, &Mission::id);
  return id.empty() || found == pool.end() ? nullptr : &*found;
}

std::vector<const DailyMissionDefinition::Mission*> DailyMissionDefinition::PickForDay(
    std::string_view dayKey) const {
  std::vector<const Mission*> candidates, picked;
  for (const Mission& mission : pool) {
    if (!mission.id.empty() && !mission.requirementKey.empty() && mission.count >= 1)
      candidates.push_back(&mission);
  }
  const size_t wanted = std::max(missionsPerDay, 1);
  if (!randomize) {
    candidates.resize(std::min(candidates.size(), wanted));
    return candidates;
  }

  SubtractiveRandom random(StableHash(dayKey));
  std::set<std::string> usedKeys;
  while (picked.size() < wanted) {
    std::vector<const Mission*> eligible;
    float sum = 0;
    for (const Mission* mission : candidates) {
      if (mission->weight <= 0) continue;
      if (distinctRequirementKeys && usedKeys.contains(ToLower(mission->requirementKey))) continue;
      eligible.push_back(mission);
      sum += mission->weight;
    }
    // Nothing is left to draw, so the day gets fewer missions than wanted.
    if (!(sum > 0)) break;

    // With weights 1 and 3, a rest of 2.5 drops to 1.5, then to -1.5, which takes the second.
    double rest = random.Unit() * sum;
    // Stands if rounding leaves rest just above 0 after the last mission.
    const Mission* chosen = eligible.back();
    for (const Mission* mission : eligible) {
      rest -= mission->weight;
      if (rest <= 0) {
        chosen = mission;
        break;
      }
    }
    picked.push_back(chosen);
    std::erase(candidates, chosen);
    usedKeys.insert(ToLower(chosen->requirementKey));
  }
  return picked;
}
