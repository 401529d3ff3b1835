#include "game/islands/IslandFiles.h"

#include <algorithm>

#include "base/Format.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "common/saving/SavedText.h"

namespace {

int32_t IntOrZero(std::string_view field) {
  return ParseInt(field).value_or(0);
}

bool IsTrue(std::string_view field) {
  return EqualIgnoreCase(Trim(field), "true");
}

}  // namespace

// The first files had only the island and its guild, then the tag as well, then the tier before it.
IslandOwners IslandFiles::ReadOwners(const std::string& text) {
  IslandOwners owners;
  for (const auto& line : SavedText::Table(text, '\t', 5, 2)) {
    IslandOwner owner{.guildId = SavedText::Int(line[1])};
    if (line.size() > 2) owner.guildTag = Trim(line[line.size() == 3 ? 2 : 3]);
    if (line.size() > 3) owner.towerTier = std::max(0, IntOrZero(line[2]));
    if (line.size() > 4) owner.captureTimestamp = ParseInt64(line[4]).value_or(0);
    owners.Set(SavedText::Int(line[0]), std::move(owner));
  }
  return owners;
}

std::string IslandFiles::WriteOwners(const IslandOwners& owners) {
  std::string text;
  for (const auto& [island, owner] : owners) {
    text += Format("{0}\t{1}\t{2}\t{3}\t{4}\n", island, owner.guildId, owner.towerTier, owner.guildTag,
                   owner.captureTimestamp);
  }
  return text;
}

IslandSlots IslandFiles::ReadSlots(const std::string& text) {
  IslandSlots slots;
  for (const auto& line : SavedText::Table(text, '\t', 7, 4)) {
    IslandSlotData slot{.slotIndex = SavedText::Int(line[1]),
                        .towerTier = IntOrZero(line[2]),
                        .currentHp = IntOrZero(line[3])};
    if (line.size() > 4) slot.isBuilding = IsTrue(line[4]);
    if (line.size() > 5) slot.buildFinishTime = ToWhole<int64_t>(ParseDouble(line[5]).value_or(0));
    if (line.size() > 6) slot.isRepairing = IsTrue(line[6]);
    auto& ofIsland = slots[SavedText::Int(line[0])];
    ofIsland.insert(std::ranges::upper_bound(ofIsland, slot.slotIndex, {}, &IslandSlotData::slotIndex), slot);
  }
  return slots;
}

std::string IslandFiles::WriteSlots(const IslandSlots& slots) {
  std::string text;
  for (const auto& [island, ofIsland] : slots) {
    for (const IslandSlotData& slot : ofIsland) {
      text += Format("{0}\t{1}\t{2}\t{3}\t{4}\t{5}\t{6}\n", island, slot.slotIndex, slot.towerTier,
                     slot.currentHp, slot.isBuilding, slot.buildFinishTime, slot.isRepairing);
    }
  }
  return text;
}
