// A captain's ammunition, and the kind that the ship fires.
#pragma once

#include "base/Caller.h"
#include "common/saving/PlayerModule.h"

struct AmmoDefinition;
struct Goods;
struct Shelf;

class PlayerAmmoInventoryOnline : public PlayerModule {
 public:
  Synced<std::string> selectedAmmoId{this};
  SyncedMap<std::string, int32_t> ammoAmounts{this};  // what reaches 0 is gone

  int32_t maxAmmoPerType = 100'000'000;

  int32_t GetAmmoAmount(std::string_view ammoId) const;
  // Null when the ship has none that it could fire.
  const AmmoDefinition* GetSelectedAmmo() const;
  // Only what is aboard.
  bool CanSelectAmmo(const std::string& ammoId) const;
  void CmdSelectAmmo(std::string ammoId) { ServerSelectAmmo(ammoId); }
  bool ServerSelectAmmo(const std::string& ammoId);

  // False, and nothing changes, without a known id and an amount. What is more than fits is lost.
  bool ServerAddAmmo(std::string_view ammoId, int32_t amount, Caller caller = Caller::Here());
  // As much as there is; returns how much that was.
  int32_t ServerRemoveAmmo(std::string_view ammoId, int64_t amount, Caller caller = Caller::Here());
  // For a volley: all of it or nothing. Leaves no line in the trail.
  bool ServerConsumeAmmo(const std::string& ammoId, int32_t amount);

  // What there is room for, at sea and ashore. For Delivery.
  Shelf ShelfFor(const Goods& goods);
  static Shelf ShelfAshore(int32_t accountId, const Goods& goods);

  bool IsForOwnerOnly() const override { return true; }
  // Every ship starts with what the designers give it.
  void OnServerStart() override;

 private:
  void Load(int32_t accountId) override;
  void Save(int32_t accountId) override;
  void Store(const std::string& ammoId, int32_t amount);
};
