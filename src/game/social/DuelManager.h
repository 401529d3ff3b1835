// Duels between two captains, with or without losses, for nothing or for a stake. Fights ask here who is in
// one; the questions without "Server" are answered on clients too.
#pragma once

#include <cstdint>

class Connection;
class Object;
struct DuelRequestMsg;

struct DuelManager {
  // They may fight on any map, and nobody else profits from it.
  static bool AreDueling(const Object& shipA, const Object& shipB);
  static bool InDuel(int32_t accountId);
  // In a duel without losses the last hit leaves its victim afloat.
  static int32_t ServerClampLosslessDamage(const Object& victim, const Object* attacker, int32_t amount);
  static void ServerAfterDamage(Object& victim, Object* attacker, int32_t hpLost);
  // Whether the kill was the end of their duel.
  static bool ServerOnDuelKill(Object& killer, Object& victim);

  static void ServerReset();
  static void OnRequest(Connection& connection, const DuelRequestMsg& request);
  static void ServerOnLogin(int32_t accountId);
};
