// The guild a captain belongs to, as everybody who sees his ship knows it, and his requests to it. What is
// only for its members stands in PlayerGuildBooksOnline.
//
// How a request went, the captain reads over the sea. What it has changed, members see by themselves: their
// fields, and `guildEdition`, which says that the lists of a window are old.
#pragma once

#include <string>
#include <vector>

#include "engine/Event.h"
#include "engine/Routine.h"
#include "game/islands/IslandRecords.h"
#include "game/social/GuildRecords.h"
#include "net/NetworkComponent.h"

class PlayerGuildOnline : public NetworkComponent {
 public:
  static constexpr double GuildCreateCooldownSeconds = 60;
  static constexpr int32_t GuildDonationMinLevel = 4;
  static constexpr double helpCallCooldownSeconds = 60;

  Synced<int32_t> guildId{this, &PlayerGuildOnline::OnChanged};  // below 1 without a guild
  Synced<std::string> guildName{this, &PlayerGuildOnline::OnChanged};
  Synced<std::string> guildTag{this, &PlayerGuildOnline::OnChanged};
  Synced<GuildRank> guildRank{this, &PlayerGuildOnline::OnChanged};
  // Server: his guild, or that he has none, is known. Towers wait for it before they fire.
  bool guildDataLoaded = false;

  // Both are in one guild.
  static bool AreFleetMates(const Object& shipA, const Object& shipB);
  // … or their guilds call each other friends. On clients for the own ship alone.
  static bool AreAllied(const Object& ship, const Object& other);

  // Client: what the own guild's islands take off in the markets, in percent.
  static int32_t OwnMarketDiscount();

  // ---- Membership
  void CmdCreateGuild(std::string newGuildName, std::string newGuildTag);
  void CmdApplyToGuild(int32_t targetGuildId);
  void CmdCancelApplication(int32_t targetGuildId);
  void CmdAcceptApplication(int32_t applicantId);
  void CmdRejectApplication(int32_t applicantId);
  void CmdKickMember(int32_t targetAccountId);
  void CmdChangeMemberRank(int32_t targetAccountId, int32_t newRank);
  void CmdLeaveGuild();
  // ---- Money, names, relations
  void CmdDonate(int64_t gold, int64_t pearl);
  void CmdPayMember(int32_t targetAccountId, int64_t gold);
  void CmdSetTax(int32_t percent);
  void CmdChangeTag(std::string newTag);
  void CmdChangeName(std::string newName);
  void CmdSetRelation(std::string targetTag, bool isFriend);
  void CmdRemoveRelation(std::string targetTag);
  // ---- Help at sea, from all members who are there
  void CmdCallForHelp();
  // ---- Islands and their towers
  void CmdBuildOrChangeGuildTower(int32_t islandId, int32_t slotIndex, int32_t targetTier);
  void CmdRepairGuildTower(int32_t islandId, int32_t slotIndex);

  // ---- Questions. Each answer is one of the lists below
  void CmdSearchGuilds(std::string keyword);
  void CmdRequestMemberList();
  void CmdRequestLogs();
  void CmdRequestOwnedIslands();
  void CmdRequestGuildTowerSlotInfo(int32_t islandId, int32_t slotIndex);
  void CmdRequestIslandDamage(int32_t islandId);

  // ---- The own client: the last answers. `Answered` says that one of them is new
  std::vector<GuildSearchResult> searchResults;
  std::vector<GuildMemberSnapshot> members, applications;
  std::vector<GuildLogSnapshot> logs;
  std::vector<OwnedIslandInfo> ownedIslands;
  GuildTowerSlotSnapshot towerSlot;
  IslandDamageTable islandDamage;
  static Event<>& Answered();
  // How building or repairing went; the captain has read it by now, and `towerSlot` is new.
  static Event<bool, const std::string&>& TowerActionAnswered();
  // A member calls for help: the line for the guild's chat.
  static Event<const std::string&>& HelpCalled();

  // Any of the fields, here or in the own books, is not what it was. May come several times in a frame.
  static Event<>& OwnGuildChanged();
  // Of any ship: what others see of its guild.
  Event<> guildChanged;

  void TargetReceiveSearchResults(std::vector<GuildSearchResult> results);
  void TargetReceiveMemberList(std::vector<GuildMemberSnapshot> list,
                               std::vector<GuildMemberSnapshot> applicants);
  void TargetReceiveLogs(std::vector<GuildLogSnapshot> lines);
  void TargetReceiveOwnedIslands(std::vector<OwnedIslandInfo> islands);
  void TargetReceiveGuildTowerSlotInfo(GuildTowerSlotSnapshot slot);
  void TargetReceiveIslandDamage(IslandDamageTable table) { islandDamage = std::move(table); }
  void TargetGuildTowerActionResult(bool success, std::string message, GuildTowerSlotSnapshot slot);
  void TargetReceiveHelpCall(std::string who, std::string where, std::string coord);
  void TargetHelpCallResult(std::string key, std::string turkish, int32_t number);

  // ---- Server
  // A captain without a guild has an empty one.
  void ServerApplyGuild(const GuildData& guild, const std::vector<std::string>& allies,
                        int32_t pendingGuildId);
  // As a guild's list would have him.
  static GuildMemberData ServerMemberNow(const Object& ship);

 private:
  template <class T>
  void OnChanged(const T&, const T&) {
    guildChanged.Raise();
    if (IsOwner()) OwnGuildChanged().Raise();
  }
  int32_t Account() const { return ServerMemberNow(object()).accountId; }
  void Tell(std::string text) const;
  // The refusal, or else what was done.
  void Answer(const std::string& refusal, std::string_view key, std::string_view turkish) const;
  Routine Decide(int32_t other, bool isKick);
  // Why the captain may not touch the island's towers; empty when he may.
  std::string WhyNoTowers(int32_t islandId) const;
  std::string BuildTower(int32_t islandId, int32_t slotIndex, int32_t targetTier) const;
  std::string RepairTower(int32_t islandId, int32_t slotIndex) const;
  void TellOfTower(int32_t islandId, int32_t slotIndex, const std::string& refusal, const std::string& done);

  double nextGuildCreateAllowed_ = 0, nextHelpCallTime_ = 0;
};

// What a guild tells its own members. It travels to the captain alone.
class PlayerGuildBooksOnline : public NetworkComponent {
 public:
  Synced<std::string> guildCreateDate{this, &PlayerGuildBooksOnline::OnChanged};
  Synced<int32_t> guildMemberCount{this, &PlayerGuildBooksOnline::OnChanged};
  // How many wait for an answer. 0 for members, who may not give one.
  Synced<int32_t> applicationCount{this, &PlayerGuildBooksOnline::OnChanged};
  Synced<int32_t> taxPercent{this, &PlayerGuildBooksOnline::OnChanged};
  Synced<int64_t> guildBankGold{this, &PlayerGuildBooksOnline::OnChanged},
      guildBankPearl{this, &PlayerGuildBooksOnline::OnChanged};
  // Tags of other guilds. Allies are friends that say the same of this one.
  Synced<std::vector<std::string>> enemyTags{this, &PlayerGuildBooksOnline::OnChanged},
      friendTags{this, &PlayerGuildBooksOnline::OnChanged},
      alliedTags{this, &PlayerGuildBooksOnline::OnChanged};
  // Of a captain without a guild: to which one he has applied; 0 for none.
  Synced<int32_t> pendingGuildId{this, &PlayerGuildBooksOnline::OnChanged};
  // Goes up with every change of the guild: whoever shows its members, log or islands asks again.
  Synced<int32_t> guildEdition{this, &PlayerGuildBooksOnline::OnChanged};

  bool IsForOwnerOnly() const override { return true; }

 private:
  template <class T>
  void OnChanged(const T&, const T&) {
    PlayerGuildOnline::OwnGuildChanged().Raise();
  }
};

// These look through all guilds, or are news for all members and the disk.
template <>
inline constexpr CommandRule kCommandRule<&PlayerGuildOnline::CmdSearchGuilds> = {.perSecond = 3};
template <>
inline constexpr CommandRule kCommandRule<&PlayerGuildOnline::CmdApplyToGuild> = {.perSecond = 3};
template <>
inline constexpr CommandRule kCommandRule<&PlayerGuildOnline::CmdDonate> = {.perSecond = 3};
template <>
inline constexpr CommandRule kCommandRule<&PlayerGuildOnline::CmdPayMember> = {.perSecond = 3};
template <>
inline constexpr CommandRule kCommandRule<&PlayerGuildOnline::CmdSetTax> = {.perSecond = 3};
template <>
inline constexpr CommandRule kCommandRule<&PlayerGuildOnline::CmdChangeTag> = {.perSecond = 3};
template <>
inline constexpr CommandRule kCommandRule<&PlayerGuildOnline::CmdSetRelation> = {.perSecond = 10};
template <>
inline constexpr CommandRule kCommandRule<&PlayerGuildOnline::CmdRemoveRelation> = {.perSecond = 10};
template <>
inline constexpr CommandRule kCommandRule<&PlayerGuildOnline::CmdRequestIslandDamage> = {.perSecond = 3};
// Much comes back, and the window asks once a second at most.
template <>
inline constexpr CommandRule kCommandRule<&PlayerGuildOnline::CmdRequestMemberList> = {.perSecond = 2};
template <>
inline constexpr CommandRule kCommandRule<&PlayerGuildOnline::CmdRequestLogs> = {.perSecond = 2};
