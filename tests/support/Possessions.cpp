#include "support/Possessions.h"

#include "engine/Object.h"
#include "game/combat/PlayerAmmoInventoryOnline.h"
#include "game/combat/PlayerHarpoonOnline.h"
#include "game/combat/PlayerShipSkinOnline.h"
#include "game/combat/PlayerTimedBuffOnline.h"
#include "game/economy/PlayerCannonInventoryOnline.h"
#include "game/economy/PlayerDeckOnline.h"
#include "game/economy/PlayerItemInventoryOnline.h"
#include "game/economy/PlayerPirateInventoryOnline.h"
#include "game/economy/PlayerShipInventoryOnline.h"
#include "game/economy/PlayerStarterPackOnline.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/economy/PlayerWorkshopOnline.h"
#include "game/islands/PlayerCastleOnline.h"
#include "game/progression/PlayerTrophyOnline.h"
#include "game/store/PlayerPremiumOnline.h"

Possessions PossessionsOf(const Object& ship) {
  Possessions all;
  const auto add = [&](std::string_view type, const auto& counts) {
    for (const auto& [id, count] : counts) all[std::string(type) + ":" + id] += count;
  };
  const auto addLevels = [&](const std::string& type, const SyncedList<int32_t>& levels) {
    for (size_t place = 0; place < levels.Size(); ++place) all[type + std::to_string(place)] = levels[place];
  };
  const auto& wallet = *ship.Get<PlayerWalletOnline>();
  const auto& cannons = *ship.Get<PlayerCannonInventoryOnline>();
  const auto& sails = *ship.Get<PlayerShipInventoryOnline>();
  const auto& pirates = *ship.Get<PlayerPirateInventoryOnline>();
  const auto& decks = *ship.Get<PlayerDeckOnline>();
  const auto& workshop = *ship.Get<PlayerWorkshopOnline>();
  const auto& buffs = *ship.Get<PlayerTimedBuffOnline>();
  const auto& castles = *ship.Get<PlayerCastleOnline>();
  const auto& trophies = *ship.Get<PlayerTrophyOnline>();
  add("item", ship.Get<PlayerItemInventoryOnline>()->itemAmounts);
  add("ammo", ship.Get<PlayerAmmoInventoryOnline>()->ammoAmounts);
  add("harpoon", ship.Get<PlayerHarpoonOnline>()->inventory);
  add("cannon", cannons.depotCannons);
  add("cannon", cannons.equippedCannons);
  add("sail", sails.depotSails);
  add("sail", sails.equippedSails);
  add("pirate", pirates.depotPirates);
  add("pirate", pirates.equippedPirates);
  add("trophy", trophies.trophyLevels);
  add("shelf", trophies.slotLevels);
  addLevels("castle_slot_", castles.slotLevels);
  addLevels("castle_skill_", castles.skillLevels);
  for (const int32_t skin : ship.Get<PlayerShipSkinOnline>()->unlockedSpecialSkins)
    all["skin_" + std::to_string(skin)] = 1;
  for (const std::string& pack : ship.Get<PlayerStarterPackOnline>()->redeemedPackIds) all["had_" + pack] = 1;
  all.merge(Possessions{{"gold", wallet.gold},
                        {"pearl", wallet.pearl},
                        {"coin", wallet.coin},
                        {"mojo", wallet.mojo},
                        {"decks", decks.ownedDeckCount},
                        {"elite_decks", decks.eliteDeckCount},
                        {"scrap", workshop.scrap},
                        {"wood", workshop.wood},
                        {"cloth", workshop.cloth},
                        {"gunner", buffs.hasGunnerSupport},
                        {"fuse_boy", buffs.fuseBoyEndUnix},
                        {"gun_loader", buffs.gunLoaderEndUnix},
                        {"repairman_john", buffs.repairmanJohnEndUnix},
                        {"crystal_blessing", buffs.crystalBlessingEndUnix},
                        {"mojo_deck", buffs.mojoDeckEndUnix},
                        {"premium", ship.Get<PlayerPremiumOnline>()->premiumExpireUnix}});
  return Difference(std::move(all), {});
}

Possessions Difference(Possessions now, const Possessions& before) {
  for (const auto& [name, amount] : before) now[name] -= amount;
  std::erase_if(now, [](const auto& each) { return each.second == 0; });
  return now;
}

std::string TextOf(const Possessions& all) {
  std::string text;
  for (const auto& [name, amount] : all) text += name + "=" + std::to_string(amount) + " ";
  return text;
}
