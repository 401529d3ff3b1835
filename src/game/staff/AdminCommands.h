// The staff's commands: whom each obeys, and what the audit log keeps of it. One that is missing here does
// not compile. Part of AdminSystem.h.
#pragma once

#include <tuple>

#include "game/staff/AdminSystem.h"

template <auto Command>
struct StaffCommand {
  CommandRule::Right right;
  std::string_view operation = {};  // none for what changes nothing
  std::string_view detail = {};     // made of the arguments
  bool firstNumberIsAccount = true;

  template <class... Arguments>
  Deed Of(const Arguments&... arguments) const {
    const int32_t first = FirstNumber(arguments...);
    return {operation, firstNumberIsAccount ? first : 0, Format(detail, Readable(arguments)...)};
  }

  constexpr CommandRule Rule() const {
    // Each deed is written, and no moderator may push older days out of the audit log.
    const bool fillsTheLog = right == CommandRule::Moderators && !operation.empty();
    if (fillsTheLog) return {.right = right, .perSecond = 1, .tooOften = CommandRule::Waits};
    return {.right = right};
  }

 private:
  static int32_t FirstNumber(int32_t number, const auto&...) { return number; }
  static int32_t FirstNumber(const auto&...) { return 0; }
  template <class Value>
  static auto Readable(const Value& value) {
    if constexpr (std::is_same_v<Value, Vec2>)
      return Format("{0:0.#},{1:0.#}", value.x, value.y);
    else if constexpr (std::is_same_v<Value, bool>)
      return value ? "on" : "off";
    else if constexpr (std::is_constructible_v<FormatArgument, Value>)
      return value;
    else
      return "";
  }
};

// clang-format off
constexpr auto StaffCommands() {
  using A = AdminSystem;
  constexpr auto Everybody = CommandRule::Everybody, Moderators = CommandRule::Moderators,
                 Admins = CommandRule::Administrators;
  return std::tuple{
      StaffCommand<&A::CmdAdminSearchPlayer>         {Moderators},
      StaffCommand<&A::CmdAdminListOnline>           {Moderators},
      StaffCommand<&A::CmdRequestOnlineCount>        {Moderators},
      StaffCommand<&A::CmdAdminListStaff>            {Moderators},
      StaffCommand<&A::CmdAdminSetStaffRole>         {Admins, "set_role", "role={1}"},

      StaffCommand<&A::CmdAdminKick>                 {Moderators, "kick", "{1}"},
      StaffCommand<&A::CmdAdminMute>                 {Moderators, "mute", "{1} dk: {2}"},
      StaffCommand<&A::CmdAdminUnmute>               {Moderators, "unmute"},
      StaffCommand<&A::CmdAdminBan>                  {Moderators, "ban", "{1} dk: {2}"},
      StaffCommand<&A::CmdAdminUnban>                {Admins, "unban"},
      StaffCommand<&A::CmdAdminDeleteRecentMessages> {Moderators, "delete_messages", "x{1}"},

      StaffCommand<&A::CmdAdminGiveCurrency>         {Admins, "give_currency", "{2} {1}"},
      StaffCommand<&A::CmdAdminTakeCurrency>         {Admins, "take_currency", "{2} {1}"},
      StaffCommand<&A::CmdAdminGiveInventory>        {Admins, "give_item", "{1} x{2}"},
      StaffCommand<&A::CmdAdminTakeInventory>        {Admins, "take_item", "{1} x{2}"},

      StaffCommand<&A::CmdAdminHealFull>             {Admins, "heal"},
      StaffCommand<&A::CmdAdminRespawn>              {Admins, "respawn"},
      StaffCommand<&A::CmdAdminRenamePlayer>         {Admins, "rename", "{1}"},
      StaffCommand<&A::CmdAdminApplyBuff>            {Admins, "apply_buff", "{1} {2}d"},
      StaffCommand<&A::CmdAdminClearBuffs>           {Admins, "clear_buffs"},
      StaffCommand<&A::CmdAdminMaxLevel>             {Admins, "max_level"},
      StaffCommand<&A::CmdAdminCompleteAllQuests>    {Admins, "complete_all_quests"},
      StaffCommand<&A::CmdAdminCompleteAllTrophies>  {Admins, "complete_all_trophies"},
      StaffCommand<&A::CmdAdminSetBonusMapDailyLimit>{Admins, "bonusmap_daily_limit", "limit={0}", false},

      StaffCommand<&A::CmdAdminTeleportToPlayer>     {Admins, "goto_player"},
      StaffCommand<&A::CmdAdminBringPlayer>          {Admins, "bring_player"},
      StaffCommand<&A::CmdAdminTeleportSelfToMap>    {Admins, "goto_map", "{0}/{1}", false},
      StaffCommand<&A::CmdAdminSendPlayerToMap>      {Admins, "send_map", "{1}/{2}"},
      StaffCommand<&A::CmdAdminTeleportSelfToPoint>  {Admins, "goto_point", "{0}"},
      StaffCommand<&A::CmdAdminSendToHarbor>         {Admins, "send_harbor"},
      StaffCommand<&A::CmdAdminSetInvisible>         {Admins, "invisible", "{1}"},
      StaffCommand<&A::CmdAdminSetSelfGod>           {Admins, "self_god", "{0}"},
      StaffCommand<&A::CmdAdminSetSelfSpeed>         {Admins, "self_speed", "{0}"},

      StaffCommand<&A::CmdAdminSpectate>             {Admins, "spectate"},
      StaffCommand<&A::CmdAdminStopSpectate>         {Everybody},

      StaffCommand<&A::CmdAdminSpawnNpc>             {Admins, "spawn_npc", "{0} x{1}"},
      StaffCommand<&A::CmdAdminClearNpcsOnMyMap>     {Admins, "clear_npcs"},
      StaffCommand<&A::CmdAdminAnnounce>             {Admins, "announce", "{0}"},
      StaffCommand<&A::CmdAdminRestartServer>        {Admins, "restart", "{0} sn", false},
      StaffCommand<&A::CmdAdminCancelRestart>        {Admins, "restart_cancel"},
      StaffCommand<&A::CmdAdminSetHalloween>         {Admins, "halloween", "{0}"},

      StaffCommand<&A::CmdAdminItemImageChunk>       {Admins},  // recorded when the picture is whole
      StaffCommand<&A::CmdAdminItemImageReset>       {Admins, "item_image_reset", "{0}"},
      StaffCommand<&A::CmdRequestItemImageManifest>  {Everybody},
      StaffCommand<&A::CmdRequestItemImage>          {Everybody}};
}

template <auto Method>
concept CommandOfStaff = call_detail::kIsCommand<Method> &&
    std::is_same_v<typename call_detail::Call<Method>::Owner, AdminSystem>;

template <auto Method>
  requires CommandOfStaff<Method>
inline constexpr CommandRule kCommandRule<Method> =
    std::get<StaffCommand<Method>>(StaffCommands()).Rule();

// Half a MiB a second: what comes faster waits.
template <>
inline constexpr CommandRule kCommandRule<&AdminSystem::CmdAdminItemImageChunk> = {
    .right = CommandRule::Administrators, .perSecond = 64, .tooOften = CommandRule::Waits};

// A long answer. Who comes back to his ship asks twice.
template <>
inline constexpr CommandRule kCommandRule<&AdminSystem::CmdRequestItemImageManifest> = {.perSecond = 2};

template <auto Method>
  requires CommandOfStaff<Method>
inline constexpr auto kDeed<Method> = [](const auto&... arguments) {
  return std::get<StaffCommand<Method>>(StaffCommands()).Of(arguments...);
};
// clang-format on
