#include "support/RichCaptain.h"

#include "common/content/Catalogues.h"
#include "common/maps/OwnShip.h"
#include "game/accounts/PlayerShipProfileOnline.h"
#include "game/combat/PlayerAmmoInventoryOnline.h"
#include "game/combat/PlayerHarpoonOnline.h"
#include "game/combat/PlayerShipSkinOnline.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/combat/PlayerTimedBuffOnline.h"
#include "game/economy/PlayerCannonInventoryOnline.h"
#include "game/economy/PlayerItemInventoryOnline.h"
#include "game/economy/PlayerPirateInventoryOnline.h"
#include "game/economy/PlayerShipInventoryOnline.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/economy/PlayerWorkshopOnline.h"
#include "game/islands/PlayerCastleOnline.h"
#include "game/progression/PlayerLevelOnline.h"
#include "game/store/PlayerPremiumOnline.h"
#include "support/AtSea.h"

void GrowRich() {
  auto& wallet = *OfOwnShip<PlayerWalletOnline>();
  wallet.ServerAddGold(1'284'500);
  wallet.ServerAddPearl(36'420);
  wallet.ServerAddCoin(1250);
  wallet.ServerAddMojo(73);
  auto& cannons = *OfOwnShip<PlayerCannonInventoryOnline>();
  for (const CannonDefinition& cannon : Content().cannons) cannons.ServerAddCannonToDepot(cannon.cannonId, 4);
  auto& sails = *OfOwnShip<PlayerShipInventoryOnline>();
  for (const SailDefinition& sail : Content().sails) sails.ServerAddSail(sail.sailId, 2);
  auto& pirates = *OfOwnShip<PlayerPirateInventoryOnline>();
  for (const PirateDefinition& pirate : Content().pirates)
    pirates.ServerAddPirateToDepot(pirate.pirateId, 30);
  auto& magazine = *OfOwnShip<PlayerAmmoInventoryOnline>();
  for (const AmmoDefinition& ammo : Content().ammunition) magazine.ServerAddAmmo(ammo.ammoId, 12'345);
  auto& harpoons = *OfOwnShip<PlayerHarpoonOnline>();
  for (const HarpoonDefinition& harpoon : Content().harpoons)
    harpoons.ServerAddHarpoon(harpoon.harpoonId, 800);
  auto& items = *OfOwnShip<PlayerItemInventoryOnline>();
  for (const UsableItemDefinition& item : Content().items) items.ServerAddItem(item.itemId, 7);
  OfOwnShip<PlayerLevelOnline>()->currentLevel = 8;
  auto& workshop = *OfOwnShip<PlayerWorkshopOnline>();
  workshop.scrap = 1234;
  workshop.wood = 4;
  workshop.cloth = 88;
  auto& skins = *OfOwnShip<PlayerShipSkinOnline>();
  for (const int32_t skin : {101, 102, 300}) skins.ServerUnlockSpecialSkin(skin);
  OfOwnShip<PlayerStatsOnline>()->ServerAddElitePoint(1'000'000);
  auto& buffs = *OfOwnShip<PlayerTimedBuffOnline>();
  buffs.ServerAddFuseBoyDays(3);
  buffs.ServerAddMojoDeckDays(7);
  buffs.ServerUnlockGunnerSupport();
  buffs.ServerAddCrystalBlessingDays(1);
  auto& castles = *OfOwnShip<PlayerCastleOnline>();
  for (const auto& [slot, skill] : {std::pair(0, 0), {1, 2}, {3, 6}, {6, 12}}) {
    castles.slotLevels.Set(static_cast<size_t>(slot), 5 - slot % 5);
    castles.skillLevels.Set(static_cast<size_t>(skill), 2);
    castles.slotSkills.Set(static_cast<size_t>(slot), skill);
  }
  OfOwnShip<PlayerPremiumOnline>()->AddPremiumDays(3);
  OfOwnShip<PlayerShipProfileOnline>()->CmdSelectFlag("tr");
}

void ComeRich() {
  ComeToSea("Fırtınakıran Süleyman");
  GrowRich();
  Sail(5);
}
