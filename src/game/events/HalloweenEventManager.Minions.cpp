// Admirals and the crews that they call.
#include <algorithm>
#include <cmath>
#include <numbers>

#include "base/Log.h"
#include "base/Numbers.h"
#include "base/Random.h"
#include "common/content/Catalogue.h"
#include "common/content/EventDefinitions.h"
#include "common/content/NpcTemplate.h"
#include "common/maps/MapLocationOnline.h"
#include "common/maps/WorldBlocker.h"
#include "game/events/EventMinionBrain.h"
#include "game/events/HalloweenEventManager.h"
#include "game/npc/NpcSpawner.h"

std::vector<HalloweenEventManager::Crew>::const_iterator HalloweenEventManager::FindCrew(
    const NpcIdentityOnline& admiral) const {
  return std::ranges::find(crews_, &admiral, [](const Crew& crew) { return crew.admiral.Get(); });
}

std::vector<NpcIdentityOnline*> HalloweenEventManager::GetMinions(const NpcIdentityOnline& admiral) const {
  std::vector<NpcIdentityOnline*> afloat;
  const auto crew = FindCrew(admiral);
  if (crew == crews_.end()) return afloat;
  for (const auto& minion : crew->minions) {
    if (minion && minion->currentHp > 0) afloat.push_back(minion.Get());
  }
  return afloat;
}

// The hit that takes it down to the rule's share calls them, unless it sinks the admiral.
void HalloweenEventManager::OnNpcDamaged(NpcIdentityOnline& npc, int32_t hpBefore) {
  if (!eventActive || !npc.isEventNpc || FindCrew(npc) != crews_.end()) return;
  const auto& rules = Definition().minionRules;
  const auto rule = std::ranges::find(rules, npc.InternalName(), &MinionRule::admiralNpcName);
  if (rule == rules.end()) return;
  const int32_t threshold = ScaleHalfEven(npc.maxHp.Get(), rule->hpThreshold);
  if (hpBefore > threshold && npc.currentHp <= threshold && npc.currentHp > 0) ServerSpawnMinions(npc, *rule);
}

void HalloweenEventManager::ServerSpawnMinions(NpcIdentityOnline& admiral, const MinionRule& rule) {
  const NpcTemplate* kind = ContentOf<Catalogue<NpcTemplate>>().Find(rule.minionPrefab);
  if (!kind) return;
  std::erase_if(crews_, [](const Crew& crew) { return !crew.admiral; });
  Crew crew = {admiral};
  const auto& location = *admiral.object().Get<MapLocationOnline>();
  const auto [least, most] = std::minmax(rule.minCount, rule.maxCount);
  const int32_t count = Random::Current().WholeInclusive(least, most);
  for (int32_t i = 0; i < count; ++i) {
    const float angle = 360 * static_cast<float>(i) / static_cast<float>(count);
    const Vec2 place =
        admiral.object().position().Flat() + Rotate({std::max(rule.spawnRadius, 1.0f), 0}, angle);
    crew.minions.emplace_back(NpcSpawner::Instance()->SpawnNpcAt(
        *kind, WorldBlocker::GetNearestClearWater(place, 1), location.mapNumber, location.mapLayer,
        [&](NpcIdentityOnline& minion) {
          minion.isEventCounterNpc = false;
          minion.object().Add<EventMinionBrain>(admiral, i, rule);
        }));
  }
  crews_.push_back(std::move(crew));
  LogInfo("[Halloween] {} {} yardımcı çağırdı ({}).", admiral.InternalName(), count, location.MapCode());
}

// They go without a reward.
void HalloweenEventManager::DismissCrewOf(const NpcIdentityOnline& admiral) {
  for (NpcIdentityOnline* minion : GetMinions(admiral)) minion->object().Destroy();
  std::erase_if(crews_, [&admiral](const Crew& crew) { return crew.admiral.Get() == &admiral; });
}
