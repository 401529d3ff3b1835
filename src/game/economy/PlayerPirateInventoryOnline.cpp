#include "game/economy/PlayerPirateInventoryOnline.h"

#include <algorithm>
#include <cmath>

#include "common/content/Catalogue.h"
#include "common/content/Databases.h"
#include "common/content/PirateDefinition.h"
#include "common/content/PlayerShipTemplate.h"
#include "game/economy/Shelf.h"

int32_t PlayerPirateInventoryOnline::MostEquipped() const {
  return ContentOf<PlayerShipTemplate>().maxEquippedPirates;
}

Shelf PlayerPirateInventoryOnline::ShelfAshore(int32_t accountId, const Goods& goods) {
  return EquipmentDepot::ShelfAshore(accountId, goods, kSaved);
}

const std::string* PlayerPirateInventoryOnline::NameOf(std::string_view pirateId) const {
  const PirateDefinition* pirate = PirateDatabase::GetPirate(pirateId);
  return pirate ? &pirate->displayName : nullptr;
}

int64_t PlayerPirateInventoryOnline::PowerOf(std::string_view pirateId) const {
  const PirateDefinition* pirate = PirateDatabase::GetPirate(pirateId);
  return pirate ? pirate->boardingPower : 0;
}

int64_t PlayerPirateInventoryOnline::BoardingPower() const {
  int64_t power = 0;
  for (const auto& [id, count] : equippedPirates) power += PowerOf(id) * count;
  return power;
}

int32_t PlayerPirateInventoryOnline::ServerKillEquipped(float share) {
  if (share <= 0) return 0;
  int32_t dead = 0;
  const OrderedMap<std::string, int32_t> before = equippedPirates.Get();
  for (const auto& [id, count] : before) {
    const auto killed = static_cast<int32_t>(
        share >= 1 ? count
                   : std::min(std::ceil(share * static_cast<float>(count)), static_cast<float>(count)));
    dead += killed;
    if (killed < count)
      equippedPirates.Set(id, count - killed);
    else
      equippedPirates.Remove(id);
  }
  ServerSave();
  return dead;
}
