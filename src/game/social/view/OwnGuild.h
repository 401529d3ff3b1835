// What the pages of the guild window ask of the captain's own guild.
#pragma once

#include <utility>

#include "common/localization/LocalizationManager.h"
#include "common/maps/OwnShip.h"
#include "common/windows/KitWindow.h"
#include "game/social/PlayerGuildOnline.h"

// Nothing without a ship.
template <auto Command, class... Arguments>
void AskGuild(Arguments&&... arguments) {
  if (auto* own = OfOwnShip<PlayerGuildOnline>())
    own->ToServer<Command>(std::forward<Arguments>(arguments)...);
}

inline GuildRank OwnGuildRank() {
  const auto* own = OfOwnShip<PlayerGuildOnline>();
  return own ? own->guildRank.Get() : GuildRank::Member;
}

// Somebody waits for this officer's answer.
inline bool HasGuildApplications() {
  const auto* books = OfOwnShip<PlayerGuildBooksOnline>();
  return books && books->applicationCount > 0;
}

inline std::string GuildRankName(GuildRank rank) {
  switch (rank) {
    case GuildRank::Leader:
      return LocalizationManager::L("GUILD_RANK_LEADER", "Lider");
    case GuildRank::Officer:
      return LocalizationManager::L("GUILD_RANK_OFFICER", "Yardımcı");
    case GuildRank::Member:
      break;
  }
  return LocalizationManager::L("GUILD_RANK_MEMBER", "Üye");
}

// Room for a list on a card as high as the page, below a heading.
inline UiRect& AddListCard(UiRect& page, std::string_view turkish, std::string_view english, float x,
                           float width) {
  UiRect& card = KitWindow::Box(UiKit::Img(std::string(english), page, "card").rect(), x, 0, width, 0);
  KitWindow::Section(card, turkish, english, 14, 8, -14);
  return KitWindow::Box(UiKit::Img("Well", card, "well").rect(), 8, 32, -8, -8);
}
