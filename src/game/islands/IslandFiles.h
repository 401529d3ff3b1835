// The two files in which the islands outlive a restart: who owns which, and what stands in each place for a
// tower. A line for each, with tabs between its fields.
#pragma once

#include <string>
#include <vector>

#include "base/OrderedMap.h"
#include "game/islands/IslandRecords.h"

// By island.
using IslandOwners = OrderedMap<int32_t, IslandOwner>;
using IslandSlots = OrderedMap<int32_t, std::vector<IslandSlotData>>;

struct IslandFiles {
  static constexpr const char *OwnerFile = "islands/island_owners.dat",
                              *SlotFile = "islands/island_slots.dat";

  static IslandOwners ReadOwners(const std::string& text);
  static std::string WriteOwners(const IslandOwners& owners);
  static IslandSlots ReadSlots(const std::string& text);
  static std::string WriteSlots(const IslandSlots& slots);
};
