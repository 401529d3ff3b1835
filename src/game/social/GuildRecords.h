// A guild as the server keeps it, and what clients are told of one.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

enum class GuildRank : int32_t { Member, Officer, Leader };

struct GuildMemberData {
  int32_t accountId = 0;
  std::string playerName;
  int32_t level = 1;
  GuildRank rank = GuildRank::Member;  // also an applicant's
};

struct GuildLogEntry {
  std::string date;  // "dd.MM HH:mm", the server's local time
  std::string memberName;
  std::string action;
  int64_t timestampUtc = 0;  // Unix seconds; 0 in the oldest files
};

// ---- What clients get
struct GuildMemberSnapshot {
  int32_t accountId = 0;
  std::string playerName;
  int32_t level = 0;
  GuildRank rank = GuildRank::Member;
  bool isOnline = false;
  bool operator==(const GuildMemberSnapshot&) const = default;
};

struct GuildLogSnapshot {
  std::string date, memberName, action;  // in Turkish: show it through ServerTextTranslator
  bool operator==(const GuildLogSnapshot&) const = default;
};

struct GuildSearchResult {
  int32_t guildId = 0;
  std::string guildName, guildTag;
  int32_t memberCount = 0, taxPercent = 0;
  bool operator==(const GuildSearchResult&) const = default;
};

struct GuildData {
  static constexpr size_t MaxGuildLogEntries = 60;
  static constexpr int64_t GuildLogRetentionDays = 6;

  int32_t guildId = 0;
  std::string guildName, guildTag;
  int32_t leaderAccountId = 0;
  std::string leaderName;  // when he became the leader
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

  std::vector<GuildMemberSnapshot> GetMemberSnapshots() const;
  std::vector<GuildMemberSnapshot> GetApplicationSnapshots() const;
  // Of the last days. Older ones stay in the file until newer ones push them out: the clock may be wrong.
  std::vector<GuildLogSnapshot> GetLogSnapshots() const;
  void TrimLogs();

  // Without control characters and those that separate fields in the file, or mark up a text.
  static std::string StripUnsafeGuildChars(std::string_view text);

  // ---- The file: a line for each field, thirteen in all. Which guild it is, its name says
  static GuildData Read(const std::string& text);
  static std::string Write(const GuildData& guild);
  void SetNumber(int32_t number) { guildId = number; }
};
