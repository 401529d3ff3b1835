// Whose an island is.
#include <algorithm>

#include "base/Format.h"
#include "common/content/Catalogue.h"
#include "common/localization/LocalizationManager.h"
#include "common/maps/MapCharts.h"
#include "common/saving/PlayerSaveUtility.h"
#include "common/windows/ServerNotice.h"
#include "engine/Clock.h"
#include "engine/Scene.h"
#include "game/islands/IslandManager.h"
#include "game/islands/IslandTowerIdentity.h"
#include "game/social/GuildManagerOnline.h"
#include "game/social/PlayerGuildOnline.h"

namespace {

const GuildData* FindGuild(int32_t guildId) {
  const auto* guilds = GuildManagerOnline::Instance();
  return guilds ? guilds->ServerGetGuildById(guildId) : nullptr;
}

std::string OnMapOf(std::string_view text, int32_t islandId) {
  const IslandPlacement* island = ContentOf<Catalogue<IslandPlacement>>().Find(islandId);
  return island ? FormatOrRaw(text, island->mapNumber, island->mapLayer) : std::string(text);
}

std::string OwnerlessNews(int32_t islandId) {
  return FormatOrRaw(L("ISLAND_OWNERLESS", "{0} Filo Adası sahipsiz kaldı."), OnMapOf("{0}/{1}", islandId));
}

// Of what is kept by island and slot.
auto IsOn(int32_t islandId) {
  return [islandId](const auto& slot) { return slot.first.first == islandId; };
}

}  // namespace

std::string IslandManager::ServerGetGuildTag(int32_t guildId) {
  const GuildData* guild = FindGuild(guildId);
  return guild ? guild->guildTag : std::string();
}

// ---- Hits

void IslandManager::ServerOnTowerHit(const IslandTowerIdentity& tower, int32_t guildId, int32_t damage) {
  const SlotKey slot = {tower.islandId, tower.towerSlotIndex};
  if (guildId > 0) {
    islands_[tower.islandId].damage[guildId] += damage;
    ReportAttack(tower.islandId, guildId);
  }
  ServerUpdateSlotHp(slot.first, slot.second, tower.currentHp);
  lastHits_[slot] = Clock::Current().NetworkTime();
  if (!nextRepairs_.contains(slot)) return;
  StopRepair(slot);
  TellOwners(tower.islandId, L("GUILD_TOWER_REPAIR_INTERRUPTED",
                               "{0}/{1} adasındaki kuleniz saldırı altında — tamir durdu. Saldırı bitince "
                               "tekrar başlatın."));
}

IslandDamageTable IslandManager::GetDamageTable(int32_t islandId) const {
  IslandDamageTable table{.islandId = islandId, .guilds = {}};
  const auto island = islands_.find(islandId);
  if (island == islands_.end()) return table;
  for (const auto& [guild, damage] : island->second.damage) {
    const std::string tag = ServerGetGuildTag(guild);
    table.guilds.push_back({tag.empty() ? std::to_string(guild) : tag, damage});
  }
  std::ranges::stable_sort(table.guilds, std::greater(), &IslandDamage::damage);
  constexpr size_t kMost = 50;  // everybody near a siege may ask all the time
  if (table.guilds.size() > kMost) table.guilds.resize(kMost);
  return table;
}

void IslandManager::ReportAttack(int32_t islandId, int32_t guildId) {
  const int32_t owner = GetOwnerGuildId(islandId);
  if (owner < 1 || owner == guildId) return;
  Island& island = islands_[islandId];
  island.lastAttack = Clock::Current().NetworkTime();
  if (island.nextWarning == 0) WarnOwners();
}

void IslandManager::WarnOwners() {
  constexpr double kBetweenWarnings = 300, kQuiet = 120;
  const double now = Clock::Current().NetworkTime();
  for (auto& [islandId, island] : islands_) {
    if (island.lastAttack == 0) continue;
    if (now - island.lastAttack > kQuiet) {
      island.lastAttack = island.nextWarning = 0;
    } else if (now >= island.nextWarning) {
      island.nextWarning = now + kBetweenWarnings;
      TellOwners(islandId, L("ISLAND_UNDER_ATTACK", "⚠ {0}/{1} filo adanız saldırı altında."));
    }
  }
}

void IslandManager::TellOwners(int32_t islandId, std::string_view text) const {
  const int32_t owner = GetOwnerGuildId(islandId);
  if (owner < 1) return;
  for (const auto* captain : scene().All<PlayerGuildOnline>()) {
    if (captain->guildId == owner) ServerNotice::ToOwner(captain->identity(), OnMapOf(text, islandId));
  }
}

// ---- The last tower

void IslandManager::ServerOnTowerDestroyed(const IslandTowerIdentity& tower) {
  Island& island = islands_[tower.islandId];
  std::erase_if(island.towers, [](const auto& each) { return !each.second || each.second->currentHp < 1; });
  if (island.towers.empty() && !island.capture.IsRunning()) island.capture = Capture(tower.islandId);
}

Routine IslandManager::Capture(int32_t islandId) {
  // Decided now: an owner who ends his guild meanwhile saves nothing.
  const int32_t victor = VictorOf(islands_[islandId]);
  co_await GameSeconds{0.3};  // everybody sees the last tower fall before it is told
  ServerGiveIsland(islandId, victor);
  co_await GameSeconds{respawnDelay};
  co_await SpawnTowers(islandId);
}

// Of equals, who came first. A guild that has ended wins nothing.
int32_t IslandManager::VictorOf(const Island& island) {
  int32_t victor = 0;
  int64_t most = 0;
  for (const auto& [guild, damage] : island.damage) {
    if (damage <= most || !FindGuild(guild)) continue;
    victor = guild;
    most = damage;
  }
  return victor;
}

void IslandManager::ServerGiveIsland(int32_t islandId, int32_t guildId) {
  const GuildData* guild = FindGuild(guildId);
  IslandOwner owner{.towerTier = defaultTowerTier};
  if (guild) {
    owner.guildId = guildId;
    owner.guildTag = guild->guildTag;
    owner.captureTimestamp = Clock::UnixNow();
  }
  const int32_t before = GetOwnerGuildId(islandId);
  PlayerSaveUtility::SaveTogether([&] {
    SetOwner(islandId, owner);
    slots_.Change([&](IslandSlots& all) { all[islandId] = FreshSlots(owner.towerTier); });
  });
  std::erase_if(nextRepairs_, IsOn(islandId));
  std::erase_if(lastHits_, IsOn(islandId));
  Island& island = islands_[islandId];
  island.damage.Clear();
  island.lastAttack = island.nextWarning = 0;  // nobody has attacked the new owners yet
  RebuildTowers(islandId);
  for (const int32_t each : {before, owner.guildId})
    GuildManagerOnline::ServerRefreshOnlineGuildMembers(each);
  ServerNotice::ToAll(
      guild ? FormatOrRaw(L("ISLAND_CAPTURED", "{0} Filo Adası [{1}] tarafından ele geçirildi."),
                          OnMapOf("{0}/{1}", islandId), owner.guildTag)
            : OwnerlessNews(islandId));
}

void IslandManager::SetOwner(int32_t islandId, IslandOwner owner) {
  owners_.Change([&](IslandOwners& all) { all.Set(islandId, owner); });
  for (IslandTowerIdentity* tower : SpawnedTowers(islandId)) {
    tower->ownerGuildId = owner.guildId;
    tower->ownerGuildTag = owner.guildTag;
  }
  islandOwners.Set(islandId, std::move(owner));
}

// ---- What happens to guilds

// A siege goes on: else its owners would escape it by ending their guild.
void IslandManager::ServerReleaseIslandsOf(int32_t guildId) {
  for (const auto& [islandId, owner] : IslandOwners(islandOwners.Get())) {
    if (guildId < 1 || owner.guildId != guildId) continue;
    SetOwner(islandId, {.towerTier = owner.towerTier});
    slots_.Change([&](IslandSlots& all) {
      for (IslandSlotData& slot : all[islandId]) {
        if (slot.isBuilding) slot = {.slotIndex = slot.slotIndex};
        slot.isRepairing = false;
      }
    });
    std::erase_if(nextRepairs_, IsOn(islandId));
    ServerNotice::ToAll(OwnerlessNews(islandId));
  }
}

void IslandManager::ServerRefreshOwnerTagForGuild(int32_t guildId, const std::string& newTag) {
  for (const auto& [islandId, owner] : IslandOwners(islandOwners.Get())) {
    if (guildId < 1 || owner.guildId != guildId) continue;
    IslandOwner renamed = owner;
    renamed.guildTag = newTag;
    SetOwner(islandId, std::move(renamed));
  }
}
