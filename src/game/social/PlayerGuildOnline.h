// The guild a captain belongs to, as everybody who sees his ship knows it, and his requests to it. What is
// only for its members stands in PlayerGuildBooksOnline.
#pragma once

#include <string>
#include <vector>

#include "engine/Event.h"
#include "game/social/GuildRecords.h"
#include "net/NetworkComponent.h"

class PlayerGuildOnline : public NetworkComponent {
 public:
  Synced<int32_t> guildId{this};  // below 1 without a guild
  Synced<std::string> guildName{this};
  Synced<std::string> guildTag{this};
  Synced<GuildRank> guildRank{this};
  // Server: his guild, or that he has none, is known. Towers wait for it before they fire.
  bool guildDataLoaded = false;

  // Both are in one guild.
  static bool AreFleetMates(const Object& shipA, const Object& shipB);

  // The world map asks which islands have an owner, and shows the owners' tags.
  void CmdRequestWorldMapOwners();
  static Event<const std::vector<int32_t>&, const std::vector<std::string>&>& IslandOwnersSeen();
  void TargetReceiveWorldMapOwners(std::vector<int32_t> islandIds, std::vector<std::string> ownerTags);
};

// What a guild tells its own members. It travels to the captain alone.
class PlayerGuildBooksOnline : public NetworkComponent {
 public:
  Synced<std::string> guildCreateDate{this};
  Synced<int32_t> guildMemberCount{this};
  Synced<int64_t> guildBankGold{this}, guildBankPearl{this};
  Synced<int32_t> guildMarketDiscountPercent{this};
  Synced<std::string> enemyTagsSync{this}, friendTagsSync{this};  // joined by ","

  bool IsForOwnerOnly() const override { return true; }
};
