// The server's register of guilds: who founded which, who belongs to it, what lies in its bank. Captains'
// requests come through PlayerGuildOnline.
//
// A guild's own file is all there is of it: who its members are, nothing else says. Members at sea see each
// change by themselves.
//
// GuildManagerOnline.cpp keeps and finds guilds, .Members.cpp has who comes, rises and goes, .Names.cpp
// names, tags and relations, .Bank.cpp the money.
#pragma once

#include <map>
#include <set>

#include "common/saving/WorldRecords.h"
#include "game/social/GuildRecords.h"

struct Coffer;

class GuildManagerOnline : public Component {
 public:
  static constexpr size_t MaxMembers = 75, MaxRelationsPerList = 100;
  // Who has left or was sent away joins none so soon. 0 switches it off.
  static constexpr int32_t UsualApplyCooldownHours = 24;
  double leaveApplyCooldownHours = UsualApplyCooldownHours;

  // Of the running server's sea; null until the guilds are read.
  static GuildManagerOnline* Instance();

  // ---- Questions. A pointer to a guild shows its changes, and holds until any guild is founded or ends
  // Null for a guild that does not exist.
  const GuildData* ServerGetGuildById(int32_t guildId) const;
  const GuildData* ServerGetPlayerGuild(int32_t accountId) const;
  // Entries have `key`, the guild's number, and `value`.
  const auto& ServerGetAllGuilds() const { return *guilds_; }
  static GuildRank ServerGetRank(const GuildData& guild, int32_t accountId);
  // To which guild the captain has applied; 0 for none.
  int32_t ServerFindPendingApplicationGuildId(int32_t accountId) const;
  // The oldest of all for a blank word. The one that the captain has applied to is there in any case, as the
  // first.
  std::vector<GuildSearchResult> ServerSearchGuilds(std::string_view keyword, int32_t accountId) const;

  // ---- What captains ask for. The answer is why not, as they read it; empty when it is done
  using Refusal = std::string;
  [[nodiscard]] Refusal ServerCreateGuild(const GuildMemberData& founder, std::string_view guildName,
                                          std::string_view guildTag);
  [[nodiscard]] Refusal ServerApplyToGuild(const GuildMemberData& applicant, int32_t guildId);
  // Wherever it is, for guild 0.
  [[nodiscard]] Refusal ServerCancelApplication(int32_t accountId, int32_t guildId);
  [[nodiscard]] Refusal ServerAcceptApplication(int32_t officer, int32_t applicant);
  [[nodiscard]] Refusal ServerRejectApplication(int32_t officer, int32_t applicant);
  [[nodiscard]] Refusal ServerChangeRank(int32_t leader, int32_t member, GuildRank newRank);
  [[nodiscard]] Refusal ServerKickMember(int32_t officer, int32_t member);
  // The last one ends the guild, and takes along the gold of its bank.
  [[nodiscard]] Refusal ServerLeaveGuild(int32_t accountId);

  [[nodiscard]] Refusal ServerChangeName(int32_t leader, std::string_view newName);
  [[nodiscard]] Refusal ServerChangeTag(int32_t leader, std::string_view newTag);
  [[nodiscard]] Refusal ServerSetRelation(int32_t officer, std::string_view tag, bool isFriend);
  [[nodiscard]] Refusal ServerRemoveRelation(int32_t officer, std::string_view tag);

  [[nodiscard]] Refusal ServerDonate(int32_t accountId, int64_t gold, int64_t pearl);
  // Only to one who is at sea.
  [[nodiscard]] Refusal ServerPayMember(int32_t officer, int32_t member, int64_t gold);
  // As much as is allowed of it.
  [[nodiscard]] Refusal ServerSetTax(int32_t officer, int32_t percent);

  // ---- The bank, for whoever has asked by now whether the captain may
  Coffer BankOf(int32_t guildId);
  Refusal WhyNotSpend(int32_t guildId, int64_t gold, int64_t pearl) const;
  // For good. `action` is what the guild's log says of it.
  void ServerSpendGuildBank(int32_t guildId, int64_t gold, int64_t pearl, std::string action);
  // Of a balance, rounded down.
  static int64_t TaxOf(int64_t gold, int32_t percent);
  // What a member has to know of it.
  static std::string TaxNotice(const GuildData& guild);

  // ---- What members at sea know
  // Their guild is not what it was, or its islands are not.
  static void ServerRefreshOnlineGuildMembers(int32_t guildId);
  // The captain has another name or level: the guild's list follows.
  static void ServerUpdateMember(const Object& ship);

  void OnStart() override;

 private:
  Routine Load();
  void RepairUnsafeNames();

  // Saves it, and shows it to its members.
  template <class Edit>
  void Change(const GuildData& guild, Edit edit) {
    const int32_t id = guild.guildId;
    guilds_.Change(id, edit);
    ServerRefreshOnlineGuildMembers(id);
  }
  // A line of the guild's own log, and of the server's. `about` may be none of its members.
  static void AddLog(GuildData& guild, const GuildMemberData& about, std::string action);
  // What a captain at sea knows of his own guild, or that he has none.
  void ShowTo(int32_t accountId) const;
  // The tags of its friends that call it a friend too.
  std::vector<std::string> AlliesOf(const GuildData& guild) const;

  void Part(const GuildData& guild, int32_t member);
  Refusal End(const GuildData& guild);
  void StartApplyCooldown(int32_t accountId) const;
  // Empty when he may.
  Refusal WhyNotJoinYet(int32_t accountId) const;

  bool IsNameTaken(std::string_view name, int32_t except = 0) const;
  bool IsTagTaken(std::string_view tag, int32_t except = 0) const;
  // Soon: one look through all guilds is enough for all that changes meanwhile.
  void ShowFriendsOf(std::string_view tag);
  // For a guild that takes the tag: who had it before may have been a friend of many, and their towers let
  // the tag pass. One that goes back to its own, which nobody has taken since, keeps its friends.
  void EndFriendshipsWith(std::string_view tag, int32_t guildId);

  Routine CollectTaxes();
  void ServerCollectTax(int32_t accountId, const std::string& today);
  // To a captain who comes back, when some was taken meanwhile.
  void TellOfTaxes(const Object& ship) const;

  bool isReady_ = false;
  WorldRecords<GuildData> guilds_{"guild_", ".dat", {GuildData::Read, GuildData::Write}};
  WorldRecord<int32_t> nextId_{"next_guild_id.dat"};
  std::map<int32_t, int32_t> guildOf_;  // by account
  std::set<std::string, std::less<>> changedTags_;
  // Given up since the start, while others called them a friend; and by which guild.
  std::map<std::string, int32_t> formerTags_;
};
