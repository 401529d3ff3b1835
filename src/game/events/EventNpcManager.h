// The hunts: when captains have sunk enough of certain ships on a map, an admiral comes to where the last one
// went down, and the count begins again.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "common/content/EventDefinitions.h"
#include "net/NetworkComponent.h"

class MapLocationOnline;
class NpcIdentityOnline;

class EventNpcManager : public NetworkComponent {
 public:
  // By map, "0/0": how many ships are still to be sunk, and 0 while the admiral is there. Only hunts that
  // captains are to see.
  SyncedMap<std::string, int32_t> shown{this};

  static EventNpcManager* Instance();

  // Server: every map begins anew. After a change of the designers' list.
  void ServerResetCounters();

  void OnServerStart() override;

 private:
  struct MapState {
    int32_t remainingKills = 0;
    std::vector<Ref<NpcIdentityOnline>> admirals;  // afloat
  };
  static const HuntEventDefinition* FindDef(const MapLocationOnline& location);
  MapState& StateOf(const HuntEventDefinition& hunt, const std::string& map);
  void OnNpcDied(NpcIdentityOnline& npc);
  void CountKill(const HuntEventDefinition& hunt, MapState& state, const NpcIdentityOnline& sunk);
  void Show(const HuntEventDefinition& hunt, const std::string& map);

  std::map<std::string, MapState> stateByMap_;
};
