// Whatever the designers' tables sell, hide in chests or let captains forge can be had and used, by a captain
// who is rich enough.
#include "game/combat/PlayerShipSkinOnline.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/economy/ChestOnline.h"
#include "game/economy/GlitterPickupOnline.h"
#include "game/economy/MarketRules.h"
#include "game/economy/PlayerCannonInventoryOnline.h"
#include "game/economy/PlayerItemInventoryOnline.h"
#include "game/economy/PlayerMarketBuyerOnline.h"
#include "game/economy/PlayerWorkshopOnline.h"
#include "game/economy/SeaLoot.h"
#include "progression/CaptainAtWork.h"

namespace {

struct Everything : CaptainAtWork {
  Everything() {
    RegisterSeaLoot(program.scene);
    auto& wallet = Of<PlayerWalletOnline>();
    wallet.ServerAddGold(1'000'000'000'000);
    wallet.ServerAddPearl(1'000'000'000'000);
    wallet.ServerAddCoin(1'000'000'000'000);
    Of<PlayerLevelOnline>().ServerAdminSetMaxLevel();
    Of<ShipMovement>().ServerPlaceOnMap(1, 1, MapGridLayout::Instance()->RandomPlace(1, 1));
    Run(1);
  }
  int64_t Money() {
    const auto& wallet = Of<PlayerWalletOnline>();
    return wallet.gold + wallet.pearl + wallet.coin;
  }
  template <class Loot>
  Loot& Drift(const std::string& kind) {
    Object& loot = program.scene.Instantiate(Loot::Template, ship->position().Flat());
    loot.Get<SeaLoot>()->kind = kind;
    loot.Get<MapLocationOnline>()->mapNumber = 1;
    loot.Get<MapLocationOnline>()->mapLayer = 1;
    Network::Current().Spawn(loot);
    return *loot.Get<Loot>();
  }
};

}  // namespace

TEST_F(Everything, ThatIsForSaleCanBeBought) {
  using Market = PlayerMarketBuyerOnline::Market;
  const auto buyAll = [&](Market market, const Catalogue<MarketItemDefinition>& offers, int32_t group) {
    for (const MarketItemDefinition& offer : offers) {
      if (offer.rotationGroup >= 0 ? offer.rotationGroup != group : group != 0) continue;
      const auto goods = Goods::ByForm(offer.itemId);
      const bool isOwned = goods && Of<PlayerShipSkinOnline>().HasSpecialSkin(goods->SkinId());
      const int64_t before = Money();
      auto& buyer = Of<PlayerMarketBuyerOnline>();
      buyer.CmdBuyMarketItem(offer.itemId, 1, market, buyer.TermsOf(offer, 1, market));
      EXPECT_EQ(Money() < before, !isOwned) << offer.itemId;
      Run(0.3);
    }
  };
  for (int week = 0; week < VipRotation::Groups; ++week) {
    SCOPED_TRACE(week);
    const int32_t group = VipRotation::GroupOf(VipRotation::WeekIndex(program.clock.UtcNow()));
    // Packs bring ships that are for sale as well.
    buyAll(Market::Vip, Content().vipMarket, group);
    buyAll(Market::Normal, Content().market, group);
    buyAll(Market::Black, Content().blackMarket, group);
    program.clock.TurnByHand(program.clock.UtcNow() + VipRotation::Week);
  }
}

TEST_F(Everything, ThatIsUsedDoesSomething) {
  auto& items = Of<PlayerItemInventoryOnline>();
  const auto& maps = *Content().bonusMaps;
  for (const UsableItemDefinition& item : Content().items) {
    SCOPED_TRACE(item.itemId);
    const bool isForBonusMaps =
        maps.IndexOfMapItem(item.itemId) >= 0 || maps.IndexOfPieceItem(item.itemId) >= 0;
    if (isForBonusMaps || item.isProjectileItem) continue;  // have tests of their own
    const int32_t before = items.GetItemAmount(item.itemId);
    items.ServerAddItem(item.itemId, 1);
    if (item.isPowderBuff || item.isShieldBuff) {
      items.CmdUseItem(item.itemId);
      EXPECT_TRUE(item.isPowderBuff ? items.ServerConsumePowder() : items.ServerConsumeShield());
    } else if (item.itemId == "chest_key") {
      items.CmdUseItem(item.itemId);
      EXPECT_EQ(items.GetItemAmount(item.itemId), before + 1) << "it waits for a chest";
      continue;
    } else {
      Of<PlayerStatsOnline>().currentHp = 1;
      items.CmdUseItem(item.itemId);
      Run(16);  // a talisman takes its time
    }
    EXPECT_EQ(items.GetItemAmount(item.itemId), before);
    Run(60);
  }
}

TEST_F(Everything, ThatDriftsIsPickedUp) {
  for (const ChestDefinition& chest : Content().chests) {
    Of<PlayerItemInventoryOnline>().ServerAddItem(chest.requiredKeyItemId, 1);
    const Ref<ChestOnline> drifting = Drift<ChestOnline>(chest.chestId);
    Run(3);
    EXPECT_FALSE(drifting) << chest.chestId;
  }
  for (const GlitterDefinition& glitter : Content().glitter) {
    const Ref<GlitterPickupOnline> drifting = Drift<GlitterPickupOnline>(glitter.glitterId);
    Run(1);
    EXPECT_FALSE(drifting) << glitter.glitterId;
  }
}

TEST_F(Everything, ThatIsForgedLeavesTheWorkshop) {
  auto& cannons = Of<PlayerCannonInventoryOnline>();
  auto& workshop = Of<PlayerWorkshopOnline>();
  for (const WorkshopRecipe& recipe : Content().workshop) {
    for (auto* material : {&workshop.scrap, &workshop.wood, &workshop.cloth})
      *material = PlayerWorkshopOnline::MaterialCap;
    cannons.ServerAddCannonToDepot(recipe.inputCannon, recipe.inputCount);
    const int64_t before = cannons.OwnedOf(recipe.outputCannon);
    EXPECT_EQ(workshop.BlockReason(&recipe), "ok") << recipe.id;
    workshop.CmdCraft(recipe.id);
    EXPECT_EQ(cannons.OwnedOf(recipe.outputCannon), before + recipe.outputCount) << recipe.id;
  }
}
