// A captain's sails. Those on the ship make it faster.
#pragma once

#include "game/economy/EquipmentDepot.h"

class PlayerShipInventoryOnline : public EquipmentDepot {
 public:
  Counts depotSails{this};
  Counts equippedSails{this};

  PlayerShipInventoryOnline() : EquipmentDepot(kSaved, depotSails, equippedSails) {}

  bool ServerAddSail(std::string_view sailId, int32_t amount, Caller caller = Caller::Here()) {
    return ServerAdd(sailId, amount, caller);
  }
  // From the depot, as many as there are; false for none.
  bool ServerRemoveSail(std::string_view sailId, int32_t amount, Caller caller = Caller::Here()) {
    return ServerRemove(sailId, amount, caller);
  }
  void ServerAutoEquipStrongestSails() { ServerEquipStrongest(); }

  static Shelf ShelfAshore(int32_t accountId, const Goods& goods);

  int32_t MostEquipped() const override;

 private:
  static constexpr Kind kSaved = {"sail", "SailDepot", "SailEquipped"};

  const std::string* NameOf(std::string_view sailId) const override;
  int64_t PowerOf(std::string_view sailId) const override;
  void OnEquippedChanged() override;
  void Load(int32_t accountId) override;
};
