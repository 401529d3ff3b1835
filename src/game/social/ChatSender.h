// Who speaks in the chat, and in which of its tabs.
#pragma once

#include <cstdint>
#include <string>

#include "common/operators/StaffList.h"

// Each part travels on its own, so neither a name nor a guild's tag can pass for a rank.
struct ChatSender {
  std::string name, guildTag;
  StaffRole role = StaffRole::Player;
  int32_t accountId = 0;  // of a player, and told to staff alone

  ChatSender AsSeenBy(bool isStaff) const {
    ChatSender seen = *this;
    if (!isStaff || role != StaffRole::Player) seen.accountId = 0;
    return seen;
  }
};

struct ChatChannel {
  enum : int32_t { General, FleetSearch, Guild, Global, Count };
};
