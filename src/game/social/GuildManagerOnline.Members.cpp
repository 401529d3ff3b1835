// Who founds a guild, joins one, rises there, and goes.
#include <algorithm>

#include "base/Format.h"
#include "base/Text.h"
#include "common/localization/HudUi.h"
#include "common/localization/LocalizationManager.h"
#include "common/saving/ActivityLog.h"
#include "common/saving/PlayerSaveUtility.h"
#include "common/saving/TrailData.h"
#include "common/windows/ServerNotice.h"
#include "engine/Clock.h"
#include "game/economy/Coffer.h"
#include "game/islands/IslandManager.h"
#include "game/social/GuildManagerOnline.h"
#include "game/social/GuildNames.h"

namespace {

constexpr std::string_view ApplyBlockedUntilKey = "GuildApplyBlockedUntil";

void Remove(std::vector<GuildMemberData>& list, int32_t accountId) {
  std::erase_if(list, [=](const GuildMemberData& each) { return each.accountId == accountId; });
}

GuildMemberData& MemberOf(GuildData& guild, int32_t accountId) {
  return *std::ranges::find(guild.members, accountId, &GuildMemberData::accountId);
}

}  // namespace

// ---- Founding

GuildManagerOnline::Refusal GuildManagerOnline::ServerCreateGuild(const GuildMemberData& founder,
                                                                  std::string_view guildName,
                                                                  std::string_view guildTag) {
  if (founder.accountId < 1) return L("GUILD_ACCOUNT_NOT_FOUND", "Hesap bulunamadı.");
  if (ServerGetPlayerGuild(founder.accountId)) return L("GUILD_ALREADY_IN_GUILD", "Zaten bir filodasın.");
  const std::string name = CleanGuildName(guildName), tag = CleanGuildTag(guildTag);
  if (Utf16Length(name) < kShortestGuildName) return L("GUILD_NAME_MIN_LENGTH", "Filo adı en az 3 karakter.");
  if (Utf16Length(tag) < kShortestGuildTag) return L("GUILD_TAG_MIN_LENGTH", "Filo tagı en az 2 karakter.");
  if (IsNameTaken(name)) return L("GUILD_NAME_TAKEN", "Bu filo adı kullanımda.");
  if (IsTagTaken(tag)) return L("GUILD_TAG_TAKEN", "Bu tag kullanımda.");

  int32_t id = std::max(*nextId_, 1);
  for (const auto& [known, guild] : *guilds_) id = std::max(id, known + 1);
  const Clock& clock = Clock::Current();
  PlayerSaveUtility::SaveTogether([&] {
    EndFriendshipsWith(tag, id);
    nextId_.Change([id](int32_t& next) { next = id + 1; });
    guilds_.Change(id, [&](GuildData& guild) {
      guild.guildName = name;
      guild.guildTag = tag;
      guild.leaderAccountId = founder.accountId;
      guild.leaderName = founder.playerName;
      guild.createDate = FormatTime(clock.UtcNow(), "dd.MM.yyyy", clock.localZone);
      guild.members = {founder};
      guild.members[0].rank = GuildRank::Leader;
    });
  });
  guildOf_[founder.accountId] = id;
  std::ignore = ServerCancelApplication(founder.accountId, 0);  // he has found another way
  ShowTo(founder.accountId);
  ServerAuditLog::Log("guild.create", AuditSeverity::Notice, founder.accountId, founder.playerName,
                      Format("Filo kurdu: [{0}] {1}", tag, name), {},
                      TrailData({{"guildId", id}, {"tag", tag}}));
  return {};
}

// ---- Joining

void GuildManagerOnline::StartApplyCooldown(int32_t accountId) const {
  const auto seconds = static_cast<int64_t>(leaveApplyCooldownHours * 3600);
  if (seconds < 1) return;
  PlayerSaveUtility::SaveLong(accountId, ApplyBlockedUntilKey, Clock::UnixNow() + seconds);
  PlayerSaveUtility::Flush(accountId);
}

GuildManagerOnline::Refusal GuildManagerOnline::WhyNotJoinYet(int32_t accountId) const {
  const auto left = [accountId] {
    return PlayerSaveUtility::LoadLong(accountId, ApplyBlockedUntilKey) - Clock::UnixNow();
  };
  // Begun under a clock that was ahead.
  if (static_cast<double>(left()) > leaveApplyCooldownHours * 3600) StartApplyCooldown(accountId);
  const int64_t seconds = left();
  if (seconds < 1 || leaveApplyCooldownHours <= 0) return {};
  const int64_t minutes = (seconds + 59) / 60;
  return FormatOrRaw(L("GUILD_APPLY_COOLDOWN",
                       "Filodan ayrıldığın ya da atıldığın için {0} saat {1} dakika boyunca hiçbir filoya "
                       "başvuramazsın."),
                     minutes / 60, minutes % 60);
}

GuildManagerOnline::Refusal GuildManagerOnline::ServerApplyToGuild(const GuildMemberData& applicant,
                                                                   int32_t guildId) {
  const int32_t account = applicant.accountId;
  if (ServerGetPlayerGuild(account)) return L("GUILD_ALREADY_IN_GUILD", "Zaten bir filodasın.");
  if (Refusal wait = WhyNotJoinYet(account); !wait.empty()) return wait;
  const GuildData* guild = ServerGetGuildById(guildId);
  if (!guild) return L("GUILD_NOT_FOUND", "Filo bulunamadı.");
  if (guild->HasApplication(account)) return L("GUILD_ALREADY_APPLIED", "Zaten başvurdun.");
  if (guild->members.size() >= MaxMembers) return L("GUILD_ERROR_FULL", "Filo dolu.");
  if (ServerFindPendingApplicationGuildId(account) > 0) {
    return L("GUILD_ALREADY_APPLIED_ELSEWHERE",
             "Zaten başka bir filoya başvurdun — önce onu iptal etmen gerekiyor.");
  }
  Change(*guild, [&applicant](GuildData& kept) { kept.applications.push_back(applicant); });
  ShowTo(account);
  return {};
}

GuildManagerOnline::Refusal GuildManagerOnline::ServerCancelApplication(int32_t accountId, int32_t guildId) {
  const GuildData* guild =
      ServerGetGuildById(guildId > 0 ? guildId : ServerFindPendingApplicationGuildId(accountId));
  if (!guild || !guild->HasApplication(accountId))
    return L("GUILD_APPLICATION_NOT_FOUND", "Başvuru bulunamadı.");
  Change(*guild, [accountId](GuildData& kept) { Remove(kept.applications, accountId); });
  ShowTo(accountId);
  return {};
}

GuildManagerOnline::Refusal GuildManagerOnline::ServerAcceptApplication(int32_t officer, int32_t applicant) {
  const GuildData* guild = ServerGetPlayerGuild(officer);
  if (!guild) return L("GUILD_NOT_FOUND", "Filo bulunamadı.");
  if (ServerGetRank(*guild, officer) < GuildRank::Officer)
    return L("GUILD_ERROR_NO_PERMISSION", "Yetki yok.");
  if (!guild->HasApplication(applicant)) return L("GUILD_APPLICATION_NOT_FOUND", "Başvuru bulunamadı.");
  if (guild->members.size() >= MaxMembers) return L("GUILD_ERROR_FULL", "Filo dolu.");
  const GuildMemberData member = *guild->GetApplication(applicant);
  Refusal refusal = WhyNotJoinYet(applicant);
  if (ServerGetPlayerGuild(applicant)) {
    refusal =
        L("GUILD_APPLICANT_ALREADY_IN_GUILD", "Bu oyuncu artık başka bir filoda — başvurusu kaldırıldı.");
  }
  if (refusal.empty()) guildOf_[applicant] = guild->guildId;
  Change(*guild, [&](GuildData& kept) {
    Remove(kept.applications, applicant);
    if (refusal.empty()) kept.members.push_back(member);
  });
  ShowTo(applicant);
  if (!refusal.empty()) return refusal;
  ServerAuditLog::Log("guild.join", AuditSeverity::Info, applicant, member.playerName,
                      Format("Filoya katıldı: [{0}] (kabul eden #{1})", guild->guildTag, officer), {},
                      TrailData({{"guildId", guild->guildId}, {"officer", officer}}));
  return {};
}

GuildManagerOnline::Refusal GuildManagerOnline::ServerRejectApplication(int32_t officer, int32_t applicant) {
  const GuildData* guild = ServerGetPlayerGuild(officer);
  if (!guild || ServerGetRank(*guild, officer) < GuildRank::Officer)
    return L("GUILD_ERROR_NO_PERMISSION", "Yetki yok.");
  return ServerCancelApplication(applicant, guild->guildId);
}

// ---- Ranks

GuildManagerOnline::Refusal GuildManagerOnline::ServerChangeRank(int32_t leader, int32_t member,
                                                                 GuildRank newRank) {
  const GuildData* guild = ServerGetPlayerGuild(leader);
  if (!guild) return L("GUILD_ERROR_NO_GUILD", "Filo yok.");
  if (ServerGetRank(*guild, leader) != GuildRank::Leader)
    return L("GUILD_ERROR_ONLY_LEADER", "Sadece lider yapabilir.");
  if (newRank != GuildRank::Member && newRank != GuildRank::Officer)
    return L("GUILD_ERROR_INVALID_RANK", "Geçersiz rütbe.");
  if (member == leader) return L("GUILD_ERROR_CANNOT_CHANGE_OWN_RANK", "Kendi rütbeni değiştiremezsin.");
  if (!guild->HasMember(member)) return L("GUILD_MEMBER_NOT_FOUND", "Üye bulunamadı.");
  Change(*guild, [=](GuildData& kept) {
    GuildMemberData& risen = MemberOf(kept, member);
    risen.rank = newRank;
    AddLog(kept, risen,
           newRank == GuildRank::Officer ? L("GUILD_LOG_PROMOTED", "Yardımcı'ya yükseltildi")
                                         : L("GUILD_LOG_DEMOTED", "Üye'ye düşürüldü"));
  });
  return {};
}

// ---- Going

void GuildManagerOnline::Part(const GuildData& guild, int32_t member) {
  // Old files may list somebody in two guilds.
  if (ServerGetPlayerGuild(member) == &guild) guildOf_.erase(member);
  StartApplyCooldown(member);
  Change(guild, [member](GuildData& kept) { Remove(kept.members, member); });
  ShowTo(member);
}

GuildManagerOnline::Refusal GuildManagerOnline::ServerKickMember(int32_t officer, int32_t member) {
  const GuildData* guild = ServerGetPlayerGuild(officer);
  if (!guild) return L("GUILD_NOT_FOUND", "Filo bulunamadı.");
  const GuildRank rank = ServerGetRank(*guild, officer);
  if (rank < GuildRank::Officer) return L("GUILD_ERROR_NO_PERMISSION", "Yetki yok.");
  if (member == officer) return L("GUILD_ERROR_CANNOT_KICK_SELF", "Kendini atamazsın.");
  if (!guild->HasMember(member)) return L("GUILD_MEMBER_NOT_FOUND", "Üye bulunamadı.");
  if (ServerGetRank(*guild, member) >= rank)
    return L("GUILD_ERROR_CANNOT_KICK_MEMBER", "Bu üyeyi atma yetkin yok.");
  PlayerSaveUtility::SaveTogether([&] {
    Change(*guild, [member](GuildData& kept) {
      AddLog(kept, MemberOf(kept, member), L("GUILD_LOG_KICKED", "Filodan atıldı"));
    });
    Part(*guild, member);
  });
  return {};
}

GuildManagerOnline::Refusal GuildManagerOnline::ServerLeaveGuild(int32_t accountId) {
  const GuildData* guild = ServerGetPlayerGuild(accountId);
  if (!guild) return {};
  const int32_t id = guild->guildId;
  const std::string name = guild->GetMember(accountId)->playerName, tag = guild->guildTag;
  JsonValue::Object data{{"guildId", id}};
  if (guild->members.size() == 1) {
    if (guild->bankPearl > 0) data.emplace_back("lostPearls", guild->bankPearl);
    if (Refusal refusal = End(*guild); !refusal.empty()) return refusal;
  } else {
    PlayerSaveUtility::SaveTogether([&] {
      Part(*guild, accountId);
      if (guild->leaderAccountId != accountId) return;
      Change(*guild, [](GuildData& kept) {
        GuildMemberData& heir = kept.members.front();
        heir.rank = GuildRank::Leader;
        kept.leaderAccountId = heir.accountId;
        kept.leaderName = heir.playerName;
        AddLog(kept, heir, L("GUILD_LOG_LEADS", "Filonun lideri oldu"));
      });
      ServerNotice::ToCaptain(guild->leaderAccountId,
                              HudUi::Pack("{0} filodan ayrıldı: yeni lider sensin.",
                                          "{0} has left the guild: you are its new leader.", {name}));
    });
  }
  ServerAuditLog::Log("guild.leave", AuditSeverity::Info, accountId, name,
                      Format("Filodan ayrıldı: [{0}]", tag), {}, TrailData(std::move(data)));
  return {};
}

GuildManagerOnline::Refusal GuildManagerOnline::End(const GuildData& guild) {
  const int32_t id = guild.guildId, last = guild.members.front().accountId;
  const std::string tag = guild.guildTag;
  const std::vector<GuildMemberData> applicants = guild.applications;
  bool isPaid = false;
  PlayerSaveUtility::SaveTogether([&] {
    const auto context = ActivityLog::Context("guild", guild.guildName);
    // Its pearls end with it: no bank pays any, or those of many accounts would come together in one.
    isPaid = guild.bankGold < 1 || Coffer::Move(Goods::Gold, guild.bankGold, BankOf(id),
                                                Coffer::OfCaptain(last)) == Coffer::Result::Moved;
    if (!isPaid) return;
    guildOf_.erase(last);
    StartApplyCooldown(last);
    if (auto* islands = IslandManager::Instance()) islands->ServerReleaseIslandsOf(id);
    guilds_.Remove(id);
  });
  // It lives on as long as nobody can hold its gold.
  if (!isPaid) return HudUi::Pack("Ödeme yapılamadı.", "The payment could not be made.");
  std::erase_if(formerTags_, [id](const auto& each) { return each.second == id; });
  ShowTo(last);
  for (const GuildMemberData& applicant : applicants) ShowTo(applicant.accountId);
  ShowFriendsOf(tag);
  return {};
}
