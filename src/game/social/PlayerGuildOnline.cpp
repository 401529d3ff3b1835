#include "game/social/PlayerGuildOnline.h"

#include <algorithm>

#include "base/Format.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "common/Captain.h"
#include "common/localization/HudUi.h"
#include "common/localization/LocalizationManager.h"
#include "common/maps/OwnShip.h"
#include "common/saving/PlayerSaveUtility.h"
#include "common/windows/ServerNotice.h"
#include "engine/Clock.h"
#include "engine/Object.h"
#include "engine/ProgramLocal.h"
#include "game/islands/IslandManager.h"
#include "game/progression/PlayerLevelOnline.h"
#include "game/social/GuildManagerOnline.h"

// ---- Who belongs together

bool PlayerGuildOnline::AreFleetMates(const Object& shipA, const Object& shipB) {
  const auto* a = shipA.Get<PlayerGuildOnline>();
  const auto* b = shipB.Get<PlayerGuildOnline>();
  return a && b && a->guildId > 0 && a->guildId == b->guildId;
}

bool PlayerGuildOnline::AreAllied(const Object& ship, const Object& other) {
  if (AreFleetMates(ship, other)) return true;
  const auto* own = ship.Get<PlayerGuildBooksOnline>();
  const auto* theirs = other.Get<PlayerGuildOnline>();
  return own && theirs && theirs->guildId > 0 &&
         std::ranges::find(own->alliedTags.Get(), theirs->guildTag.Get()) != own->alliedTags->end();
}

int32_t PlayerGuildOnline::OwnMarketDiscount() {
  const auto* own = OfOwnShip<PlayerGuildOnline>();
  return own ? RoundHalfEven(IslandManager::GetGuildMarketDiscount(own->guildId) * 100) : 0;
}

// ---- What the server tells

void PlayerGuildOnline::ServerApplyGuild(const GuildData& guild, const std::vector<std::string>& allies,
                                         int32_t pendingGuildId) {
  guildId = guild.guildId;
  guildName = guild.guildName;
  guildTag = guild.guildTag;
  guildRank = GuildManagerOnline::ServerGetRank(guild, Account());
  guildDataLoaded = true;
  auto* books = Sibling<PlayerGuildBooksOnline>();
  if (!books) return;
  books->guildCreateDate = guild.createDate;
  books->guildMemberCount = static_cast<int32_t>(guild.members.size());
  books->applicationCount =
      guildRank > GuildRank::Member ? static_cast<int32_t>(guild.applications.size()) : 0;
  books->taxPercent = guild.taxPercent;
  books->guildBankGold = guild.bankGold;
  books->guildBankPearl = guild.bankPearl;
  books->enemyTags = guild.enemyTags;
  books->friendTags = guild.friendTags;
  books->alliedTags = allies;
  books->pendingGuildId = pendingGuildId;
  books->guildEdition = books->guildEdition + 1;
}

GuildMemberData PlayerGuildOnline::ServerMemberNow(const Object& ship) {
  Captain captain = Captain::Of(ship);
  const auto* level = ship.Get<PlayerLevelOnline>();
  return {captain.account, IsBlank(captain.name) ? "Player" : std::move(captain.name),
          level ? level->currentLevel : 1};
}

void PlayerGuildOnline::Tell(std::string text) const {
  ServerNotice::ToOwner(identity(), std::move(text));
}

void PlayerGuildOnline::Answer(const std::string& refusal, std::string_view key,
                               std::string_view turkish) const {
  Tell(refusal.empty() ? L(key, turkish) : refusal);
}

// ---- Membership

void PlayerGuildOnline::CmdCreateGuild(std::string newGuildName, std::string newGuildTag) {
  auto* guilds = GuildManagerOnline::Instance();
  if (!guilds) return;
  const double now = Clock::Current().NetworkTime();
  if (now < nextGuildCreateAllowed_)
    return Tell(L("GUILD_CREATE_TOO_SOON", "Çok sık filo kuramazsın, biraz bekle."));
  nextGuildCreateAllowed_ = now + GuildCreateCooldownSeconds;
  Answer(guilds->ServerCreateGuild(ServerMemberNow(object()), newGuildName, newGuildTag), "GUILD_CREATED",
         "Filo oluşturuldu!");
}

void PlayerGuildOnline::CmdApplyToGuild(int32_t targetGuildId) {
  if (auto* guilds = GuildManagerOnline::Instance())
    Answer(guilds->ServerApplyToGuild(ServerMemberNow(object()), targetGuildId), "GUILD_APPLICATION_SENT",
           "Başvurun gönderildi!");
}

void PlayerGuildOnline::CmdCancelApplication(int32_t targetGuildId) {
  if (auto* guilds = GuildManagerOnline::Instance())
    Answer(guilds->ServerCancelApplication(Account(), targetGuildId), "GUILD_APPLICATION_CANCELLED",
           "Başvurun iptal edildi.");
}

void PlayerGuildOnline::CmdAcceptApplication(int32_t applicantId) {
  Decide(applicantId, false);
}

void PlayerGuildOnline::CmdKickMember(int32_t targetAccountId) {
  Decide(targetAccountId, true);
}

// Both look into the account of somebody who may be ashore.
Routine PlayerGuildOnline::Decide(int32_t other, bool isKick) {
  co_await PlayerSaveUtility::ReadAhead(other);
  auto* guilds = GuildManagerOnline::Instance();
  if (!guilds) co_return;
  const std::string refusal =
      isKick ? guilds->ServerKickMember(Account(), other) : guilds->ServerAcceptApplication(Account(), other);
  if (isKick)
    Answer(refusal, "GUILD_MEMBER_KICKED", "Üye filodan atıldı.");
  else
    Answer(refusal, "GUILD_MEMBER_ACCEPTED", "Üye kabul edildi.");
  if (!refusal.empty()) co_return;
  ServerNotice::ToCaptain(
      other, isKick ? L("GUILD_KICKED_NOTICE", "Filodan atıldın.")
                    : HudUi::Pack("{0} filosuna katıldın.", "You have joined the guild {0}.", {guildName}));
  if (const GuildData* joined = guilds->ServerGetPlayerGuild(other))
    ServerNotice::ToCaptain(other, GuildManagerOnline::TaxNotice(*joined));
}

void PlayerGuildOnline::CmdRejectApplication(int32_t applicantId) {
  auto* guilds = GuildManagerOnline::Instance();
  if (!guilds) return;
  const std::string refusal = guilds->ServerRejectApplication(Account(), applicantId);
  Answer(refusal, "GUILD_APPLICATION_REJECTED", "Başvuru reddedildi.");
  if (refusal.empty()) {
    ServerNotice::ToCaptain(applicantId,
                            HudUi::Pack("{0} filosu başvurunu reddetti.",
                                        "The guild {0} has turned down your application.", {guildName}));
  }
}

void PlayerGuildOnline::CmdChangeMemberRank(int32_t targetAccountId, int32_t newRank) {
  auto* guilds = GuildManagerOnline::Instance();
  const auto rank = static_cast<GuildRank>(newRank);
  if (!guilds || (rank != GuildRank::Member && rank != GuildRank::Officer)) return;
  const std::string refusal = guilds->ServerChangeRank(Account(), targetAccountId, rank);
  if (rank == GuildRank::Officer)
    Answer(refusal, "GUILD_MEMBER_PROMOTED", "Üye Yardımcı'ya yükseltildi.");
  else
    Answer(refusal, "GUILD_MEMBER_DEMOTED", "Yardımcı, Üye'ye düşürüldü.");
  if (!refusal.empty()) return;
  ServerNotice::ToCaptain(
      targetAccountId,
      rank == GuildRank::Officer
          ? HudUi::Pack("Artık filonun yardımcısısın.", "You are now an officer of your guild.")
          : HudUi::Pack("Artık filonun yardımcısı değilsin.", "You are no longer an officer of your guild."));
}

void PlayerGuildOnline::CmdLeaveGuild() {
  if (auto* guilds = GuildManagerOnline::Instance())
    Answer(guilds->ServerLeaveGuild(Account()), "GUILD_LEFT", "Filodan çıktın.");
}

// ---- Money, names, relations

void PlayerGuildOnline::CmdDonate(int64_t gold, int64_t pearl) {
  auto* guilds = GuildManagerOnline::Instance();
  if (!guilds || gold < 0 || pearl < 0 || (gold == 0 && pearl == 0)) return;
  const GuildMemberData donor = ServerMemberNow(object());
  if (guildId > 0 && donor.level < GuildDonationMinLevel) {
    return Tell(
        FormatOrRaw(L("GUILD_DONATION_LEVEL_TOO_LOW", "Bağış yapabilmek için en az {0}. seviye olmalısın."),
                    GuildDonationMinLevel));
  }
  Answer(guilds->ServerDonate(donor.accountId, gold, pearl), "GUILD_DONATION_MADE", "Bağış yapıldı.");
}

void PlayerGuildOnline::CmdPayMember(int32_t targetAccountId, int64_t gold) {
  auto* guilds = GuildManagerOnline::Instance();
  if (!guilds || gold <= 0) return;
  const std::string refusal = guilds->ServerPayMember(Account(), targetAccountId, gold);
  Answer(refusal, "GUILD_PAYMENT_MADE", "Ödeme yapıldı.");
  if (refusal.empty() && targetAccountId != Account()) {
    ServerNotice::ToCaptain(targetAccountId, HudUi::Pack("{0} sana filo kasasından {1} altın ödedi.",
                                                         "{0} paid you {1} gold from the guild's treasury.",
                                                         {Captain::Of(object()).name, Grouped(gold)}));
  }
}

void PlayerGuildOnline::CmdSetTax(int32_t percent) {
  auto* guilds = GuildManagerOnline::Instance();
  if (!guilds) return;
  std::string answer = guilds->ServerSetTax(Account(), percent);
  if (answer.empty()) {
    answer = FormatOrRaw(L("GUILD_TAX_SET", "Vergi %{0} olarak ayarlandı."),
                         guilds->ServerGetPlayerGuild(Account())->taxPercent);
  }
  Tell(std::move(answer));
}

void PlayerGuildOnline::CmdChangeTag(std::string newTag) {
  if (auto* guilds = GuildManagerOnline::Instance())
    Answer(guilds->ServerChangeTag(Account(), newTag), "GUILD_TAG_UPDATED", "Tag güncellendi.");
}

void PlayerGuildOnline::CmdChangeName(std::string newName) {
  if (auto* guilds = GuildManagerOnline::Instance())
    Answer(guilds->ServerChangeName(Account(), newName), "GUILD_NAME_UPDATED", "Filo adı güncellendi.");
}

void PlayerGuildOnline::CmdSetRelation(std::string targetTag, bool isFriend) {
  auto* guilds = GuildManagerOnline::Instance();
  if (!guilds) return;
  const std::string refusal = guilds->ServerSetRelation(Account(), targetTag, isFriend);
  if (isFriend)
    Answer(refusal, "GUILD_FRIEND_ADDED", "Dost eklendi.");
  else
    Answer(refusal, "GUILD_ENEMY_ADDED", "Düşman eklendi.");
}

void PlayerGuildOnline::CmdRemoveRelation(std::string targetTag) {
  auto* guilds = GuildManagerOnline::Instance();
  const std::string refusal = guilds ? guilds->ServerRemoveRelation(Account(), targetTag) : "";
  if (!refusal.empty()) Tell(refusal);
}

// ---- Questions

void PlayerGuildOnline::CmdSearchGuilds(std::string keyword) {
  if (const auto* guilds = GuildManagerOnline::Instance())
    ToOwner<&PlayerGuildOnline::TargetReceiveSearchResults>(guilds->ServerSearchGuilds(keyword, Account()));
}

void PlayerGuildOnline::CmdRequestMemberList() {
  const auto* guilds = GuildManagerOnline::Instance();
  if (const GuildData* guild = guilds ? guilds->ServerGetPlayerGuild(Account()) : nullptr)
    ToOwner<&PlayerGuildOnline::TargetReceiveMemberList>(guild->GetMemberSnapshots(),
                                                         guild->GetApplicationSnapshots());
}

void PlayerGuildOnline::CmdRequestLogs() {
  const auto* guilds = GuildManagerOnline::Instance();
  if (const GuildData* guild = guilds ? guilds->ServerGetPlayerGuild(Account()) : nullptr)
    ToOwner<&PlayerGuildOnline::TargetReceiveLogs>(guild->GetLogSnapshots());
}

// ---- The own client

Event<>& PlayerGuildOnline::Answered() {
  static const ProgramLocal<Event<>> answered;
  return *answered;
}

Event<>& PlayerGuildOnline::OwnGuildChanged() {
  static const ProgramLocal<Event<>> changed;
  return *changed;
}

void PlayerGuildOnline::TargetReceiveSearchResults(std::vector<GuildSearchResult> results) {
  searchResults = std::move(results);
  Answered().Raise();
}

void PlayerGuildOnline::TargetReceiveMemberList(std::vector<GuildMemberSnapshot> list,
                                                std::vector<GuildMemberSnapshot> applicants) {
  members = std::move(list);
  applications = std::move(applicants);
  Answered().Raise();
}

void PlayerGuildOnline::TargetReceiveLogs(std::vector<GuildLogSnapshot> lines) {
  logs = std::move(lines);
  Answered().Raise();
}
