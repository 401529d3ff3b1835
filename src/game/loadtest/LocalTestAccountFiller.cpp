#include "game/loadtest/LocalTestAccountFiller.h"

#include "common/Captain.h"
#include "common/OnlineAccounts.h"
#include "common/content/Catalogues.h"
#include "common/saving/ActivityLog.h"
#include "common/saving/PlayerSaveUtility.h"
#include "game/accounts/PlayerIdentityOnline.h"
#include "game/combat/PlayerAmmoInventoryOnline.h"
#include "game/combat/PlayerHarpoonOnline.h"
#include "game/combat/PlayerShipSkinOnline.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/combat/PlayerTimedBuffOnline.h"
#include "game/economy/PlayerCannonInventoryOnline.h"
#include "game/economy/PlayerDeckOnline.h"
#include "game/economy/PlayerItemInventoryOnline.h"
#include "game/economy/PlayerPirateInventoryOnline.h"
#include "game/economy/PlayerShipInventoryOnline.h"
#include "game/economy/PlayerStarterPackOnline.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/store/PlayerPremiumOnline.h"
#include "net/Connection.h"

void LocalTestAccountFiller::OnCreate() {
  OnlineAccounts::Events().accountLoaded.Subscribe(*this, [](const Object& ship) {
    const Captain captain = Captain::Of(ship);
    if (captain.ship->owner()->IsHost()) Fill(ship, captain.account);
  });
}

void LocalTestAccountFiller::Fill(const Object& ship, int32_t accountId) {
  const auto context = ActivityLog::Context("loadtest", "local test fill");
  int count = TopUp(ship);
  const int64_t given = PlayerSaveUtility::LoadLong(accountId, FlagKey);
  // The first version came with a blessing that has its price in a fight.
  if (given == 1) ship.Get<PlayerTimedBuffOnline>()->ServerClearCrystalBlessing();
  if (given < 1) count += GiveOnce(ship);
  PlayerSaveUtility::SaveLong(accountId, FlagKey, FillVersion);
  PlayerSaveUtility::Flush(accountId);
  LogInfo("[LocalTestAccountFiller] accountId={}: {} kalem dolduruldu{}", accountId, count,
          given < 1 ? " (ilk doldurma: tüm toplar, güverteler, tasarımlar, destekler dahil)." : ".");
}

int LocalTestAccountFiller::TopUp(const Object& ship) {
  int count = 0;
  auto& wallet = *ship.Get<PlayerWalletOnline>();
  for (const auto& [money, target] : {std::pair(Goods::Gold, GoldTarget),
                                      {Goods::Pearl, PearlTarget},
                                      {Goods::Coin, CoinTarget},
                                      {Goods::Mojo, MojoTarget}}) {
    const int64_t missing = target - wallet.Held(money);
    if (missing < 1) continue;
    wallet.ServerChange(money, missing, Caller::Here());
    ++count;
  }
  auto& magazine = *ship.Get<PlayerAmmoInventoryOnline>();
  for (const AmmoDefinition& ammo : Content().ammunition) {
    const int32_t missing = AmmoTarget - magazine.GetAmmoAmount(ammo.ammoId);
    count += missing > 0 && magazine.ServerAddAmmo(ammo.ammoId, missing);
  }
  auto& harpoons = *ship.Get<PlayerHarpoonOnline>();
  for (const HarpoonDefinition& harpoon : Content().harpoons) {
    const int32_t missing = HarpoonTarget - harpoons.GetCount(harpoon.harpoonId);
    count += missing > 0 && harpoons.ServerAddHarpoon(harpoon.harpoonId, missing);
  }
  auto& items = *ship.Get<PlayerItemInventoryOnline>();
  for (const UsableItemDefinition& item : Content().items) {
    const int32_t missing = ItemTarget - items.GetItemAmount(item.itemId);
    count += missing > 0 && items.ServerAddItem(item.itemId, missing);
  }
  return count;
}

int LocalTestAccountFiller::GiveOnce(const Object& ship) {
  constexpr int32_t kDays = 365;
  int count = 0;
  auto& cannons = *ship.Get<PlayerCannonInventoryOnline>();
  for (const CannonDefinition& cannon : Content().cannons)
    count += cannons.ServerAddCannonToDepot(cannon.cannonId, 120);
  auto& sails = *ship.Get<PlayerShipInventoryOnline>();
  for (const SailDefinition& sail : Content().sails) count += sails.ServerAddSail(sail.sailId, 30);
  auto& pirates = *ship.Get<PlayerPirateInventoryOnline>();
  for (const PirateDefinition& pirate : Content().pirates)
    count += pirates.ServerAddPirateToDepot(pirate.pirateId, 10);
  auto& decks = *ship.Get<PlayerDeckOnline>();
  for (int32_t deck = 1; deck <= 8; ++deck) count += decks.ServerTryBuyDeck(deck);
  for (int32_t deck = 1; deck <= 8; ++deck) count += decks.ServerTryBuyEliteDeck(deck);
  auto& skins = *ship.Get<PlayerShipSkinOnline>();
  for (const ShipSkinDefinition& skin : Content().skins) {
    if (skin.skinId < 1 || skins.HasSpecialSkin(skin.skinId)) continue;
    skins.ServerUnlockSpecialSkin(skin.skinId);
    ++count;
  }
  auto& buffs = *ship.Get<PlayerTimedBuffOnline>();
  buffs.ServerAddRepairmanJohnDays(kDays);
  buffs.ServerAddFuseBoyDays(kDays);
  buffs.ServerAddGunLoaderDays(kDays);
  buffs.ServerAddMojoDeckDays(kDays);
  buffs.ServerUnlockGunnerSupport();
  ship.Get<PlayerPremiumOnline>()->AddPremiumDays(kDays);
  ship.Get<PlayerStatsOnline>()->ServerAddElitePoint(5'000'000);
  count += 7;
  const int32_t account = ship.Get<PlayerIdentityOnline>()->playerId;
  for (const StarterPackDefinition& pack : Content().starterPacks)
    count += PlayerStarterPackOnline::ServerGive(account, pack) == DeliveryResult::Given;
  return count;
}
