// The server's register of guilds: who founded which, who belongs to it, what lies in its bank. Captains'
// requests come through PlayerGuildOnline.
#pragma once

#include "game/social/GuildRecords.h"
#include "net/NetworkComponent.h"

class GuildManagerOnline : public NetworkComponent {
 public:
  // Of the running server's sea; null where there is none.
  static GuildManagerOnline* Instance();

  // Null for a guild that does not exist.
  const GuildData* ServerGetGuildById(int32_t guildId) const;
  const GuildData* ServerGetPlayerGuild(int32_t accountId) const;
  // One of them calls the other a friend.
  bool ServerAreAllied(int32_t guildA, int32_t guildB) const;
};
