// Duels between two captains. Nobody can challenge another one yet, so no two ships are ever in one.
#pragma once

#include <cstdint>

class Object;

struct DuelManager {
  // They may fight on any map, and nobody else profits from it.
  static bool AreDueling(const Object&, const Object&) { return false; }
  // In a duel without losses the last hit leaves its victim afloat.
  static int32_t ServerClampLosslessDamage(const Object& /*victim*/, const Object* /*attacker*/,
                                           int32_t amount) {
    return amount;
  }
  static void ServerAfterDamage(Object& /*victim*/, Object* /*attacker*/, int32_t /*hpLost*/) {}
  // Whether the kill was the end of their duel.
  static bool ServerOnDuelKill(Object& /*killer*/, Object& /*victim*/) { return false; }
};
