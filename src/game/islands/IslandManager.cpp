#include "game/islands/IslandManager.h"

#include "engine/Scene.h"

IslandManager* IslandManager::Instance() {
  return Scene::Current().First<IslandManager>();
}

float IslandManager::GetGuildMarketDiscount(int32_t) {
  return 0;
}

const IslandTowerDefinition* IslandManager::GetTowerDataDefinition(int32_t) {
  return nullptr;
}

int32_t IslandManager::GetOwnerGuildId(int32_t) const {
  return 0;
}

bool IslandManager::IsIslandOwnedByGuild(int32_t, int32_t) const {
  return false;
}

std::vector<OwnedIslandInfo> IslandManager::GetOwnedIslands(int32_t) const {
  return {};
}

void IslandManager::GetWorldMapOwnerArrays(std::vector<int32_t>&, std::vector<std::string>&) const {}

GuildTowerSlotSnapshot IslandManager::GetTowerSlotSnapshot(int32_t, int32_t) const {
  return {};
}

bool IslandManager::ServerBuildOrChangeTower(int32_t, int32_t, int32_t, int32_t, std::string&) {
  return false;
}

bool IslandManager::ServerCanStartRepair(int32_t, int32_t, int32_t, std::string&) const {
  return false;
}

bool IslandManager::ServerRepairTower(int32_t, int32_t, int32_t, int64_t&, std::string&) {
  return false;
}

void IslandManager::ServerRefreshOwnerTagForGuild(int32_t, const std::string&) {}

void IslandManager::ServerReleaseIslandsOf(int32_t) {}

void IslandManager::ServerForceSaveNow() {}
