// Whether one captain may fire at another: the same answer for the aim, the shot and the damage.
#pragma once

class Object;

struct PvpRules {
  // On the maps of war, and in a duel on all others. Where the victim lies counts.
  static bool MayFight(const Object& captain, const Object& victim);
};
