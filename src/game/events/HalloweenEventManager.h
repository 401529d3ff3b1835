// Halloween. Every few hours pumpkins come to some maps; who sinks one wins a piece of the puzzle
// (PlayerEventPuzzleOnline). And the hunts' admirals call their crews when they are badly hurt.
#pragma once

#include <string>
#include <vector>

#include "net/NetworkComponent.h"

struct HalloweenEventDefinition;
struct MinionRule;
class NpcIdentityOnline;
class RoamingShipEventManager;

class HalloweenEventManager : public NetworkComponent {
 public:
  Synced<bool> eventActive{this};
  Synced<int32_t> rewardSpecialSkinId{this};  // the puzzle's; 0 while operators have not set it

  // Null where there is no sea.
  static HalloweenEventManager* Instance();
  static const HalloweenEventDefinition& Definition();
  // For the play screen: players' own clocks may be wrong.
  double SecondsToNextPumpkin() const;

  // ---- Server
  // Takes over what operators have set among the designers' settings. Ships at sea stay.
  void ServerRefresh();
  // A round of them beside those that come by the hour. Returns their maps.
  std::vector<std::string> ServerSpawnPumpkins();
  // Those that are afloat.
  std::vector<NpcIdentityOnline*> GetMinions(const NpcIdentityOnline& admiral) const;

  void OnServerStart() override;

 private:
  void ServerTellNextPumpkin();
  void OnNpcDied(NpcIdentityOnline& npc, NetworkIdentity* killer, bool forRestart);

  // ---- HalloweenEventManager.Minions.cpp
  struct Crew {
    Ref<NpcIdentityOnline> admiral;
    std::vector<Ref<NpcIdentityOnline>> minions;
  };
  void OnNpcDamaged(NpcIdentityOnline& npc, int32_t hpBefore);
  void ServerSpawnMinions(NpcIdentityOnline& admiral, const MinionRule& rule);
  void DismissCrewOf(const NpcIdentityOnline& admiral);
  std::vector<Crew>::const_iterator FindCrew(const NpcIdentityOnline& admiral) const;

  Synced<double> nextPumpkin_{this};  // network time
  Ref<RoamingShipEventManager> pumpkins_;
  std::vector<Crew> crews_;  // of admirals that have called them: each does so once
};
