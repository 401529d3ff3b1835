#include "game/islands/IslandManager.h"

#include <algorithm>

#include "common/content/Catalogue.h"
#include "common/content/IslandTowerDefinition.h"
#include "common/maps/MapCharts.h"
#include "engine/ProgramLocal.h"
#include "engine/Scene.h"
#include "game/islands/IslandTowerIdentity.h"

IslandManager* IslandManager::Instance() {
  return Scene::Current().First<IslandManager>();
}

Event<>& IslandManager::OwnersChanged() {
  static const ProgramLocal<Event<>> changed;
  return *changed;
}

Routine IslandManager::Open() {
  constexpr double kPause = 0.15;  // between two islands, so that no frame has many towers to make
  co_await owners_.Load(*this);
  co_await slots_.Load(*this);
  for (const auto& [island, owner] : *owners_) islandOwners.Set(island, owner);
  const auto& islands = ContentOf<Catalogue<IslandPlacement>>();
  slots_.ChangeUnsaved([&](IslandSlots& all) {
    for (const IslandPlacement& island : islands) {
      const IslandOwner* owner = owners_->Find(island.islandId);
      FillUp(all[island.islandId], owner ? owner->towerTier : defaultTowerTier);
    }
  });
  ServerResumeRepairs();
  Every(1, 1, [this] {
    WarnOwners();
    TickRepairs();
  });
  Every(5, 5, [this] { FinishBuilding(); });
  co_await GameSeconds{1};
  for (const IslandPlacement& island : islands) {
    // The first files had no tags.
    if (const IslandOwner* owner = islandOwners.Find(island.islandId); owner && owner->guildTag.empty())
      ServerRefreshOwnerTagForGuild(owner->guildId, ServerGetGuildTag(owner->guildId));
    RebuildTowers(island.islandId);
    co_await islands_[island.islandId].rebuild;
    co_await GameSeconds{kPause};
  }
}

// ---- Questions

int32_t IslandManager::GetOwnerGuildId(int32_t islandId) const {
  const IslandOwner* owner = islandOwners.Find(islandId);
  return owner ? owner->guildId : 0;
}

bool IslandManager::IsIslandOwnedByGuild(int32_t islandId, int32_t guildId) const {
  return guildId > 0 && GetOwnerGuildId(islandId) == guildId;
}

float IslandManager::GetGuildMarketDiscount(int32_t guildId) {
  constexpr float kForEach = 0.05f;
  constexpr ptrdiff_t kMostThatCount = 3;
  const IslandManager* islands = Instance();
  if (!islands || guildId < 1) return 0;
  const auto owned = std::ranges::count_if(
      islands->islandOwners, [guildId](const auto& entry) { return entry.value.guildId == guildId; });
  return static_cast<float>(std::min(owned, kMostThatCount)) * kForEach;
}

// The designers may number their tiers as they like: else it is the place in their list.
const IslandTowerDefinition* IslandManager::GetTowerDataDefinition(int32_t towerTier) {
  const auto& towers = ContentOf<Catalogue<IslandTowerDefinition>>();
  if (const auto* tower = towers.Find(towerTier)) return tower;
  return towerTier >= 0 && static_cast<size_t>(towerTier) < towers.Size()
             ? &towers[static_cast<size_t>(towerTier)]
             : nullptr;
}
