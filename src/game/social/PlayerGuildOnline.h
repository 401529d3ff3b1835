// The guild a captain belongs to. Guilds own no islands yet.
#pragma once

#include "net/NetworkComponent.h"

enum class GuildRank { Member, Officer, Leader };

class PlayerGuildOnline : public NetworkComponent {
 public:
  Synced<int32_t> guildId{this};  // below 1 without a guild
  Synced<std::string> guildTag{this};
  Synced<GuildRank> guildRank{this};

  // Both are in one guild.
  static bool AreFleetMates(const Object& shipA, const Object& shipB);

  // For the world map: the islands with an owner, and the owners' tags.
  void CmdRequestWorldMapOwners();
  void TargetReceiveWorldMapOwners(std::vector<int32_t> islandIds, std::vector<std::string> ownerTags);
};
