// A captain's pirates. Those on board fight when ships are boarded, and die of it.
#pragma once

#include "game/economy/EquipmentDepot.h"

class PlayerPirateInventoryOnline : public EquipmentDepot {
 public:
  Counts depotPirates{this};
  Counts equippedPirates{this};

  PlayerPirateInventoryOnline() : EquipmentDepot(kSaved, depotPirates, equippedPirates) {}

  bool ServerAddPirateToDepot(std::string_view pirateId, int32_t amount, Caller caller = Caller::Here()) {
    return ServerAdd(pirateId, amount, caller);
  }

  // Of all on board.
  int64_t BoardingPower() const;
  // That share of each kind on board, rounded up. Returns how many died.
  int32_t ServerKillEquipped(float share);

  static Shelf ShelfAshore(int32_t accountId, const Goods& goods);

  int32_t MostEquipped() const override;

 private:
  static constexpr Kind kSaved = {"pirate", "PirateDepot", "PirateEquipped"};

  const std::string* NameOf(std::string_view pirateId) const override;
  int64_t PowerOf(std::string_view pirateId) const override;
};
