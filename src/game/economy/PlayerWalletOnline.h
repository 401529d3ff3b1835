// A captain's money: the only place where an online account's balances are changed. Each change is saved at
// once and leaves a line in the activity trail, with who caused it.
#pragma once

#include "base/Caller.h"
#include "common/saving/PlayerModule.h"

class PlayerWalletOnline : public PlayerModule {
 public:
  Synced<int64_t> gold{this};
  Synced<int64_t> pearl{this};
  Synced<int32_t> mojo{this};
  Synced<int64_t> coin{this};  // the one that is bought with real money

  // Nothing below 1. A balance that would not fit ends at the greatest that does.
  void ServerAddGold(int64_t amount, Caller caller = Caller::Here());
  void ServerAddPearl(int64_t amount, Caller caller = Caller::Here());
  // False, and nothing changes, for less than 1 and for more than there is.
  bool ServerSpendGold(int64_t amount, Caller caller = Caller::Here());
  // A negative balance becomes 0.
  void ServerSetCurrencies(int64_t newGold, int64_t newPearl, Caller caller = Caller::Here());

  // To the captain: what an enemy has paid. The name is that of the data.
  void TargetShowNpcReward(std::string npcName, int64_t paidGold, int64_t paidPearl, int32_t xp);

  bool IsForOwnerOnly() const override { return true; }

 private:
  void Load(int32_t accountId) override;
  void Save(int32_t accountId) override;
};
