#include "game/events/EventNpcManager.h"

#include <algorithm>

#include "base/Format.h"
#include "common/content/Catalogue.h"
#include "common/content/NpcTemplate.h"
#include "common/maps/MapLocationOnline.h"
#include "engine/Scene.h"
#include "game/npc/NpcSpawner.h"

namespace {

const std::vector<HuntEventDefinition>& Hunts() {
  return ContentOf<std::vector<HuntEventDefinition>>();
}

std::string MapOf(const HuntEventDefinition& hunt) {
  return Format("{0}/{1}", hunt.mapNumber, hunt.mapLayer);
}

}  // namespace

EventNpcManager* EventNpcManager::Instance() {
  return Scene::Current().First<EventNpcManager>();
}

void EventNpcManager::OnServerStart() {
  ServerResetCounters();
  NpcIdentityOnline::ServerDied().Subscribe(
      *this, [this](NpcIdentityOnline& npc, NetworkIdentity*, bool forRestart) {
        if (!forRestart) OnNpcDied(npc);
      });
  // Staff may take an admiral off the map.
  Every(1, 1, [this] {
    for (const HuntEventDefinition& hunt : Hunts()) Show(hunt, MapOf(hunt));
  });
}

void EventNpcManager::ServerResetCounters() {
  stateByMap_.clear();
  shown.Clear();
  for (const HuntEventDefinition& hunt : Hunts()) Show(hunt, MapOf(hunt));
}

// Of several for one map the first one counts.
const HuntEventDefinition* EventNpcManager::FindDef(const MapLocationOnline& location) {
  const auto found = std::ranges::find_if(
      Hunts(), [&](const auto& hunt) { return location.IsOn(hunt.mapNumber, hunt.mapLayer); });
  return found == Hunts().end() ? nullptr : &*found;
}

EventNpcManager::MapState& EventNpcManager::StateOf(const HuntEventDefinition& hunt, const std::string& map) {
  MapState& state = stateByMap_.try_emplace(map, hunt.requiredKills).first->second;
  std::erase_if(state.admirals, [](const auto& admiral) { return !admiral; });
  return state;
}

void EventNpcManager::OnNpcDied(NpcIdentityOnline& npc) {
  const auto& location = *npc.object().Get<MapLocationOnline>();
  const HuntEventDefinition* hunt = FindDef(location);
  if (!hunt) return;
  const std::string map = location.MapCode();
  MapState& state = StateOf(*hunt, map);
  if (std::erase_if(state.admirals, [&npc](const auto& admiral) { return admiral.Get() == &npc; }) > 0)
    state.remainingKills = hunt->requiredKills;
  else if (npc.isEventCounterNpc)
    CountKill(*hunt, state, npc);
  Show(*hunt, map);
}

void EventNpcManager::CountKill(const HuntEventDefinition& hunt, MapState& state,
                                const NpcIdentityOnline& sunk) {
  const NpcTemplate* admiral = ContentOf<Catalogue<NpcTemplate>>().Find(hunt.admiralPrefab);
  NpcSpawner* spawner = NpcSpawner::Instance();
  if (!admiral || !spawner || std::ssize(state.admirals) >= hunt.maxConcurrentAdmirals) return;
  if (--state.remainingKills > 0) return;
  state.remainingKills = hunt.requiredKills;
  state.admirals.emplace_back(
      spawner->SpawnAdmiral(*admiral, sunk, hunt.spawnNearRadius, [](NpcIdentityOnline& ship) {
        ship.isEventNpc = true;
        ship.object().Get<MapLocationOnline>()->isSeenAcrossHuntMap = true;
      }));
}

void EventNpcManager::Show(const HuntEventDefinition& hunt, const std::string& map) {
  if (!hunt.showCounterUI) return;
  const MapState& state = StateOf(hunt, map);
  shown.Set(map, state.admirals.empty() ? state.remainingKills : 0);
}
