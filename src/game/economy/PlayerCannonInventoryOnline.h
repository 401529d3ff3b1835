// A captain's cannons. Decks, blessings and castles make room for more of them on the ship.
#pragma once

#include "game/economy/EquipmentDepot.h"

class PlayerCannonInventoryOnline : public EquipmentDepot {
 public:
  Counts depotCannons{this};
  Counts equippedCannons{this};

  PlayerCannonInventoryOnline() : EquipmentDepot(kSaved, depotCannons, equippedCannons) {}

  int32_t CurrentMaxEquippedCannons() const;
  static int64_t GetCannonPower(std::string_view cannonId);
  // What a captain is told who has none on the ship.
  static std::string UnarmedAdvice();

  bool ServerAddCannonToDepot(std::string_view cannonId, int32_t amount, Caller caller = Caller::Here());
  // From the depot, as many as there are; false for none.
  bool ServerRemoveCannonFromDepot(std::string_view cannonId, int32_t amount,
                                   Caller caller = Caller::Here()) {
    return ServerRemove(cannonId, amount, caller);
  }
  void ServerAutoEquipStrongestCannons() { ServerEquipStrongest(); }
  // What no longer fits goes back to the depot, once everything that makes room for cannons is known. The
  // captain is told.
  void ServerEnforceCannonLimit();

  static Shelf ShelfAshore(int32_t accountId, const Goods& goods);

  int32_t MostEquipped() const override { return CurrentMaxEquippedCannons(); }

 private:
  static constexpr Kind kSaved = {"cannon", "CannonDepot", "CannonEquipped"};

  const std::string* NameOf(std::string_view cannonId) const override;
  int64_t PowerOf(std::string_view cannonId) const override { return GetCannonPower(cannonId); }
};
