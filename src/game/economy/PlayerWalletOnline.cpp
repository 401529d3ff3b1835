#include "game/economy/PlayerWalletOnline.h"

#include <algorithm>

#include "base/Numbers.h"
#include "common/content/NpcNames.h"
#include "common/saving/ActivityLog.h"
#include "common/saving/PlayerSaveUtility.h"
#include "common/windows/RewardMessageUI.h"
#include "engine/Scene.h"

void PlayerWalletOnline::ServerAddGold(int64_t amount, Caller caller) {
  if (amount < 1) return;
  ServerLoadFirst();
  ServerSetCurrencies(SaturatingAdd(gold.Get(), amount), pearl, caller);
}

void PlayerWalletOnline::ServerAddPearl(int64_t amount, Caller caller) {
  if (amount < 1) return;
  ServerLoadFirst();
  ServerSetCurrencies(gold, SaturatingAdd(pearl.Get(), amount), caller);
}

bool PlayerWalletOnline::ServerSpendGold(int64_t amount, Caller caller) {
  ServerLoadFirst();
  if (amount < 1 || amount > gold) return false;
  ServerSetCurrencies(gold - amount, pearl, caller);
  return true;
}

void PlayerWalletOnline::ServerSetCurrencies(int64_t newGold, int64_t newPearl, Caller caller) {
  const int64_t goldBefore = gold, pearlBefore = pearl;
  gold = std::max<int64_t>(newGold, 0);
  pearl = std::max<int64_t>(newPearl, 0);
  ServerSave();
  ActivityLog::Money(this, 0, "gold", gold - goldBefore, gold, caller);
  ActivityLog::Money(this, 0, "pearl", pearl - pearlBefore, pearl, caller);
}

void PlayerWalletOnline::TargetShowNpcReward(std::string npcName, int64_t paidGold, int64_t paidPearl,
                                             int32_t xp) {
  if (auto* notices = scene().First<RewardMessageUI>(Object::Which::All))
    notices->ShowNpcReward(NpcNames::Display(npcName), paidGold, paidPearl, xp);
}

void PlayerWalletOnline::Load(int32_t accountId) {
  gold = PlayerSaveUtility::LoadLong(accountId, "Wallet_Gold", gold);
  pearl = PlayerSaveUtility::LoadLong(accountId, "Wallet_Pearl", pearl);
  mojo = PlayerSaveUtility::LoadInt(accountId, "Wallet_Mojo", mojo);
  coin = PlayerSaveUtility::LoadLong(accountId, "Wallet_Coin", coin);
}

void PlayerWalletOnline::Save(int32_t accountId) {
  PlayerSaveUtility::SaveLong(accountId, "Wallet_Gold", gold);
  PlayerSaveUtility::SaveLong(accountId, "Wallet_Pearl", pearl);
  PlayerSaveUtility::SaveInt(accountId, "Wallet_Mojo", mojo);
  PlayerSaveUtility::SaveLong(accountId, "Wallet_Coin", coin);
}
