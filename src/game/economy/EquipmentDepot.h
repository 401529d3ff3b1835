// What a captain owns of one kind of equipment: cannons, sails or pirates. Some of it waits in the depot,
// some is on the ship, and never more than fits. Every change is saved at once. A kind says what it is
// called, how much fits and what is stronger.
//
// A window asks any of them in the same way: cannons->ToServer<&EquipmentDepot::CmdEquip>(id, 5).
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/Caller.h"
#include "common/saving/PlayerModule.h"

struct EquipmentCount;
struct Goods;
struct Shelf;

class EquipmentDepot : public PlayerModule {
 public:
  using Counts = SyncedMap<std::string, int32_t>;      // by id; what reaches 0 is gone
  static constexpr int32_t MostOfAKind = 100'000'000;  // what the save store keeps

  bool OwnsAny() const { return depot_.Size() + equipped_.Size() > 0; }
  // In the depot and on the ship.
  int64_t OwnedOf(const std::string& id) const;
  int64_t TotalEquipped() const;
  virtual int32_t MostEquipped() const = 0;
  // Something in the depot is stronger than something on board …
  bool HasStronger() const;
  // … and the ship is full: it comes on board only when there is room for it.
  bool KeepsBackStronger() const { return TotalEquipped() >= MostEquipped() && HasStronger(); }
  // The ship is full, and nothing on board is weaker than one of these: it could only lie in the depot.
  bool HasNoUseFor(std::string_view id) const;

  // ---- For saved setups: exactly that on the ship, and the rest in the depot
  std::vector<EquipmentCount> Equipped() const;
  bool CanEquipExactly(const std::vector<EquipmentCount>& wanted) const;
  void ServerEquipExactly(const std::vector<EquipmentCount>& wanted);

  // ---- Orders of the owner, not in a fight. They do as much as there is and as fits, and refuse the rest
  // without a word
  void CmdEquip(std::string id, int32_t amount);
  void CmdUnequip(std::string id, int32_t amount);
  void CmdUnequipAll();
  // Fills what is free. What is on the ship stays, even if the depot has better.
  void CmdEquipStrongest();
  void CmdDiscard(std::string id, int32_t amount);  // from the depot, for good

  // What there is room for, at sea and ashore. For Delivery.
  Shelf ShelfFor(const Goods& goods);

  bool IsForOwnerOnly() const override { return true; }

 protected:
  struct Kind {
    std::string_view type;  // in the activity trail
    std::string_view depotCategory, equippedCategory;
  };
  EquipmentDepot(Kind kind, Counts& depot, Counts& equipped)
      : kind_(kind), depot_(depot), equipped_(equipped) {}

  static Shelf ShelfAshore(int32_t accountId, const Goods& goods, const Kind& kind);

  virtual const std::string* NameOf(std::string_view id) const = 0;  // null for an unknown id
  virtual int64_t PowerOf(std::string_view id) const = 0;
  // Before the save, whenever other things are on the ship than before.
  virtual void OnEquippedChanged() {}

  // False, and nothing changes, without a known id and an amount.
  bool ServerAdd(std::string_view id, int32_t amount, Caller caller);
  // As much as the depot has; false when that is nothing.
  bool ServerRemove(std::string_view id, int32_t amount, Caller caller);
  void ServerEquipStrongest();
  // What is more than fits goes back to the depot, the weakest first. Says how much that was.
  int64_t ServerTakeBackExcess();

  void Load(int32_t accountId) override;
  void Save(int32_t accountId) override;

 private:
  int64_t WeakestEquipped() const;
  std::vector<std::string> WeakestFirst(const Counts& counts) const;
  bool MayChange() const;
  void ServerChanged();
  static void Move(Counts& from, Counts& to, const std::string& id, int64_t most);

  Kind kind_;
  Counts& depot_;
  Counts& equipped_;
};
