// Kicks, mutes and bans. The staff's panel, their words in the chat and the console all come here; each has
// asked before whether it may. Mutes and bans stand in the account, so they hold ashore and over a restart.
//
//   co_await PlayerSaveUtility::ReadAhead(accountId);  // who may be ashore
//   Punishments::Mute(accountId, 60, "spam", "console");
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

struct Punishment {
  static constexpr int64_t ForGood = -1;

  int64_t until = 0;  // Unix seconds, or ForGood
  std::string reason, by;

  // What the captain reads, in his language and by his clock. With tags.
  std::string KickText() const;
  std::string MuteText() const;
  std::string BanText() const;
  std::string ReasonText() const;
  // "24.12.2026 18:30" where this program runs.
  std::string EndText() const;
};

struct Punishments {
  static constexpr int32_t LongestMinutes = 525'600;  // a year

  // What still holds.
  static std::optional<Punishment> IsMutedAccount(int32_t accountId);
  static std::optional<Punishment> IsAccountBanned(int32_t accountId);

  // A new one takes the place of an earlier one, also of a longer one. `by` signs it.
  static Punishment Mute(int32_t accountId, int32_t minutes, std::string_view reason, std::string_view by);
  // 0 minutes are for good. Nobody can ban a default administrator: ask StaffList before.
  static Punishment Ban(int32_t accountId, int32_t minutes, std::string_view reason, std::string_view by);
  static void Unmute(int32_t accountId);
  static void Unban(int32_t accountId);
  // Nothing for a captain who is not online.
  static void Kick(int32_t accountId, std::string_view reason);

  // As it is kept and shown: one harmless line, and never empty.
  static std::string CleanReason(std::string_view reason);
};
