// The words in which everything countable is reported: to missions, contracts, the workshop, quests and
// trophies. Players' saves and the designers' tables hold them, so they never change.
#pragma once

#include <string>
#include <string_view>

#include "base/Text.h"

struct TrophyProgressKeys {
  static constexpr std::string_view HitEventAdmiral = "hit_event_admiral";
  static constexpr std::string_view HitTower = "hit_tower";
  static constexpr std::string_view TowerDestroyed = "tower_destroy";
  static constexpr std::string_view PvpKill = "pvp_kill";
  static constexpr std::string_view PvpKillEqual = "pvp_kill_equal";
  static constexpr std::string_view BoardingWin = "boarding_win";
  static constexpr std::string_view BoardingGold = "boarding_gold";
  static constexpr std::string_view BoardingDefend = "boarding_defend";
  static constexpr std::string_view QuestComplete = "quest_complete";
  static constexpr std::string_view Level = "level";
  static constexpr std::string_view BattleRank = "battle_rank";
  static constexpr std::string_view HitNpc = "hit_npc";
  static constexpr std::string_view HitMonster = "hit_monster";
  static constexpr std::string_view SinkNpc = "sink_npc";
  static constexpr std::string_view KillMonster = "kill_monster";
  static constexpr std::string_view ChestOpen = "chest_open";
  static constexpr std::string_view GlitterPickup = "glitter_pickup";
  static constexpr std::string_view SinkAdmiral = "sink_admiral";

  // Two ships have kept the names that the first keys had for them.
  static std::string_view StableName(std::string_view name);
  static std::string_view NameOfStable(std::string_view stableName);

  static std::string Hit(std::string_view targetName);
  static std::string Sink(std::string_view npcName);
  static std::string Kill(std::string_view monsterName);
  static bool IsAdmiral(std::string_view npcName);

  // The designers' tables may write them in any case. Asked with every hit.
  static bool AreSame(std::string_view key, std::string_view other) {
    return key.size() == other.size() && EqualIgnoreCase(key, other);
  }
};
