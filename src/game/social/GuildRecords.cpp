#include "game/social/GuildRecords.h"

#include <fmt/format.h>

#include <algorithm>
#include <stdexcept>

#include "base/Format.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "common/OnlineAccounts.h"
#include "common/localization/LocalizationManager.h"
#include "common/saving/SavedText.h"
#include "engine/Clock.h"

namespace {

constexpr char kLogEntryEnd = 30, kLogFieldEnd = 31;

const GuildMemberData* Find(const std::vector<GuildMemberData>& list, int32_t accountId) {
  const auto found = std::ranges::find(list, accountId, &GuildMemberData::accountId);
  return found == list.end() ? nullptr : &*found;
}

std::string Joined(const std::vector<std::string>& parts, char separator) {
  return fmt::format("{}", fmt::join(parts, std::string_view(&separator, 1)));
}

// "12:Ali:2:7;13:Veli:0:3", with account, name, rank and level.
void ReadMembers(std::string_view text, std::vector<GuildMemberData>& members) {
  for (const std::string_view piece : Split(text, ';')) {
    const auto parts = Split(piece, ':');
    const auto account = ParseInt(parts[0]), rank = parts.size() < 3 ? std::nullopt : ParseInt(parts[2]);
    if (!account || !rank) continue;
    const int32_t level = parts.size() < 4 ? 1 : ParseInt(parts[3]).value_or(1);
    if (!Find(members, *account)) members.push_back({*account, std::string(parts[1]), level});
    GuildMemberData& member = *std::ranges::find(members, *account, &GuildMemberData::accountId);
    member.rank = static_cast<GuildRank>(std::clamp(*rank, 0, 2));
  }
}

// "14:Can:5", with account, name and level.
void ReadApplications(std::string_view text, GuildData& guild) {
  for (const std::string_view piece : Split(text, ';')) {
    const auto parts = Split(piece, ':');
    const int32_t account = parts.size() < 2 ? 0 : ParseInt(parts[0]).value_or(0);
    if (account < 1 || guild.HasMember(account) || guild.HasApplication(account)) continue;
    guild.applications.push_back(
        {account, std::string(parts[1]), parts.size() < 3 ? 1 : ParseInt(parts[2]).value_or(1)});
  }
}

std::vector<std::string> ReadTags(std::string_view text) {
  if (text.empty()) return {};
  const auto tags = Split(text, ',');
  return {tags.begin(), tags.end()};
}

std::vector<GuildLogEntry> ReadLogs(std::string_view text) {
  std::vector<GuildLogEntry> logs;
  for (const std::string_view entry : Split(text, kLogEntryEnd)) {
    const auto fields = Split(entry, kLogFieldEnd);
    if (fields.size() < 3) continue;
    logs.push_back({std::string(fields[0]), std::string(fields[1]), std::string(fields[2]),
                    fields.size() < 4 ? 0 : ParseInt64(fields[3]).value_or(0)});
  }
  return logs;
}

// A line without a time, from an older file, counts as old.
bool IsOutOfDate(const GuildLogEntry& line) {
  return line.timestampUtc < Clock::UnixNow() - GuildData::GuildLogRetentionDays * 24 * 3600;
}

// What is out of date goes first, then the oldest lines about taxes. Each day brings one of these for every
// member, and a large guild would read of nothing else, and not who took gold from its bank.
void Shorten(std::vector<GuildLogEntry>& logs, size_t most) {
  const std::string taxLine = LocalizationManager::L("GUILD_LOG_TAX", "Vergi: {0} Altın");
  const std::string_view beginning = std::string_view(taxLine).substr(0, taxLine.find('{'));
  const auto isTax = [beginning](const GuildLogEntry& line) { return line.action.starts_with(beginning); };
  while (logs.size() > most) {
    auto gone = std::find_if(logs.rbegin(), logs.rend(), IsOutOfDate);
    if (gone == logs.rend()) gone = std::find_if(logs.rbegin(), logs.rend(), isTax);
    if (gone == logs.rend()) gone = logs.rbegin();
    logs.erase(std::next(gone).base());
  }
}

}  // namespace

const GuildMemberData* GuildData::GetMember(int32_t accountId) const {
  return Find(members, accountId);
}

const GuildMemberData* GuildData::GetApplication(int32_t accountId) const {
  return Find(applications, accountId);
}

std::vector<GuildMemberSnapshot> GuildData::GetMemberSnapshots() const {
  std::vector<GuildMemberSnapshot> snapshots;
  for (const auto& [account, name, level, rank] : members)
    snapshots.push_back({account, name, level, rank, OnlineAccounts::IsAccountCurrentlyOnline(account)});
  return snapshots;
}

std::vector<GuildMemberSnapshot> GuildData::GetApplicationSnapshots() const {
  std::vector<GuildMemberSnapshot> snapshots;
  for (const auto& [account, name, level, rank] : applications)
    snapshots.push_back({account, name, level, rank, false});
  return snapshots;
}

std::vector<GuildLogSnapshot> GuildData::GetLogSnapshots() const {
  constexpr size_t kMost = 50;
  std::vector<GuildLogEntry> shown = logs;
  std::erase_if(shown, [](const GuildLogEntry& line) { return line.timestampUtc > 0 && IsOutOfDate(line); });
  Shorten(shown, kMost);
  std::vector<GuildLogSnapshot> snapshots;
  for (const auto& [date, memberName, action, time] : shown) snapshots.push_back({date, memberName, action});
  return snapshots;
}

void GuildData::TrimLogs() {
  Shorten(logs, MaxGuildLogEntries);
}

std::string GuildData::StripUnsafeGuildChars(std::string_view text) {
  std::string kept;
  for (size_t position = 0; position < text.size();) {
    const char32_t character = NextCharacter(text, position);
    const bool isControl = character < ' ' || (character >= 0x7F && character < 0xA0);
    if (!isControl && std::u32string_view(U",:;<>|").find(character) == std::u32string_view::npos)
      AppendCharacter(kept, character);
  }
  return std::string(Trim(kept));
}

// ---- The file

GuildData GuildData::Read(const std::string& text) {
  constexpr size_t kFewestLines = 8, kLines = 13;
  if (!text.ends_with('\n')) throw std::runtime_error("it ends in the middle of a line");
  std::vector<std::string_view> lines = Split(text, '\n');
  lines.pop_back();
  if (lines.size() < kFewestLines) throw std::runtime_error("it is too short");
  for (std::string_view& line : lines) {
    if (line.ends_with('\r')) line.remove_suffix(1);
  }
  lines.resize(std::max(lines.size(), kLines));
  if (IsBlank(lines[0]) || IsBlank(lines[1])) throw std::runtime_error("it names no guild");

  GuildData guild{.guildName = std::string(lines[0]),
                  .guildTag = std::string(lines[1]),
                  .leaderAccountId = SavedText::Int(lines[2]),
                  .leaderName = std::string(lines[3]),
                  .createDate = std::string(lines[4]),
                  .bankGold = SavedText::Whole(lines[5]),
                  .bankPearl = SavedText::Whole(lines[6]),
                  .taxPercent = SavedText::Int(lines[7]),
                  .enemyTags = ReadTags(lines[9]),
                  .friendTags = ReadTags(lines[10]),
                  .logs = ReadLogs(lines[11])};
  ReadMembers(lines[8], guild.members);
  if (!guild.HasMember(guild.leaderAccountId))
    guild.members.push_back({guild.leaderAccountId, guild.leaderName, 1, GuildRank::Leader});
  ReadApplications(lines[12], guild);
  return guild;
}

std::string GuildData::Write(const GuildData& guild) {
  std::vector<std::string> members, applications, logs;
  for (const auto& [account, name, level, rank] : guild.members)
    members.push_back(Format("{0}:{1}:{2}:{3}", account, name, static_cast<int32_t>(rank), level));
  for (const auto& [account, name, level, rank] : guild.applications)
    applications.push_back(Format("{0}:{1}:{2}", account, name, level));
  for (const auto& [date, name, action, timestamp] : guild.logs)
    logs.push_back(Joined({date, name, action, std::to_string(timestamp)}, kLogFieldEnd));
  return Joined({guild.guildName, guild.guildTag, std::to_string(guild.leaderAccountId), guild.leaderName,
                 guild.createDate, std::to_string(guild.bankGold), std::to_string(guild.bankPearl),
                 std::to_string(guild.taxPercent), Joined(members, ';'), Joined(guild.enemyTags, ','),
                 Joined(guild.friendTags, ','), Joined(logs, kLogEntryEnd), Joined(applications, ';')},
                '\n') +
         '\n';
}
