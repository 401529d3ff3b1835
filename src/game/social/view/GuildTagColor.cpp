#include "game/social/view/GuildTagColor.h"

#include <algorithm>

#include "base/Color.h"
#include "common/maps/OwnShip.h"
#include "game/social/PlayerGuildOnline.h"

Color GuildTagColor(const std::string& tag) {
  constexpr Color kNormal = {1, 0.85f, 0, 1}, kEnemy = {1, 0, 0, 1}, kFriend = {0, 1, 0, 1};
  const auto* own = OfOwnShip<PlayerGuildOnline>();
  const auto* books = OfOwnShip<PlayerGuildBooksOnline>();
  if (!own || !books || own->guildId < 1 || own->guildTag.Get() == tag) return kNormal;
  const auto names = [&tag](const std::vector<std::string>& list) {
    return std::ranges::count(list, tag) > 0;
  };
  return names(books->enemyTags) ? kEnemy : names(books->friendTags) ? kFriend : kNormal;
}
