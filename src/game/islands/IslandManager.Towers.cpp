// The towers in the world: those that the slots have, each at its place on the shore.
#include <algorithm>

#include "common/content/Catalogue.h"
#include "common/maps/MapCharts.h"
#include "common/maps/MapGridLayout.h"
#include "engine/Scene.h"
#include "game/islands/IslandManager.h"
#include "game/islands/IslandTowerIdentity.h"
#include "net/Network.h"

std::vector<IslandTowerIdentity*> IslandManager::SpawnedTowers(int32_t islandId) const {
  std::vector<IslandTowerIdentity*> standing;
  const auto island = islands_.find(islandId);
  if (island == islands_.end()) return standing;
  for (const auto& [slot, tower] : island->second.towers) {
    if (tower) standing.push_back(tower.Get());
  }
  return standing;
}

IslandTowerIdentity* IslandManager::FindSpawnedTower(SlotKey slot) const {
  const auto island = islands_.find(slot.first);
  if (island == islands_.end()) return nullptr;
  const auto tower = island->second.towers.find(slot.second);
  return tower == island->second.towers.end() ? nullptr : tower->second.Get();
}

// Who asks while it is under way gets it once more. A capture ends with new towers anyway.
void IslandManager::RebuildTowers(int32_t islandId) {
  if (!ContentOf<Catalogue<IslandPlacement>>().Has(islandId)) return;  // an old file may know more
  Island& island = islands_[islandId];
  island.isOutdated = true;
  if (!island.rebuild.IsRunning() && !island.capture.IsRunning()) island.rebuild = SpawnTowers(islandId);
}

// Towers that stay as they are keep whoever fires at them busy.
Routine IslandManager::SpawnTowers(int32_t islandId) {
  constexpr double kPause = 0.02;
  Island& island = islands_[islandId];
  const auto& place = *ContentOf<Catalogue<IslandPlacement>>().Find(islandId);
  while (std::exchange(island.isOutdated, false)) {
    int32_t number = 0;
    for (int32_t index = 1; index <= SlotCount && !island.isOutdated; ++index) {
      const IslandSlotData& slot = *SlotOf(islandId, index);
      const bool stands = slot.Stands() && GetTowerDataDefinition(slot.towerTier);
      if (stands) ++number;
      IslandTowerIdentity* tower = FindSpawnedTower({islandId, index});
      if (tower && stands && tower->IsAsIn(slot)) {
        tower->ServerSetNumber(number);
        continue;
      }
      if (tower) tower->object().Destroy();
      if (!stands) continue;
      SpawnTower(place, slot, number);
      co_await GameSeconds{kPause};
    }
  }
}

void IslandManager::SpawnTower(const IslandPlacement& island, const IslandSlotData& slot, int32_t number) {
  const auto& shape = *ContentOf<Catalogue<IslandShape>>().Find(island.shape);
  const Vec2 corner = MapGridLayout::Instance()->GetMapBounds(island.mapNumber, island.mapLayer).min;
  const Vec2 place =
      corner + island.at + island.Placed(shape.towers)[static_cast<size_t>(slot.slotIndex - 1)];
  auto& tower = *scene().Instantiate(IslandTowerIdentity::Template, place).Get<IslandTowerIdentity>();
  const IslandOwner* owner = islandOwners.Find(island.islandId);
  tower.ServerInitializeTower(island, owner ? *owner : IslandOwner(), slot, number);
  Network::Current().Spawn(tower.object());
  islands_[island.islandId].towers[slot.slotIndex] = tower;
  // One that was destroyed stands again, and its owners see that it does.
  if (slot.currentHp < 1) ServerUpdateSlotHp(island.islandId, slot.slotIndex, tower.currentHp);
}
