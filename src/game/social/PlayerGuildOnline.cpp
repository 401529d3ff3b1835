#include "game/social/PlayerGuildOnline.h"

#include "engine/Object.h"
#include "engine/ProgramLocal.h"

bool PlayerGuildOnline::AreFleetMates(const Object& shipA, const Object& shipB) {
  const auto* a = shipA.Get<PlayerGuildOnline>();
  const auto* b = shipB.Get<PlayerGuildOnline>();
  return a && b && a->guildId > 0 && a->guildId == b->guildId;
}

Event<const std::vector<int32_t>&, const std::vector<std::string>&>& PlayerGuildOnline::IslandOwnersSeen() {
  static const ProgramLocal<Event<const std::vector<int32_t>&, const std::vector<std::string>&>> seen;
  return *seen;
}

void PlayerGuildOnline::CmdRequestWorldMapOwners() {
  ToOwner<&PlayerGuildOnline::TargetReceiveWorldMapOwners>(std::vector<int32_t>{},
                                                           std::vector<std::string>{});
}

void PlayerGuildOnline::TargetReceiveWorldMapOwners(std::vector<int32_t> islandIds,
                                                    std::vector<std::string> ownerTags) {
  IslandOwnersSeen().Raise(islandIds, ownerTags);
}
