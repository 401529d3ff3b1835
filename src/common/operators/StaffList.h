// Whom the operators have made staff, by two files: <data>/default_admin_ids.txt has an account a line, and
// <data>/staff_list.txt lines such as "12|Ali|2", where 2 is an administrator. A change counts at the next
// look, at most half a minute later.
#pragma once

#include <cstdint>
#include <set>

struct StaffList {
  static const std::set<int32_t>& Administrators();
};
