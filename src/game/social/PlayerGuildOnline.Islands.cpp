// What a guild's captains do with its islands, and their calls for help at sea.
#include <cmath>

#include "base/Format.h"
#include "base/Text.h"
#include "common/Captain.h"
#include "common/content/IslandTowerDefinition.h"
#include "common/localization/LocalizationManager.h"
#include "common/maps/MapGridLayout.h"
#include "common/maps/MapLocationOnline.h"
#include "common/maps/OnlineSeaMap.h"
#include "common/saving/ActivityLog.h"
#include "common/saving/PlayerSaveUtility.h"
#include "common/windows/RewardMessageUI.h"
#include "engine/Clock.h"
#include "engine/Object.h"
#include "engine/ProgramLocal.h"
#include "game/islands/IslandManager.h"
#include "game/npc/PlayerBonusMapOnline.h"
#include "game/social/GuildManagerOnline.h"
#include "game/social/PlayerGuildOnline.h"
#include "net/Network.h"

// ---- Help

void PlayerGuildOnline::CmdCallForHelp() {
  const auto answer = [this](std::string key, std::string turkish, int32_t number) {
    ToOwner<&PlayerGuildOnline::TargetHelpCallResult>(std::move(key), std::move(turkish), number);
  };
  const auto* guilds = GuildManagerOnline::Instance();
  const GuildData* guild = guilds ? guilds->ServerGetGuildById(guildId) : nullptr;
  if (!guild) return answer("GUILD_HELP_NO_GUILD", "Yardım çağırmak için bir filoda olmalısın.", 0);
  const double now = Clock::Current().NetworkTime();
  if (now < nextHelpCallTime_) {
    return answer("GUILD_HELP_COOLDOWN", "Tekrar yardım çağırmadan önce {0} saniye bekle.",
                  static_cast<int32_t>(std::ceil(nextHelpCallTime_ - now)));
  }
  nextHelpCallTime_ = now + helpCallCooldownSeconds;

  const std::string who = ServerMemberNow(object()).playerName;
  std::string where = "0/0", coord;
  if (const auto* location = Sibling<MapLocationOnline>()) {
    where = location->MapCode();
    const auto* grid = MapGridLayout::Instance();
    const OnlineSeaMap* sea = grid ? grid->GetMap(location->mapNumber, location->mapLayer) : nullptr;
    if (sea) coord = ReplaceAll(sea->GetCoordText(object().position().Flat()), "/", " ");
  }
  int32_t reached = 0;
  for (const GuildMemberData& member : guild->members) {
    const Captain mate = Captain::AtSea(member.accountId);
    auto* theirs = mate ? mate.ship->object().Get<PlayerGuildOnline>() : nullptr;
    if (!theirs || theirs == this || !theirs->connection()) continue;
    theirs->ToOwner<&PlayerGuildOnline::TargetReceiveHelpCall>(who, where, coord);
    ++reached;
  }
  answer("GUILD_HELP_SENT", "Yardım çağrın filona gönderildi ({0} kişi çevrimiçi).", reached);
  ActivityLog::Event(this, "guild.help_call",
                     Format("{0} yardım istedi: {1} {2} ({3} üyeye)", who, where, coord, reached));
}

Event<const std::string&>& PlayerGuildOnline::HelpCalled() {
  static const ProgramLocal<Event<const std::string&>> called;
  return *called;
}

void PlayerGuildOnline::TargetReceiveHelpCall(std::string who, std::string where, std::string coord) {
  const std::string text = FormatOrRaw(L("GUILD_HELP_INCOMING", "{0}, {1} {2} konumunda yardım bekliyor!"),
                                       who, PlayerBonusMapOnline::MapTitle(where), coord);
  RewardMessageUI::Notify(text);
  HelpCalled().Raise(text);
}

void PlayerGuildOnline::TargetHelpCallResult(std::string key, std::string turkish, int32_t number) {
  RewardMessageUI::Notify(FormatOrRaw(L(key, turkish), number));
}

// ---- Islands

void PlayerGuildOnline::CmdRequestOwnedIslands() {
  const auto* islands = IslandManager::Instance();
  ToOwner<&PlayerGuildOnline::TargetReceiveOwnedIslands>(
      islands && guildId > 0 ? islands->GetOwnedIslands(guildId) : std::vector<OwnedIslandInfo>());
}

void PlayerGuildOnline::CmdRequestGuildTowerSlotInfo(int32_t islandId, int32_t slotIndex) {
  if (const auto* islands = IslandManager::Instance())
    ToOwner<&PlayerGuildOnline::TargetReceiveGuildTowerSlotInfo>(
        islands->GetTowerSlotSnapshot(islandId, slotIndex));
}

void PlayerGuildOnline::CmdRequestIslandDamage(int32_t islandId) {
  if (const auto* islands = IslandManager::Instance())
    ToOwner<&PlayerGuildOnline::TargetReceiveIslandDamage>(islands->GetDamageTable(islandId));
}

// ---- Towers

std::string PlayerGuildOnline::WhyNoTowers(int32_t islandId) const {
  const auto* guilds = GuildManagerOnline::Instance();
  const GuildData* guild = guilds ? guilds->ServerGetPlayerGuild(Account()) : nullptr;
  if (!guild) return L("GUILD_NOT_FOUND", "Filo bulunamadı.");
  if (GuildManagerOnline::ServerGetRank(*guild, Account()) < GuildRank::Officer)
    return L("GUILD_TOWER_NO_PERMISSION", "Yetkin yok.");
  const auto* islands = IslandManager::Instance();
  if (!islands) return L("GUILD_ISLAND_SYSTEM_NOT_FOUND", "Ada sistemi bulunamadı.");
  if (!islands->IsIslandOwnedByGuild(islandId, guild->guildId))
    return L("GUILD_ISLAND_NOT_YOURS", "Bu ada filona ait değil.");
  return {};
}

// The bank pays for what has begun, and both are saved together.
std::string PlayerGuildOnline::BuildTower(int32_t islandId, int32_t slotIndex, int32_t targetTier) const {
  if (std::string refusal = WhyNoTowers(islandId); !refusal.empty()) return refusal;
  auto& islands = *IslandManager::Instance();
  std::string refusal;
  if (!islands.ServerCanBuildTower(guildId, islandId, slotIndex, targetTier, refusal)) return refusal;
  const IslandTowerDefinition* tower = IslandManager::GetTowerDataDefinition(targetTier);
  auto& guilds = *GuildManagerOnline::Instance();
  refusal = guilds.WhyNotSpend(guildId, tower->goldCost, tower->pearlCost);
  if (!refusal.empty()) return refusal;
  PlayerSaveUtility::SaveTogether([&] {
    if (!islands.ServerBuildOrChangeTower(guildId, islandId, slotIndex, targetTier, refusal)) return;
    guilds.ServerSpendGuildBank(
        guildId, tower->goldCost, tower->pearlCost,
        FormatOrRaw(L("GUILD_TOWER_ACTION_LOG", "{0} kule işlemi: -{1} altın, -{2} inci"), tower->towerName,
                    Grouped(tower->goldCost), Grouped(tower->pearlCost)));
  });
  return refusal;
}

std::string PlayerGuildOnline::RepairTower(int32_t islandId, int32_t slotIndex) const {
  if (std::string refusal = WhyNoTowers(islandId); !refusal.empty()) return refusal;
  auto& islands = *IslandManager::Instance();
  std::string refusal;
  if (!islands.ServerCanStartRepair(guildId, islandId, slotIndex, refusal)) return refusal;
  auto& guilds = *GuildManagerOnline::Instance();
  refusal = guilds.WhyNotSpend(guildId, islands.repairStartGoldCost, 0);
  if (!refusal.empty()) return refusal;
  PlayerSaveUtility::SaveTogether([&] {
    int64_t gold = 0;
    if (!islands.ServerRepairTower(guildId, islandId, slotIndex, gold, refusal)) return;
    guilds.ServerSpendGuildBank(
        guildId, gold, 0, FormatOrRaw(L("GUILD_TOWER_REPAIR_LOG", "Kule tamiri: -{0} altın"), Grouped(gold)));
  });
  return refusal;
}

void PlayerGuildOnline::CmdBuildOrChangeGuildTower(int32_t islandId, int32_t slotIndex, int32_t targetTier) {
  TellOfTower(islandId, slotIndex, BuildTower(islandId, slotIndex, targetTier),
              L("GUILD_TOWER_ACTION_COMPLETE", "Kule işlemi tamamlandı."));
}

void PlayerGuildOnline::CmdRepairGuildTower(int32_t islandId, int32_t slotIndex) {
  const std::string refusal = RepairTower(islandId, slotIndex);
  std::string done;
  if (const auto* islands = IslandManager::Instance()) {
    done = FormatOrRaw(L("GUILD_TOWER_REPAIR_STARTED",
                         "Kule tamiri başladı: her {1} saniyede +{0} can (kule saldırı altında kalırsa tamir "
                         "durur)."),
                       Grouped(islands->repairHpPerTick), std::lrint(islands->repairTickSeconds));
  }
  TellOfTower(islandId, slotIndex, refusal, done);
}

void PlayerGuildOnline::TellOfTower(int32_t islandId, int32_t slotIndex, const std::string& refusal,
                                    const std::string& done) {
  const auto* islands = IslandManager::Instance();
  ToOwner<&PlayerGuildOnline::TargetGuildTowerActionResult>(
      refusal.empty(), refusal.empty() ? done : refusal,
      islands ? islands->GetTowerSlotSnapshot(islandId, slotIndex)
              : GuildTowerSlotSnapshot{.islandId = islandId, .slotIndex = slotIndex});
}

// ---- The own client

Event<bool, const std::string&>& PlayerGuildOnline::TowerActionAnswered() {
  static const ProgramLocal<Event<bool, const std::string&>> answered;
  return *answered;
}

void PlayerGuildOnline::TargetReceiveOwnedIslands(std::vector<OwnedIslandInfo> islands) {
  ownedIslands = std::move(islands);
  Answered().Raise();
}

void PlayerGuildOnline::TargetReceiveGuildTowerSlotInfo(GuildTowerSlotSnapshot slot) {
  towerSlot = std::move(slot);
  Answered().Raise();
}

void PlayerGuildOnline::TargetGuildTowerActionResult(bool success, std::string message,
                                                     GuildTowerSlotSnapshot slot) {
  TargetReceiveGuildTowerSlotInfo(std::move(slot));
  TowerActionAnswered().Raise(success, message);
  RewardMessageUI::Notify(message);
}
