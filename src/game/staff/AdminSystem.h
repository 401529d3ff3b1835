// The staff's component, which every captain's ship carries: who is a moderator or an administrator, and what
// they can do. A command obeys administrators alone unless its CommandRule says otherwise, and its kDeed is
// what the audit log keeps of it; both stand behind the class. StaffGate looks at them before the body runs.
// The answer is a notice on the screen of whoever acted.
//
//   staff.Obey<&AdminSystem::CmdAdminMute>(account, 60, "spam");   // from the chat: the same rights, no
//   record
//
// Each group of commands has a source file of its own.
#pragma once

#include <functional>
#include <string>

#include "base/Format.h"
#include "common/operators/StaffList.h"
#include "engine/Routine.h"
#include "game/staff/Punishments.h"
#include "net/NetworkComponent.h"

class AdminSystem : public NetworkComponent {
 public:
  Synced<StaffRole> role{this};

  bool IsModerator() const { return role.Get() != StaffRole::Player; }  // or an administrator
  bool IsAdmin() const { return role.Get() == StaffRole::Admin; }
  bool HasRight(CommandRule::Right right) const { return static_cast<int32_t>(role.Get()) >= right; }
  std::string GetAdminDisplayName() const;
  // Null for a captain who is ashore. His ship may be waiting for him.
  static AdminSystem* OfAccount(int32_t accountId);

  template <auto Command, class... Arguments>
  void Obey(Arguments&&... arguments) {
    if (HasRight(kCommandRule<Command>.right)) (this->*Command)(std::forward<Arguments>(arguments)...);
  }

  // ---- Roles
  // At the sign-in.
  Routine ServerCheckAdmin();
  // For good, and at once for a captain at sea. Default administrators keep theirs.
  static void ServerSetStaffRole(int32_t accountId, StaffRole newRole);

  // ---- Punishments
  void CmdAdminKick(int32_t targetAccountId, std::string reason);
  void CmdAdminMute(int32_t targetAccountId, int32_t minutes, std::string reason);
  void CmdAdminUnmute(int32_t targetAccountId);
  void CmdAdminBan(int32_t targetAccountId, int32_t minutes, std::string reason);
  void CmdAdminUnban(int32_t targetAccountId);
  void TargetKickNotice(Punishment kick);
  void TargetMuteNotice(Punishment mute);
  void TargetBanNotice(Punishment ban);
  // Time to read the notice.
  void ServerDisconnectAfterDelay();

  bool IsForOwnerOnly() const override { return true; }

 private:
  void Answer(std::string text);
  // For accounts that may be ashore: reads the account first, without holding up the frame.
  Routine ChangeAccount(int32_t accountId, std::function<void()> change);
};

// ---- Whom the commands obey

template <auto Method>
inline constexpr bool kIsStaffCommand =
    call_detail::kIsCommand<Method>&& std::is_same_v<typename call_detail::Call<Method>::Owner, AdminSystem>;
// clang-format off
template <auto Method>
  requires kIsStaffCommand<Method>
inline constexpr CommandRule kCommandRule<Method> = {.right = CommandRule::Administrators};
// clang-format on

inline constexpr CommandRule kForModerators = {.right = CommandRule::Moderators};
template <>
inline constexpr CommandRule kCommandRule<&AdminSystem::CmdAdminKick> = kForModerators;
template <>
inline constexpr CommandRule kCommandRule<&AdminSystem::CmdAdminMute> = kForModerators;
template <>
inline constexpr CommandRule kCommandRule<&AdminSystem::CmdAdminUnmute> = kForModerators;
template <>
inline constexpr CommandRule kCommandRule<&AdminSystem::CmdAdminBan> = kForModerators;

// ---- What is recorded of them

// Done to the account that comes first. The other arguments fill the detail.
constexpr auto DeedToCaptain(std::string_view operation, std::string_view detail = {}) {
  return [=](int32_t accountId, const auto&... others) {
    return Deed{operation, accountId, Format(detail, others...)};
  };
}
template <>
inline constexpr auto kDeed<&AdminSystem::CmdAdminKick> = DeedToCaptain("kick", "{0}");
template <>
inline constexpr auto kDeed<&AdminSystem::CmdAdminMute> = DeedToCaptain("mute", "{0} dk: {1}");
template <>
inline constexpr auto kDeed<&AdminSystem::CmdAdminUnmute> = DeedToCaptain("unmute");
template <>
inline constexpr auto kDeed<&AdminSystem::CmdAdminBan> = DeedToCaptain("ban", "{0} dk: {1}");
template <>
inline constexpr auto kDeed<&AdminSystem::CmdAdminUnban> = DeedToCaptain("unban");
