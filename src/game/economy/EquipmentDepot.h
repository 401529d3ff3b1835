// What a captain owns of one kind of equipment. Some of it waits in the depot, some is on the ship, and never
// more than fits. Every change is saved at once. A kind says what it is called, how much fits and what is
// stronger.
#pragma once

#include <string>
#include <string_view>

#include "base/Caller.h"
#include "common/saving/PlayerModule.h"

class EquipmentDepot : public PlayerModule {
 public:
  using Counts = SyncedMap<std::string, int32_t>;  // by id; what reaches 0 is gone

  bool OwnsAny() const { return depot_.Size() + equipped_.Size() > 0; }
  bool IsForOwnerOnly() const override { return true; }

 protected:
  struct Kind {
    std::string_view type;  // in the activity trail
    std::string_view depotCategory, equippedCategory;
  };
  EquipmentDepot(Kind kind, Counts& depot, Counts& equipped)
      : kind_(kind), depot_(depot), equipped_(equipped) {}

  virtual int32_t MostEquipped() const = 0;
  virtual const std::string* NameOf(std::string_view id) const = 0;  // null for an unknown id
  virtual int64_t PowerOf(std::string_view id) const = 0;
  // Before the save, whenever other things are on the ship than before.
  virtual void OnEquippedChanged() {}

  // False, and nothing changes, without a known id and an amount.
  bool ServerAdd(std::string_view id, int32_t amount, Caller caller);
  // Fills what is free. What is on the ship stays, even if the depot has better.
  void ServerEquipStrongest();
  // What is more than fits goes back to the depot.
  void ServerTakeBackExcess();

  void Load(int32_t accountId) override;
  void Save(int32_t accountId) override;

 private:
  int64_t TotalEquipped() const;
  static void Move(Counts& from, Counts& to, const std::string& id, int32_t amount);

  Kind kind_;
  Counts& depot_;
  Counts& equipped_;
};
