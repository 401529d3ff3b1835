// The staff's component, which every captain's ship carries: who is a moderator or an administrator, and
// their commands. Each command says in its CommandRule whom it obeys; the record in the audit log comes
// before its body.
#pragma once

#include <optional>
#include <string_view>

#include "net/NetworkComponent.h"

class AdminSystem : public NetworkComponent {
 public:
  enum class StaffRole : int32_t { Player, Moderator, Admin };

  Synced<StaffRole> role{this};

  bool IsModerator() const { return role.Get() != StaffRole::Player; }  // or an administrator
  bool IsAdmin() const { return role.Get() == StaffRole::Admin; }
  bool CanOpenAdminPanel() const { return IsAdmin(); }
  static AdminSystem* OfAccount(int32_t accountId);  // null for a captain who is ashore

  bool IsForOwnerOnly() const override { return true; }
};
