#include "common/maps/PlayerMapRegistry.h"

#include <algorithm>
#include <map>

#include "engine/ProgramLocal.h"

namespace {

using Players = std::vector<MapLocationOnline*>;
const ProgramLocal<std::map<std::pair<int32_t, int32_t>, Players>> byMap;

}  // namespace

const Players& PlayerMapRegistry::GetPlayersOnMap(int32_t mapNumber, int32_t mapLayer) {
  return (*byMap)[{mapNumber, mapLayer}];
}

void PlayerMapRegistry::Register(MapLocationOnline& player, int32_t mapNumber, int32_t mapLayer) {
  Players& players = (*byMap)[{mapNumber, mapLayer}];
  if (std::find(players.begin(), players.end(), &player) == players.end()) players.push_back(&player);
}

void PlayerMapRegistry::Unregister(MapLocationOnline& player, int32_t mapNumber, int32_t mapLayer) {
  std::erase((*byMap)[{mapNumber, mapLayer}], &player);
}
