// What one captain may learn of another's ship, as it travels to the client that asked. The order of the
// members is the order on the wire.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "base/OrderedMap.h"

struct CaptainProfileData {
  std::string name, guildTag, skinName, ammoId;
  int32_t accountId = 0, level = 0, eliteLevel = 0, maxHp = 0, maxCannons = 0;
  int64_t attack = 0;  // of a full volley
  float bestRange = 0, worstRange = 0, bestReload = 0, worstReload = 0;
  bool gunner = false;
  float castleDamage = 0, mapDamage = 0;  // percent
  std::vector<std::string> cannonIds, sailIds, pirateIds;
  std::vector<int32_t> cannonCounts, sailCounts, pirateCounts;  // in the order of their ids
};

// Equipment as a profile lists it: at most 64 kinds.
struct EquipmentList {
  std::vector<std::string> ids;
  std::vector<int32_t> counts;
};
EquipmentList ListEquipment(const OrderedMap<std::string, int32_t>& equipment);
