#include "game/loadtest/scenarios/GuildsTower.h"

#include "common/content/Catalogues.h"
#include "game/economy/Coffer.h"
#include "game/islands/IslandManager.h"
#include "game/social/GuildManagerOnline.h"
#include "game/social/PlayerGuildOnline.h"

Routine GuildsTower::Found(Scenario& scenario, GuildsTower& guild, std::string name, char tag) {
  const int32_t number = scenario.FirstBot();
  const std::string letters = {tag, static_cast<char>('A' + number % 26),
                               static_cast<char>('A' + number / 26 % 26)};
  scenario.Of<PlayerGuildOnline>(0).CmdCreateGuild(name + std::to_string(number), letters);
  co_await RealSeconds{1};
  if (guild.guild() < 1) throw std::runtime_error("guild not created");
  (void)Coffer::Move(Goods::Gold, BankGold, Coffer::World(),
                     GuildManagerOnline::Instance()->BankOf(guild.guild()));

  auto& islands = *IslandManager::Instance();
  guild.island_ = std::min_element(Content().islands.begin(), Content().islands.end(), [](auto& a, auto& b) {
                    return a.islandId < b.islandId;
                  })->islandId;
  islands.ServerGiveIsland(guild.island_, guild.guild());
  co_await RealSeconds{3};
  const auto towers = islands.SpawnedTowers(guild.island_);
  if (towers.empty()) throw std::runtime_error(fmt::format("no tower spawned on island {}", guild.island_));
  guild.tower_ = towers[0];
  guild.slot_ = guild.tower_->towerSlotIndex;
}

void GuildsTower::Disband() const {
  (void)GuildManagerOnline::Instance()->ServerLeaveGuild(scenario_.Account(0));
}

int32_t GuildsTower::guild() const {
  return scenario_.Of<PlayerGuildOnline>(0).guildId;
}

int64_t GuildsTower::Bank() const {
  const GuildData* data = GuildManagerOnline::Instance()->ServerGetGuildById(guild());
  return data ? data->bankGold : -1;
}

GuildTowerSlotSnapshot GuildsTower::Slot() const {
  return IslandManager::Instance()->GetTowerSlotSnapshot(island_, slot_);
}

void GuildsTower::PressRepair() const {
  scenario_.Of<PlayerGuildOnline>(0).CmdRepairGuildTower(island_, slot_);
}

void GuildsTower::Send(int32_t bot, Vec2 offset) const {
  const IslandPlacement& place = *Content().islands.Find(island_);
  if (tower_)
    scenario_.Teleport(bot, place.mapNumber, place.mapLayer, tower_->object().position().Flat() + offset);
}
