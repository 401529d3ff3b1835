#include "game/social/PlayerGuildOnline.h"

#include "engine/Scene.h"
#include "game/travel/view/WorldMapUI.h"

bool PlayerGuildOnline::AreFleetMates(const Object& shipA, const Object& shipB) {
  const auto* a = shipA.Get<PlayerGuildOnline>();
  const auto* b = shipB.Get<PlayerGuildOnline>();
  return a && b && a->guildId > 0 && a->guildId == b->guildId;
}

void PlayerGuildOnline::CmdRequestWorldMapOwners() {
  ToOwner<&PlayerGuildOnline::TargetReceiveWorldMapOwners>(std::vector<int32_t>{},
                                                           std::vector<std::string>{});
}

void PlayerGuildOnline::TargetReceiveWorldMapOwners(std::vector<int32_t> islandIds,
                                                    std::vector<std::string> ownerTags) {
  if (auto* map = scene().First<WorldMapUI>(Object::Which::All)) map->ReceiveOwnerTags(islandIds, ownerTags);
}
