// Who has done how much damage to one enemy. The damage belongs to captains, not to ships: who logs out in a
// long fight and comes back with a new ship keeps what the old one has done.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/Ref.h"

class NetworkIdentity;

class DamageShareOwners {
 public:
  struct Share {
    Ref<NetworkIdentity> ship;
    int32_t accountId = 0;  // 0 for who has none
    std::string name;       // as it was at the first hit
    int64_t damage = 0;
  };

  void Record(NetworkIdentity& attacker, int32_t damage);
  void Clear() { shares_.clear(); }
  bool IsEmpty() const { return shares_.empty(); }
  bool Has(const NetworkIdentity& ship) const;
  // In the order of their first hits. Those ashore have no ship.
  std::vector<Share> All();
  // Of those whose ships are in the world now.
  std::vector<Share> Present();
  // Who has done the most, the first of equals; null without anybody.
  NetworkIdentity* Top();

 private:
  Share* Find(const NetworkIdentity& ship);
  void GiveToPresentShips();

  std::vector<Share> shares_;
};
