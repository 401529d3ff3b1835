// Whom guns fire at that no captain commands: those of NPC ships and of islands' towers.
#pragma once

#include <functional>

class Component;
class DamageShareOwners;
class PlayerStatsOnline;

struct Lookout {
  const Component& post;
  float attackRange;
  float detectionRange;  // whom they notice by themselves; whom they fight they see as far as they shoot
  // Who has hit them is in reach as far as the longest guns shoot. Null for guns that do not answer those.
  const DamageShareOwners* hitters = nullptr;

  bool Sees(const PlayerStatsOnline& captain) const;
  bool Reaches(const PlayerStatsOnline& captain) const;
  // Of those whom `isTarget` allows, the nearest in reach, else the nearest: whom they cannot reach must not
  // keep them from firing at the others. Null without any.
  PlayerStatsOnline* Choose(const std::function<bool(const PlayerStatsOnline&)>& isTarget) const;

 private:
  bool WasHitBy(const PlayerStatsOnline& captain) const;
  float Away(const Component& other) const;
};
