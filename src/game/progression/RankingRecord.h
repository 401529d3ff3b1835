// What the leaderboards know of an account, and the file that keeps it.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

enum class RankingType : int32_t {
  ExperiencePoints,
  ElitePoints,
  BattlePoints,
  NpcDamage,
  PlayerDamage,
  GuildXp  // of guilds: no account has any
};

// A line of a leaderboard, as clients get it and as a season's results are kept.
struct RankingEntry {
  int32_t rank = 0;       // 0 without a score
  int32_t accountId = 0;  // in the list of guilds, the guild's number
  std::string playerName;
  int64_t score = 0;
};

struct RankingRecord {
  int64_t xp = 0, elite = 0, battle = 0, npcDamage = 0, playerDamage = 0;
  int64_t rankPoint = 0;
  // The season that counts from `seasonBase` battle points, and the one that the captain played before.
  int32_t season = 0, previousSeason = 0;
  int64_t seasonBase = 0, previousScore = 0;
  std::string name = "Player";

  static RankingRecord Read(const std::string& text);
  static std::string Write(const RankingRecord& record);
  bool operator==(const RankingRecord&) const = default;

  int64_t Score(RankingType type) const;
  int64_t SeasonScore(int32_t ofSeason) const;
  // Takes the new battle points, in the season that it is now.
  void SetBattle(int64_t points, int32_t currentSeason);
};
