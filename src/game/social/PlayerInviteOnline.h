// Who invited a captain, and what it earned both. So far it only remembers since when an account plays.
#pragma once

#include "net/NetworkComponent.h"

class PlayerInviteOnline : public NetworkComponent {
 public:
  static void ServerMarkNewAccount(int32_t accountId);
};
