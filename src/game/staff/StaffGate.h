// Who may give the staff's commands, and the record of each: of what was done, and of who tried it without
// the right. The network asks before it runs a command whose CommandRule names one.
#pragma once

#include "net/Calls.h"

struct StaffGate {
  // What changes in the body, money and goods above all, is recorded as this captain's deed.
  static void Run(NetworkComponent& component, CommandRule::Right right, const Deed& deed,
                  const std::function<void()>& body);
};
