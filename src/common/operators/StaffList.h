// Who is staff, at sea or ashore. Two files of the data folder say it:
//
//   default_admin_ids.txt   accounts that are always administrators, one a line. Operators write it, and the
//                           server reads it when it starts
//   staff_list.txt          who was given a role, "12|Ali|2". The server writes it
//
// A captain's own role stands in his account; the list follows it.
#pragma once

#include <cstdint>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "base/EnumNames.h"
#include "engine/Routine.h"

enum class StaffRole : int32_t { Player, Moderator, Admin };
ENUM_NAMES(StaffRole, Player, Moderator, Admin)

struct StaffList {
  struct Member {
    int32_t account = 0;
    std::string name;
    StaffRole role = StaffRole::Player;
  };

  // When the server starts. Until a worker has read the files, nobody is staff.
  static Routine Open(Component& server);
  static bool KnowsDefaultAdmins();
  // Nobody can ban one or take the role from him.
  static bool IsDefaultAdmin(int32_t account);
  static const std::set<int32_t>& Administrators();

  // In the order in which they were entered.
  static const std::vector<Member>& Members();
  // An empty name leaves the one that is known. A player's role takes him off the list.
  static void Enter(int32_t account, std::string_view name, StaffRole role);
};
