// The twelve places of an island: what stands there, what is built, and what is repaired.
#include <algorithm>
#include <cmath>

#include "base/Numbers.h"
#include "common/content/Catalogue.h"
#include "common/content/IslandTowerDefinition.h"
#include "common/localization/LocalizationManager.h"
#include "common/maps/MapCharts.h"
#include "engine/Clock.h"
#include "game/islands/IslandManager.h"
#include "game/islands/IslandTowerIdentity.h"

namespace {

int32_t PercentOf(const IslandSlotData& slot) {
  const auto* tower = IslandManager::GetTowerDataDefinition(slot.towerTier);
  const float whole = tower ? static_cast<float>(tower->maxHp) : 1;
  return std::clamp(RoundHalfEven(static_cast<float>(slot.currentHp) / whole * 100), 0, 100);
}

}  // namespace

std::vector<IslandSlotData> IslandManager::FreshSlots(int32_t towerTier) const {
  const auto* tower = GetTowerDataDefinition(towerTier);
  std::vector<IslandSlotData> slots;
  for (int32_t index = 1; index <= SlotCount; ++index) {
    slots.push_back({.slotIndex = index});
    if (tower && std::ranges::count(activeTowerSlots, index) > 0) {
      slots.back().towerTier = towerTier;
      slots.back().currentHp = tower->maxHp;
    }
  }
  return slots;
}

void IslandManager::FillUp(std::vector<IslandSlotData>& slots, int32_t towerTier) const {
  if (slots.empty()) slots = FreshSlots(towerTier);
  for (int32_t index = 1; index <= SlotCount; ++index) {
    const auto place = std::ranges::lower_bound(slots, index, {}, &IslandSlotData::slotIndex);
    if (place == slots.end() || place->slotIndex != index) slots.insert(place, {.slotIndex = index});
  }
}

const IslandSlotData* IslandManager::SlotOf(int32_t islandId, int32_t slotIndex) const {
  const auto* slots = slots_.IsLoaded() ? slots_->Find(islandId) : nullptr;
  if (!slots || slotIndex < 1 || slotIndex > SlotCount) return nullptr;
  const auto slot = std::ranges::find(*slots, slotIndex, &IslandSlotData::slotIndex);
  return slot == slots->end() ? nullptr : &*slot;
}

template <class Edit>
void IslandManager::EditSlot(SlotKey slot, Edit edit) {
  if (!SlotOf(slot.first, slot.second)) return;
  slots_.ChangeUnsaved([&](IslandSlots& all) {
    edit(*std::ranges::find(all[slot.first], slot.second, &IslandSlotData::slotIndex));
  });
}

void IslandManager::ServerUpdateSlotHp(int32_t islandId, int32_t slotIndex, int32_t hp) {
  EditSlot({islandId, slotIndex}, [hp](IslandSlotData& slot) { slot.currentHp = std::max(hp, 0); });
  SaveHpSoon();
}

void IslandManager::SaveHpSoon() {
  constexpr double kInterval = 10;  // a siege is many hits
  if (!std::exchange(isHpUnsaved_, true)) After(kInterval, [this] { ServerForceSaveNow(); });
}

void IslandManager::ServerForceSaveNow() {
  if (std::exchange(isHpUnsaved_, false)) slots_.Save();
}

bool IslandManager::AreAllIslandSlotsBuilt(int32_t islandId) const {
  const auto* slots = slots_.IsLoaded() ? slots_->Find(islandId) : nullptr;
  return slots && std::ranges::all_of(*slots, &IslandSlotData::Stands);
}

bool IslandManager::IsTowerUnderAttack(SlotKey slot) const {
  const auto hit = lastHits_.find(slot);
  return hit != lastHits_.end() && Clock::Current().NetworkTime() - hit->second < underAttackSeconds;
}

// ---- Building

bool IslandManager::ServerCanBuildTower(int32_t guildId, int32_t islandId, int32_t slotIndex,
                                        int32_t targetTier, std::string& error) const {
  const IslandSlotData* place = SlotOf(islandId, slotIndex);
  const auto* tower = GetTowerDataDefinition(targetTier);
  error.clear();
  if (!IsIslandOwnedByGuild(islandId, guildId))
    error = L("GUILD_ISLAND_NOT_YOURS", "Bu ada filona ait değil.");
  else if (!place || !tower)
    error = L("GUILD_TOWER_DATA_NOT_FOUND", "Kule verisi bulunamadı.");
  else if (place->towerTier == targetTier)
    error = L("GUILD_TOWER_ALREADY_SELECTED", "Bu kule zaten seçili.");
  else if (place->HasTower() && !AreAllIslandSlotsBuilt(islandId))
    error = L("GUILD_TOWER_FILL_EMPTY_SLOTS_FIRST",
              "Önce adadaki boş kule slotlarını doldurmalısın. Tüm slotlar dolmadan mevcut kuleler "
              "geliştirilemez.");
  return error.empty();
}

bool IslandManager::ServerBuildOrChangeTower(int32_t guildId, int32_t islandId, int32_t slotIndex,
                                             int32_t targetTier, std::string& error) {
  if (!ServerCanBuildTower(guildId, islandId, slotIndex, targetTier, error)) return false;
  const int32_t minutes = std::max(GetTowerDataDefinition(targetTier)->buildMinutes, 0);
  const int64_t finish = Clock::UnixNow() + int64_t{60} * minutes;
  nextRepairs_.erase({islandId, slotIndex});
  readyAt_[{islandId, slotIndex}] = Clock::Current().NetworkTime() + 60.0 * minutes;
  EditSlot({islandId, slotIndex}, [&](IslandSlotData& slot) {
    slot = {.slotIndex = slotIndex, .towerTier = targetTier, .isBuilding = true, .buildFinishTime = finish};
  });
  slots_.Save();
  RebuildTowers(islandId);
  return true;
}

// In the server's time: the saved end counts at its start only, because the clock may be wrong later.
void IslandManager::FinishBuilding() {
  const double now = Clock::Current().NetworkTime();
  std::vector<int32_t> islands;
  for (const auto& [islandId, slots] : *slots_) {
    for (const IslandSlotData& slot : slots) {
      const auto* tower = GetTowerDataDefinition(slot.towerTier);
      if (!slot.isBuilding || !tower || readyAt_[{islandId, slot.slotIndex}] > now) continue;
      EditSlot({islandId, slot.slotIndex}, [tower](IslandSlotData& built) {
        built.isBuilding = false;
        built.buildFinishTime = 0;
        built.currentHp = tower->maxHp;
      });
      if (islands.empty() || islands.back() != islandId) islands.push_back(islandId);
    }
  }
  if (!islands.empty()) slots_.Save();
  for (const int32_t islandId : islands) RebuildTowers(islandId);
}

// ---- Repairing

bool IslandManager::ServerCanStartRepair(int32_t guildId, int32_t islandId, int32_t slotIndex,
                                         std::string& error) const {
  const IslandSlotData* slot = SlotOf(islandId, slotIndex);
  const auto* tower = slot ? GetTowerDataDefinition(slot->towerTier) : nullptr;
  error.clear();
  if (!IsIslandOwnedByGuild(islandId, guildId))
    error = L("GUILD_ISLAND_NOT_YOURS", "Bu ada filona ait değil.");
  else if (!slot || !slot->Stands() || slot->currentHp < 1)
    error = L("GUILD_TOWER_NOT_IN_SLOT", "Bu slotta kule yok.");
  else if (!tower)
    error = L("GUILD_TOWER_DATA_NOT_FOUND", "Kule verisi bulunamadı.");
  else if (slot->currentHp >= tower->maxHp)
    error = L("GUILD_TOWER_ALREADY_REPAIRED", "Kule zaten tamirli.");
  else if (slot->isRepairing)
    error = L("GUILD_TOWER_ALREADY_REPAIRING", "Bu kule zaten tamir ediliyor.");
  else if (IsTowerUnderAttack({islandId, slotIndex}))
    error = L("GUILD_TOWER_UNDER_ATTACK_NO_REPAIR",
              "Kule saldırı altında — saldırı bitmeden tamir başlatılamaz.");
  return error.empty();
}

bool IslandManager::ServerRepairTower(int32_t guildId, int32_t islandId, int32_t slotIndex,
                                      int64_t& repairCost, std::string& error) {
  repairCost = repairStartGoldCost;
  if (!ServerCanStartRepair(guildId, islandId, slotIndex, error)) return false;
  nextRepairs_[{islandId, slotIndex}] = Clock::Current().NetworkTime() + repairTickSeconds;
  EditSlot({islandId, slotIndex}, [](IslandSlotData& slot) { slot.isRepairing = true; });
  slots_.Save();
  return true;
}

void IslandManager::ServerResumeRepairs() {
  const double now = Clock::Current().NetworkTime();
  nextRepairs_.clear();
  for (const auto& [islandId, slots] : *slots_) {
    for (const IslandSlotData& slot : slots) {
      if (slot.isRepairing) nextRepairs_[{islandId, slot.slotIndex}] = now + repairTickSeconds;
      const auto* tower = GetTowerDataDefinition(slot.towerTier);
      if (!slot.isBuilding || !tower) continue;
      // Never more than the whole time, whatever the clock said when it was ordered.
      const int64_t left = std::clamp<int64_t>(slot.buildFinishTime - Clock::UnixNow(), 0,
                                               int64_t{60} * std::max(tower->buildMinutes, 0));
      readyAt_[{islandId, slot.slotIndex}] = now + static_cast<double>(left);
    }
  }
}

void IslandManager::TickRepairs() {
  const double now = Clock::Current().NetworkTime();
  for (const auto& [slot, next] : std::map(nextRepairs_)) {
    if (now >= next) Repair(slot, now);
  }
}

void IslandManager::Repair(SlotKey key, double now) {
  const IslandSlotData* slot = SlotOf(key.first, key.second);
  const auto* tower = slot ? GetTowerDataDefinition(slot->towerTier) : nullptr;
  if (!tower || !slot->isRepairing || slot->isBuilding || slot->currentHp < 1) return StopRepair(key);
  const int32_t hp = std::min(tower->maxHp, SaturatingAdd(slot->currentHp, std::max(repairHpPerTick, 0)));
  if (auto* standing = FindSpawnedTower(key)) standing->currentHp = hp;
  ServerUpdateSlotHp(key.first, key.second, hp);
  if (hp < tower->maxHp) {
    nextRepairs_[key] = now + repairTickSeconds;
    return;
  }
  StopRepair(key);
  TellOwners(key.first, L("GUILD_TOWER_REPAIR_DONE", "{0}/{1} adasındaki kulenizin tamiri tamamlandı."));
}

void IslandManager::StopRepair(SlotKey slot) {
  nextRepairs_.erase(slot);
  EditSlot(slot, [](IslandSlotData& stopped) { stopped.isRepairing = false; });
  slots_.Save();
}

// ---- What members of the guild see

GuildTowerSlotSnapshot IslandManager::GetTowerSlotSnapshot(int32_t islandId, int32_t slotIndex) const {
  const IslandSlotData* known = SlotOf(islandId, slotIndex);
  const IslandSlotData slot = known ? *known : IslandSlotData();
  const auto ready = readyAt_.find({islandId, slotIndex});
  const auto* tower = GetTowerDataDefinition(slot.towerTier);
  GuildTowerSlotSnapshot seen{.islandId = islandId,
                              .slotIndex = slotIndex,
                              .hasTower = slot.HasTower(),
                              .towerTier = slot.towerTier,
                              .isBuilding = slot.isBuilding,
                              .buildFinishTime = ready == readyAt_.end() ? 0 : ready->second,
                              .allIslandSlotsBuilt = AreAllIslandSlotsBuilt(islandId),
                              .isRepairing = slot.isRepairing,
                              .repairHpPerTick = repairHpPerTick,
                              .repairTickSeconds = RoundHalfEven(repairTickSeconds),
                              .underAttack = slot.HasTower() && IsTowerUnderAttack({islandId, slotIndex})};
  seen.towerName = tower ? tower->towerName : L("ISLAND_EMPTY_SLOT", "Boş Slot");
  if (tower) {
    seen.maxHp = tower->maxHp;
    seen.damage = tower->damage;
    seen.reloadTime = tower->reloadTime;
  }
  seen.currentHp = std::clamp(slot.currentHp, 0, std::max(seen.maxHp, 1));
  if (seen.currentHp < seen.maxHp) seen.repairGoldCost = repairStartGoldCost;
  if (const auto next = nextRepairs_.find({islandId, slotIndex}); next != nextRepairs_.end())
    seen.repairSecondsToNext = std::max(0, ToWhole(std::ceil(next->second - Clock::Current().NetworkTime())));

  const auto& towers = ContentOf<Catalogue<IslandTowerDefinition>>();
  for (const IslandTowerDefinition& each : towers) {
    seen.availableTiers.push_back(each.towerTier);
    seen.availableNames.push_back(each.towerName);
  }
  const IslandTowerDefinition& first = towers[0];  // there is at least one
  seen.selectedTier = first.towerTier;
  seen.selectedName = first.towerName;
  seen.selectedMaxHp = first.maxHp;
  seen.selectedDamage = first.damage;
  seen.selectedReloadTime = first.reloadTime;
  seen.selectedGoldCost = first.goldCost;
  seen.selectedPearlCost = first.pearlCost;
  seen.selectedBuildMinutes = first.buildMinutes;
  return seen;
}

std::vector<OwnedIslandInfo> IslandManager::GetOwnedIslands(int32_t guildId) const {
  std::vector<OwnedIslandInfo> islands;
  for (const IslandPlacement& place : ContentOf<Catalogue<IslandPlacement>>()) {
    if (!slots_.IsLoaded() || !IsIslandOwnedByGuild(place.islandId, guildId)) continue;
    const IslandOwner& owner = *islandOwners.Find(place.islandId);
    OwnedIslandInfo island{.islandId = place.islandId,
                           .mapNumber = place.mapNumber,
                           .mapLayer = place.mapLayer,
                           .ownerGuildId = guildId,
                           .ownerGuildTag = owner.guildTag,
                           .towerTier = owner.towerTier,
                           .aliveTowerCount = static_cast<int32_t>(SpawnedTowers(place.islandId).size()),
                           .maxTowerCount = SlotCount,
                           .activeSlotIndices = activeTowerSlots,
                           .captureTimestamp = owner.captureTimestamp};
    for (int32_t index = 1; index <= SlotCount; ++index) {
      const IslandSlotData& slot = *SlotOf(place.islandId, index);
      island.slotTiers.push_back(slot.isBuilding ? -1 : slot.towerTier);
      island.slotHpPercents.push_back(slot.HasTower() ? PercentOf(slot) : 0);
    }
    islands.push_back(std::move(island));
  }
  std::ranges::stable_sort(islands, {}, [](const OwnedIslandInfo& island) {
    return std::pair(island.mapNumber, island.mapLayer);
  });
  return islands;
}
