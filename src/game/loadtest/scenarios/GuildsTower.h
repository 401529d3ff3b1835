// A guild of the first bot's that owns an island with fresh towers, for as long as a scenario lasts.
#pragma once

#include "game/islands/IslandRecords.h"
#include "game/islands/IslandTowerIdentity.h"
#include "game/loadtest/Scenario.h"

constexpr int32_t kLeader = 0, kAttacker = 1;

class GuildsTower {
 public:
  static constexpr int64_t BankGold = 100'000;

  explicit GuildsTower(Scenario& scenario) : scenario_(scenario) {}

  // The guild is called that and the bot's number; its tag begins with that letter.
  static Routine Found(Scenario& scenario, GuildsTower& guild, std::string name, char tag);
  void Disband() const;

  int32_t guild() const;
  int64_t Bank() const;
  // The tower that is looked at: the island's first. Null when it was destroyed.
  IslandTowerIdentity* tower() const { return tower_.Get(); }
  int32_t Hp() const { return tower_ ? tower_->currentHp.Get() : -1; }
  GuildTowerSlotSnapshot Slot() const;
  int32_t island() const { return island_; }
  int32_t slot() const { return slot_; }
  // By the guild's leader, with his button.
  void PressRepair() const;
  // Puts a bot on the water there, seen from the tower.
  void Send(int32_t bot, Vec2 offset) const;

 private:
  Scenario& scenario_;
  int32_t island_ = 0, slot_ = 0;
  Ref<IslandTowerIdentity> tower_;
};
