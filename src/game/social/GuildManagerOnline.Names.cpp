// What guilds are called, and what they call one another.
#include <algorithm>

#include "base/Format.h"
#include "base/Text.h"
#include "common/localization/HudUi.h"
#include "common/localization/LocalizationManager.h"
#include "common/saving/PlayerSaveUtility.h"
#include "game/islands/IslandManager.h"
#include "game/social/GuildManagerOnline.h"
#include "game/social/GuildNames.h"

bool GuildManagerOnline::IsNameTaken(std::string_view name, int32_t except) const {
  return std::ranges::any_of(*guilds_, [name = ToLower(name), except](const auto& each) {
    return each.key != except && ToLower(each.value.guildName) == name;
  });
}

bool GuildManagerOnline::IsTagTaken(std::string_view tag, int32_t except) const {
  return ReadsAsModerator(tag) ||
         std::ranges::any_of(*guilds_, [lower = ToLower(tag), except](const auto& each) {
           return each.key != except && ToLower(each.value.guildTag) == lower;
         });
}

GuildManagerOnline::Refusal GuildManagerOnline::ServerChangeName(int32_t leader, std::string_view newName) {
  const GuildData* guild = ServerGetPlayerGuild(leader);
  if (!guild) return L("GUILD_ERROR_NO_GUILD", "Filo yok.");
  if (ServerGetRank(*guild, leader) != GuildRank::Leader)
    return L("GUILD_ONLY_LEADER_CAN_CHANGE", "Sadece lider değiştirebilir.");
  const std::string name = CleanGuildName(newName);
  if (Utf16Length(name) < kShortestGuildName) return L("GUILD_NAME_MIN_LENGTH", "Filo adı en az 3 karakter.");
  if (name == guild->guildName) return {};
  if (IsNameTaken(name, guild->guildId)) return L("GUILD_NAME_TAKEN", "Bu filo adı kullanımda.");
  Change(*guild, [&](GuildData& kept) {
    AddLog(kept, *kept.GetMember(leader),
           FormatOrRaw(L("GUILD_LOG_NAME_CHANGED", "Filo adı değişti: {0} → {1}"), kept.guildName, name));
    kept.guildName = name;
  });
  return {};
}

GuildManagerOnline::Refusal GuildManagerOnline::ServerChangeTag(int32_t leader, std::string_view newTag) {
  const GuildData* guild = ServerGetPlayerGuild(leader);
  if (!guild) return L("GUILD_ERROR_NO_GUILD", "Filo yok.");
  if (ServerGetRank(*guild, leader) != GuildRank::Leader)
    return L("GUILD_ONLY_LEADER_CAN_CHANGE", "Sadece lider değiştirebilir.");
  const std::string tag = CleanGuildTag(newTag), before = guild->guildTag;
  if (Utf16Length(tag) < kShortestGuildTag) return L("GUILD_ERROR_TAG_TOO_SHORT", "Tag en az 2 karakter.");
  if (tag == before) return {};
  if (IsTagTaken(tag, guild->guildId)) return L("GUILD_TAG_TAKEN", "Bu tag kullanımda.");
  PlayerSaveUtility::SaveTogether([&] {
    EndFriendshipsWith(tag, guild->guildId);
    Change(*guild, [&tag](GuildData& kept) { kept.guildTag = tag; });
    if (auto* islands = IslandManager::Instance())
      islands->ServerRefreshOwnerTagForGuild(guild->guildId, tag);
  });
  const auto callsHimFriend = [&before](const auto& each) {
    return std::ranges::count(each.value.friendTags, before) > 0;
  };
  if (std::ranges::any_of(*guilds_, callsHimFriend)) {
    constexpr int kMany = 20;  // only who wants to fill the memory gives up so many
    const auto isOwn = [guild](const auto& each) { return each.second == guild->guildId; };
    if (std::ranges::count_if(formerTags_, isOwn) == kMany) std::erase_if(formerTags_, isOwn);
    formerTags_[before] = guild->guildId;
  }
  for (const std::string& each : {before, tag}) ShowFriendsOf(each);
  return {};
}

// ---- Friends and enemies

// To be allied takes both, so what one guild calls another is news for the other.
void GuildManagerOnline::ShowFriendsOf(std::string_view tag) {
  constexpr double kPatience = 0.2;
  if (changedTags_.empty()) {
    After(kPatience, [this] {
      const auto changed = std::exchange(changedTags_, {});
      for (const auto& [id, guild] : *guilds_) {
        if (std::ranges::any_of(guild.friendTags, [&](const auto& each) { return changed.contains(each); }))
          ServerRefreshOnlineGuildMembers(id);
      }
    });
  }
  changedTags_.emplace(tag);
}

void GuildManagerOnline::EndFriendshipsWith(std::string_view tag, int32_t guildId) {
  if (const auto former = formerTags_.extract(std::string(tag)); former && former.mapped() == guildId) return;
  const auto isIt = [tag](std::string_view each) { return EqualIgnoreCase(Trim(each), tag); };
  for (const auto& [id, guild] : *guilds_) {
    if (std::ranges::any_of(guild.friendTags, isIt))
      Change(guild, [&](GuildData& kept) { std::erase_if(kept.friendTags, isIt); });
  }
}

GuildManagerOnline::Refusal GuildManagerOnline::ServerSetRelation(int32_t officer, std::string_view tag,
                                                                  bool isFriend) {
  const GuildData* guild = ServerGetPlayerGuild(officer);
  if (!guild) return L("GUILD_ERROR_NO_GUILD", "Filo yok.");
  if (ServerGetRank(*guild, officer) < GuildRank::Officer)
    return L("GUILD_ERROR_NO_PERMISSION", "Yetki yok.");
  // The oldest guilds may have tags that nobody could choose today.
  std::string other = ToUpper(Trim(tag));
  if (!IsTagTaken(other)) other = CleanGuildTag(tag);
  if (Utf16Length(other) < kShortestGuildTag) return L("GUILD_TAG_EMPTY_SHORT", "Tag boş.");
  if (other == guild->guildTag)
    return HudUi::Pack("Kendi filonu dost/düşman listesine ekleyemezsin.",
                       "You cannot add your own fleet as friend or enemy.");
  const std::vector<std::string>& list = isFriend ? guild->friendTags : guild->enemyTags;
  if (list.size() >= MaxRelationsPerList && std::ranges::find(list, other) == list.end())
    return HudUi::Pack("Liste dolu.", "The list is full.");
  Change(*guild, [&](GuildData& kept) {
    std::erase(kept.friendTags, other);
    std::erase(kept.enemyTags, other);
    (isFriend ? kept.friendTags : kept.enemyTags).push_back(other);
  });
  ShowFriendsOf(guild->guildTag);
  return {};
}

GuildManagerOnline::Refusal GuildManagerOnline::ServerRemoveRelation(int32_t officer, std::string_view tag) {
  const GuildData* guild = ServerGetPlayerGuild(officer);
  if (!guild) return L("GUILD_ERROR_NO_GUILD", "Filo yok.");
  if (ServerGetRank(*guild, officer) < GuildRank::Officer)
    return L("GUILD_ERROR_NO_PERMISSION", "Yetki yok.");
  Change(*guild, [tag](GuildData& kept) {
    for (const std::string& other : {ToUpper(Trim(tag)), CleanGuildTag(tag)}) {
      std::erase(kept.friendTags, other);
      std::erase(kept.enemyTags, other);
    }
  });
  ShowFriendsOf(guild->guildTag);
  return {};
}
