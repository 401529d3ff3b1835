// A guild as the server keeps it, and what clients are told of one.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

enum class GuildRank : int32_t { Member, Officer, Leader };

struct GuildMemberData {
  int32_t accountId = 0;
  std::string playerName;
  int32_t level = 0;
  int32_t rank = 0;  // a GuildRank; an applicant's is 0
};

struct GuildLogEntry {
  std::string date;  // "dd.MM HH:mm", the server's local time
  std::string memberName;
  std::string action;
  int64_t timestampUtc = 0;
};

struct GuildMemberSnapshot {
  int32_t accountId = 0;
  std::string playerName;
  int32_t level = 0;
  int32_t rank = 0;
  bool isOnline = false;
};

struct GuildLogSnapshot {
  std::string date, memberName, action;
};

struct GuildSearchResult {
  int32_t guildId = 0;
  std::string guildName, guildTag;
  int32_t memberCount = 0;
};

struct GuildData {
  int32_t guildId = 0;
  std::string guildName, guildTag;
  int32_t leaderAccountId = 0;
  std::string leaderName;
  std::string createDate;  // "dd.MM.yyyy"
  int64_t bankGold = 0, bankPearl = 0;
  int32_t taxPercent = 5;
  std::vector<GuildMemberData> members;       // in the order of joining
  std::vector<GuildMemberData> applications;  // the oldest first
  std::vector<std::string> enemyTags, friendTags;
  std::vector<GuildLogEntry> logs;  // the newest first

  const GuildMemberData* GetMember(int32_t accountId) const;
  const GuildMemberData* GetApplication(int32_t accountId) const;
  bool HasMember(int32_t accountId) const { return GetMember(accountId) != nullptr; }
  bool HasApplication(int32_t accountId) const { return GetApplication(accountId) != nullptr; }
};
