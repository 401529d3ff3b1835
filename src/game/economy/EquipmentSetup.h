// One saved setup of a captain's ship, as the account keeps it.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "base/Json.h"

struct EquipmentCount {
  std::string id;
  int32_t count = 0;
};
JSON_RECORD(EquipmentCount, id, count)

struct EquipmentSetup {
  int32_t version = 2;  // 1 had neither ammunition nor harpoon
  std::vector<EquipmentCount> cannons, sails, pirates;
  std::string ammoId, harpoonId;  // empty for no choice
  std::string displayName;
  int32_t role = 0;  // hunting, fighting captains, range, crafting
  bool hasTrophyLayout = false;
  std::vector<std::string> trophies;
};
JSON_RECORD(EquipmentSetup, version, cannons, sails, pirates, ammoId, harpoonId, displayName, role,
            hasTrophyLayout, trophies)
