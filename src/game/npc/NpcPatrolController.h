// Keeps an NPC ship sailing: to some far place on its map, a short rest, then to another. Fights hold it up.
#pragma once

#include "engine/Routine.h"
#include "net/NetworkComponent.h"

class NpcPatrolController : public NetworkComponent {
 public:
  // ---- The designers' settings. In units
  float minDistance = 15, maxDistance = 40;
  float edgePadding = 10;  // from the edges of the map
  float waitAfterReach = 2;
  float distanceFromHarbor = 0;  // it comes no nearer

  // From where a ship that sees so far leaves alone who casts off from the harbour.
  static float OutOfSightOfHarbor(float detectionRange);

  // Server: lies still for so many seconds from now, whatever was said before.
  void ServerPausePatrol(double seconds);
  Vec2 GetFarTarget() const;

  void OnServerStart() override;

 private:
  Routine PatrolLoop();
  bool IsPaused() const;
  // Open water, and the way there leaves the harbour alone.
  bool MayGoTo(Vec2 target) const;

  double pauseUntilTime_ = 0;  // network time
};
