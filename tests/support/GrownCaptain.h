// A captain at sea who has come as far as the designers' tables promise.
#pragma once

#include "balance/Career.h"
#include "common/maps/OwnShip.h"
#include "game/combat/PlayerShipSkinOnline.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/combat/PlayerTimedBuffOnline.h"
#include "game/economy/PlayerCannonInventoryOnline.h"
#include "game/economy/PlayerDeckOnline.h"
#include "game/economy/PlayerItemInventoryOnline.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/progression/PlayerLevelOnline.h"
#include "game/progression/PlayerQuestOnline.h"

// The host's own captain, who is at sea.
inline void GrowTo(int32_t level, const CareerStart& start) {
  auto& progress = *OfOwnShip<PlayerLevelOnline>();
  progress.ServerSetQuestXp(static_cast<int32_t>(start.xp));
  while (progress.currentLevel < level && progress.ServerTryLevelUp()) {
  }
  auto& quests = *OfOwnShip<PlayerQuestOnline>();
  quests.activeQuests.Clear();  // the first one comes by itself
  for (const std::string& id : start.questsDone) quests.completedQuests.Set(id, true);
  for (int32_t deck = 1; deck <= start.decks; ++deck) OfOwnShip<PlayerDeckOnline>()->ServerTryBuyDeck(deck);
  auto& cannons = *OfOwnShip<PlayerCannonInventoryOnline>();
  cannons.CmdUnequipAll();
  cannons.CmdDiscard("cannon_30", INT32_MAX);
  for (const auto& [id, count] : start.guns) cannons.ServerAddCannonToDepot(id, count);
  cannons.CmdEquipStrongest();
  if (start.shipSkin > 0) OfOwnShip<PlayerShipSkinOnline>()->ServerUnlockSpecialSkin(start.shipSkin);
  if (start.hasGunnerSupport) OfOwnShip<PlayerTimedBuffOnline>()->ServerUnlockGunnerSupport();
  for (const auto& [id, count] : start.items)
    OfOwnShip<PlayerItemInventoryOnline>()->ServerAddItem(id, static_cast<int32_t>(count));
  auto& wallet = *OfOwnShip<PlayerWalletOnline>();
  wallet.ServerAddPearl(static_cast<int64_t>(start.pearls));
  wallet.ServerAddGold(static_cast<int64_t>(start.gold));
}
