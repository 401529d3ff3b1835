#include "game/economy/PlayerShipInventoryOnline.h"

#include "base/Numbers.h"
#include "common/content/Catalogue.h"
#include "common/content/Databases.h"
#include "common/content/PlayerShipTemplate.h"
#include "common/content/SailDefinition.h"
#include "common/maps/ShipMovement.h"
#include "engine/Object.h"
#include "game/economy/Shelf.h"

int32_t PlayerShipInventoryOnline::MostEquipped() const {
  return ContentOf<PlayerShipTemplate>().maxEquippedSails;
}

Shelf PlayerShipInventoryOnline::ShelfAshore(int32_t accountId, const Goods& goods) {
  return EquipmentDepot::ShelfAshore(accountId, goods, kSaved);
}

const std::string* PlayerShipInventoryOnline::NameOf(std::string_view sailId) const {
  const SailDefinition* sail = SailDatabase::GetSail(sailId);
  return sail ? &sail->displayName : nullptr;
}

int64_t PlayerShipInventoryOnline::PowerOf(std::string_view sailId) const {
  const SailDefinition* sail = SailDatabase::GetSail(sailId);
  return sail ? RoundHalfEven(sail->flatSpeedBonus * 100) : 0;
}

void PlayerShipInventoryOnline::Load(int32_t accountId) {
  EquipmentDepot::Load(accountId);
  ServerTakeBackExcess();
  OnEquippedChanged();
}

void PlayerShipInventoryOnline::OnEquippedChanged() {
  auto* movement = Sibling<ShipMovement>();
  if (!movement) return;
  float sum = 0;
  for (const auto& [id, count] : equippedSails) {
    if (const SailDefinition* sail = SailDatabase::GetSail(id))
      sum += sail->flatSpeedBonus * static_cast<float>(count);
  }
  movement->flatSpeedBonus = sum;
}
