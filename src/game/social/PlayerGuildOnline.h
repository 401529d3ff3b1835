// The guild a captain belongs to.
#pragma once

#include "net/NetworkComponent.h"

enum class GuildRank { Member, Officer, Leader };

class PlayerGuildOnline : public NetworkComponent {
 public:
  Synced<int32_t> guildId{this};  // below 1 without a guild
  Synced<std::string> guildTag{this};
  Synced<GuildRank> guildRank{this};
};
