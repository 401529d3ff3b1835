// What moderators and administrators order in the chat. Each order is one of their commands, and obeys the
// same rights.
#include <algorithm>
#include <cmath>

#include "base/Numbers.h"
#include "base/Text.h"
#include "engine/Object.h"
#include "game/social/PlayerChatOnline.h"
#include "game/staff/AdminSystem.h"

int32_t PlayerChatOnline::ParseDurationMinutes(std::string_view text, int32_t fallback, bool allowsForGood) {
  const std::string word = ToLower(Trim(text));
  if (word.empty()) return fallback;
  constexpr std::string_view kForGood[] = {"0", "perm", "perma", "permanent", "süresiz", "suresiz"};
  if (allowsForGood && std::ranges::count(kForGood, word) > 0) return 0;
  constexpr std::pair<char, int64_t> kUnits[] = {{'m', 1}, {'h', 60}, {'d', 24 * 60}, {'g', 24 * 60}};
  const auto unit = std::ranges::find(kUnits, word.back(), &std::pair<char, int64_t>::first);
  const bool hasUnit = unit != std::end(kUnits);
  const auto count = ParseInt(std::string_view(word).substr(0, word.size() - hasUnit));
  if (!count) return fallback;
  return static_cast<int32_t>(
      std::clamp<int64_t>(*count * (hasUnit ? unit->second : 1), 1, Punishments::LongestMinutes));
}

namespace {

using A = AdminSystem;

// An order gets the words behind its own. False when they make no sense.
struct Order {
  std::string_view word;
  bool (*carryOut)(A& staff, std::string_view words);
  std::string_view usage = {};
  bool isForAdmins = false;
};

template <auto Command>
bool ToAccount(A& staff, std::string_view words) {
  const auto account = ParseInt(CutWord(words));
  if (!account) return false;
  if constexpr (std::is_invocable_v<decltype(Command), A&, int32_t>)
    staff.Obey<Command>(*account);
  else
    staff.Obey<Command>(*account, std::string(words));
  return true;
}

bool Mute(A& staff, std::string_view words) {
  const auto account = ParseInt(CutWord(words));
  const std::string_view duration = CutWord(words);
  if (!account || duration.empty()) return false;
  staff.Obey<&A::CmdAdminMute>(*account, PlayerChatOnline::ParseDurationMinutes(duration, 30, false),
                               std::string(words));
  return true;
}

bool Ban(A& staff, std::string_view words) {
  const auto account = ParseInt(CutWord(words));
  if (!account) return false;
  const int32_t minutes = PlayerChatOnline::ParseDurationMinutes(CutWord(words), 0, true);
  staff.Obey<&A::CmdAdminBan>(*account, minutes, std::string(words));
  return true;
}

bool DeleteMessages(A& staff, std::string_view words) {
  const auto account = ParseInt(CutWord(words));
  if (account) staff.Obey<&A::CmdAdminDeleteRecentMessages>(*account, ParseInt(CutWord(words)).value_or(1));
  return account.has_value();
}

bool BeGod(A& staff, std::string_view words) {
  const std::string state = ToLower(CutWord(words));
  staff.Obey<&A::CmdAdminSetSelfGod>(state.empty() || state == "on" || state == "true" || state == "1");
  return true;
}

bool SetSpeed(A& staff, std::string_view words) {
  const auto multiplier = ParseFloat(ReplaceAll(CutWord(words), ",", "."));
  if (multiplier) staff.Obey<&A::CmdAdminSetSelfSpeed>(*multiplier);
  return multiplier.has_value();
}

bool Restart(A& staff, std::string_view words) {
  const auto seconds = ParseInt(CutWord(words));
  if (seconds) staff.Obey<&A::CmdAdminRestartServer>(*seconds);
  return seconds.has_value();
}

constexpr Order kOrders[] = {
    {"/kick", ToAccount<&A::CmdAdminKick>, "<color=#FFAA00>Kullanım: /kick AccountID Sebep</color>"},
    {"/mute", Mute,
     "<color=#FFAA00>Kullanım: /mute AccountID Süre Sebep  | Örn: /mute 106 60 küfür, /mute 106 3d "
     "küfür</color>"},
    {"/unmute", ToAccount<&A::CmdAdminUnmute>, "<color=#FFAA00>Kullanım: /unmute AccountID</color>"},
    {"/ban", Ban, "<color=#FFAA00>Kullanım: /ban AccountID Süre Sebep  | Süre: 60, 2h, 3d, perm</color>"},
    {"/unban", ToAccount<&A::CmdAdminUnban>, "<color=#FFAA00>Kullanım: /unban AccountID</color>"},
    {"/delmsg", DeleteMessages,
     "<color=#FFAA00>Kullanım: /delmsg AccountID [adet]  | Örn: /delmsg 106 3 (son 3 mesajını "
     "siler)</color>"},
    {"/boss",
     [](A& staff, std::string_view words) {
       staff.ServerAdminBossCommand(words);
       return true;
     }},
    {"/kraken",
     [](A& staff, std::string_view words) {
       staff.ServerAdminKrakenCommand(words);
       return true;
     }},
    {"/god", BeGod, {}, true},
    {"/speed", SetSpeed, "<color=#FFAA00>Kullanım: /speed 2.5  | Normal hız için /speed 1</color>", true},
    {"/restart", Restart, "<color=#FFAA00>Kullanım: /restart Saniye  | Örn: /restart 600</color>", true},
    {"/cancelrestart",
     [](A& staff, std::string_view) {
       staff.Obey<&A::CmdAdminCancelRestart>();
       return true;
     },
     {},
     true},
};

}  // namespace

void PlayerChatOnline::TryHandleModerationCommand(std::string_view line) {
  const std::string word = ToLower(CutWord(line));
  const auto order = std::ranges::find(kOrders, word, &Order::word);
  if (order == std::end(kOrders)) return;
  auto& staff = *Sibling<AdminSystem>();
  if (order->isForAdmins && !staff.IsAdmin())
    return ServerSystemMessageToMe("<color=#FF5555>Bu komut için Admin yetkisi gerekli.</color>");
  if (!order->carryOut(staff, line)) ServerSystemMessageToMe(std::string(order->usage));
}
