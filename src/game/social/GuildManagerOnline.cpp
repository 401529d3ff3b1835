#include "game/social/GuildManagerOnline.h"

#include <algorithm>
#include <unordered_set>

#include "base/Format.h"
#include "base/Text.h"
#include "common/Captain.h"
#include "common/OnlineAccounts.h"
#include "common/saving/ServerAuditLog.h"
#include "common/saving/TrailData.h"
#include "engine/Clock.h"
#include "engine/Scene.h"
#include "game/accounts/PlayerIdentityOnline.h"
#include "game/progression/PlayerLevelOnline.h"
#include "game/social/PlayerGuildOnline.h"
#include "net/Network.h"

namespace {

PlayerGuildOnline* AtSea(int32_t accountId) {
  const Captain captain = Captain::AtSea(accountId);
  return captain ? captain.ship->object().Get<PlayerGuildOnline>() : nullptr;
}

}  // namespace

GuildManagerOnline* GuildManagerOnline::Instance() {
  auto* manager = Scene::Current().First<GuildManagerOnline>();
  return manager && manager->isReady_ ? manager : nullptr;
}

void GuildManagerOnline::OnStart() {
  if (Network::Current().IsServer()) Load();
}

Routine GuildManagerOnline::Load() {
  co_await nextId_.Load(*this);
  co_await guilds_.Load(*this);
  for (const auto& [id, guild] : *guilds_) {
    for (const GuildMemberData& member : guild.members) guildOf_.emplace(member.accountId, id);
  }
  for (const auto& [id, guild] : *guilds_) {
    guilds_.ChangeUnsaved(id, [this](GuildData& kept) {
      kept.TrimLogs();
      std::erase_if(kept.applications,
                    [this](const GuildMemberData& each) { return guildOf_.contains(each.accountId); });
    });
  }
  isReady_ = true;
  RepairUnsafeNames();
  OnlineAccounts::Events().accountLoaded.Subscribe(*this, [this](Object& ship) {
    ServerUpdateMember(ship);
    ShowTo(Captain::Of(ship).account);
    TellOfTaxes(ship);
  });
  for (const auto* early : scene().All<PlayerIdentityOnline>()) ShowTo(early->playerId);
  CollectTaxes();
}

// Servers once took names with signs that separate fields in their files, or mark up a text.
void GuildManagerOnline::RepairUnsafeNames() {
  for (const auto& [id, guild] : *guilds_) {
    std::string name = GuildData::StripUnsafeGuildChars(guild.guildName),
                tag = GuildData::StripUnsafeGuildChars(guild.guildTag);
    if (name != guild.guildName) {
      if (Utf16Length(name) < 3) name = Format("Filo {0}", id);
      LogWarning("[Guild] Filo {} adı güvenli olmayan karakter içeriyordu; düzeltildi: '{}'.", id, name);
    }
    if (tag != guild.guildTag) {
      if (tag.empty() || IsTagTaken(tag, id)) {
        LogWarning(
            "[Guild] Filo {} etiketi güvenli olmayan karakter içeriyor ama otomatik düzeltilemedi "
            "(boş/çakışma). Elle değiştirin.",
            id);
        tag = guild.guildTag;
      } else {
        LogWarning("[Guild] Filo {} etiketi güvenli olmayan karakter içeriyordu; düzeltildi: '{}'.", id, tag);
      }
    }
    if (name == guild.guildName && tag == guild.guildTag) continue;
    Change(guild, [&](GuildData& kept) {
      kept.guildName = name;
      kept.guildTag = tag;
    });
  }
}

// ---- Questions

const GuildData* GuildManagerOnline::ServerGetGuildById(int32_t guildId) const {
  return guilds_.Find(guildId);
}

const GuildData* GuildManagerOnline::ServerGetPlayerGuild(int32_t accountId) const {
  const auto guild = guildOf_.find(accountId);
  return guild == guildOf_.end() ? nullptr : guilds_.Find(guild->second);
}

GuildRank GuildManagerOnline::ServerGetRank(const GuildData& guild, int32_t accountId) {
  const GuildMemberData* member = guild.GetMember(accountId);
  return member ? member->rank : GuildRank::Member;
}

int32_t GuildManagerOnline::ServerFindPendingApplicationGuildId(int32_t accountId) const {
  for (const auto& [id, guild] : *guilds_) {
    if (guild.HasApplication(accountId)) return id;
  }
  return 0;
}

std::vector<GuildSearchResult> GuildManagerOnline::ServerSearchGuilds(std::string_view keyword,
                                                                      int32_t accountId) const {
  // Each is a row on his screen, which costs a telephone time in every frame. Most servers have fewer guilds,
  // and young ones want to be found too.
  constexpr size_t kMostFound = 1000;
  const std::string wanted = ToLower(Trim(keyword));
  const int32_t appliedTo = ServerFindPendingApplicationGuildId(accountId);
  std::vector<GuildSearchResult> found;
  for (const auto& [id, guild] : *guilds_) {
    if (id == appliedTo || ToLower(guild.guildName).find(wanted) != std::string::npos ||
        ToLower(guild.guildTag).find(wanted) != std::string::npos)
      found.push_back({id, guild.guildName, guild.guildTag, static_cast<int32_t>(guild.members.size()),
                       guild.taxPercent});
  }
  std::ranges::sort(found, {}, [appliedTo](const GuildSearchResult& each) {
    return std::pair(each.guildId != appliedTo, each.guildId);
  });
  if (found.size() > kMostFound) found.resize(kMostFound);
  return found;
}

std::vector<std::string> GuildManagerOnline::AlliesOf(const GuildData& guild) const {
  std::vector<std::string> allies;
  const std::unordered_set<std::string_view> friends(guild.friendTags.begin(), guild.friendTags.end());
  if (friends.empty()) return allies;
  for (const auto& [id, other] : *guilds_) {
    if (friends.contains(other.guildTag) &&
        std::ranges::find(other.friendTags, guild.guildTag) != other.friendTags.end())
      allies.push_back(other.guildTag);
  }
  return allies;
}

// ---- What members at sea know

void GuildManagerOnline::ShowTo(int32_t accountId) const {
  const GuildData* guild = ServerGetPlayerGuild(accountId);
  if (guild)
    ServerRefreshOnlineGuildMembers(guild->guildId);
  else if (auto* own = AtSea(accountId))
    own->ServerApplyGuild({}, {}, ServerFindPendingApplicationGuildId(accountId));
}

void GuildManagerOnline::ServerRefreshOnlineGuildMembers(int32_t guildId) {
  const GuildManagerOnline* manager = Instance();
  const GuildData* guild = manager ? manager->ServerGetGuildById(guildId) : nullptr;
  if (!guild) return;
  std::vector<PlayerGuildOnline*> atSea;
  for (const GuildMemberData& member : guild->members) {
    if (auto* own = AtSea(member.accountId)) atSea.push_back(own);
  }
  if (atSea.empty()) return;  // to know its allies takes a look at all guilds
  const std::vector<std::string> allies = manager->AlliesOf(*guild);
  for (PlayerGuildOnline* own : atSea) own->ServerApplyGuild(*guild, allies, 0);
}

void GuildManagerOnline::ServerUpdateMember(const Object& ship) {
  GuildManagerOnline* manager = Instance();
  const GuildMemberData now = PlayerGuildOnline::ServerMemberNow(ship);
  const GuildData* guild = manager ? manager->ServerGetPlayerGuild(now.accountId) : nullptr;
  const GuildMemberData* member = guild ? guild->GetMember(now.accountId) : nullptr;
  if (!member || (member->playerName == now.playerName && member->level == now.level)) return;
  manager->Change(*guild, [&now](GuildData& kept) {
    auto& listed = *std::ranges::find(kept.members, now.accountId, &GuildMemberData::accountId);
    listed.playerName = now.playerName;
    listed.level = now.level;
  });
}

// ---- The log

void GuildManagerOnline::AddLog(GuildData& guild, const GuildMemberData& about, std::string action) {
  const Clock& clock = Clock::Current();
  ServerAuditLog::Log("guild.log", AuditSeverity::Info, about.accountId, about.playerName,
                      Format("[{0}] {1}", guild.guildTag, action), {},
                      TrailData({{"guildId", guild.guildId}, {"tag", guild.guildTag}}));
  guild.logs.insert(guild.logs.begin(), {FormatTime(clock.UtcNow(), "dd.MM HH:mm", clock.localZone),
                                         about.playerName, std::move(action), Clock::UnixNow()});
  guild.TrimLogs();
}
