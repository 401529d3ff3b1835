#include "Purchases.h"

#include "common/content/Catalogues.h"
#include "common/saving/ActivityLog.h"
#include "engine/Scene.h"
#include "game/economy/PlayerMarketBuyerOnline.h"
#include "game/economy/PlayerWorkshopOnline.h"
#include "game/islands/PlayerCastleOnline.h"
#include "game/progression/PlayerTrophyOnline.h"

namespace {

std::string NameOf(MarketCurrencyType currency) {
  constexpr Goods::Kind kMoney[] = {Goods::Gold, Goods::Pearl, Goods::Coin};
  return std::string(ActivityLog::Currencies[kMoney[static_cast<size_t>(currency)]]);
}

template <PlayerMarketBuyerOnline::Market market, auto List>
Purchase FromMarket(Occasion& now, Object& ship) {
  const MarketItemDefinition& offer = now.AnyOf(Content().*List);
  const int32_t amount = now.dice.Chance(0.7f) ? 1 : now.dice.Whole(1, 20);
  auto& buyer = *ship.Get<PlayerMarketBuyerOnline>();
  const PlayerMarketBuyerOnline::Terms terms = buyer.TermsOf(offer, amount, market);
  Possessions change = {{NameOf(terms.currency), -terms.total}};
  for (const Goods& goods : terms.contents) {  // of a pack
    if (goods.kind <= Goods::Mojo) change[std::string(ActivityLog::Currencies[goods.kind])] += goods.amount;
  }
  return {std::to_string(amount) + " " + offer.itemId, change,
          [=, &buyer, id = offer.itemId] { buyer.CmdBuyMarketItem(id, amount, market, terms); }};
}

Purchase CastleSlot(Occasion& now, Object& ship) {
  auto& castles = *ship.Get<PlayerCastleOnline>();
  const int32_t slot = now.dice.Whole(0, PlayerCastleOnline::SlotCount);
  const int32_t level = castles.GetSlotLevel(slot) + 1;
  return {"castle slot " + std::to_string(slot),
          {{"pearl", -CastleDatabase::CostAt(Content().castles->slotCosts, level)}},
          [=, &castles] { castles.CmdBuySlotLevel(slot); }};
}

Purchase CastleSkill(Occasion& now, Object& ship) {
  auto& castles = *ship.Get<PlayerCastleOnline>();
  const auto& skills = Content().castles->skills;
  const int32_t skill = now.dice.Whole(0, static_cast<int32_t>(skills.size()));
  const int32_t level = castles.GetSkillLevel(skill) + 1;
  return {"castle skill " + std::to_string(skill),
          {{"pearl", -CastleDatabase::CostAt(skills[static_cast<size_t>(skill)].costs, level)}},
          [=, &castles] { castles.CmdBuySkillLevel(skill); }};
}

Purchase TrophySlot(Occasion& now, Object& ship) {
  auto& trophies = *ship.Get<PlayerTrophyOnline>();
  const TrophyShelfDefinition& shelf = now.AnyOf(Content().trophyShelves);
  const int32_t slot = now.dice.Whole(0, shelf.SlotCount());
  const int32_t level = trophies.GetSlotLevel(shelf.shelfId, slot);
  const TrophySlotCost* cost = shelf.GetNextLevelCost(slot, level);
  return {"trophy slot " + shelf.shelfId + " " + std::to_string(slot),
          cost
              ? Possessions{{"gold", -cost->goldCost}, {"pearl", -cost->pearlCost}, {"coin", -cost->coinCost}}
              : Possessions(),
          [=, &trophies, id = shelf.shelfId] { trophies.CmdUpgradeSlot(id, slot, level); }};
}

Purchase Craft(Occasion& now, Object& ship) {
  auto& workshop = *ship.Get<PlayerWorkshopOnline>();
  const WorkshopRecipe& recipe = now.AnyOf(Content().workshop);
  return {"craft " + recipe.id,
          {{"gold", -recipe.gold},
           {"scrap", -recipe.scrap},
           {"wood", -recipe.wood},
           {"cloth", -recipe.cloth},
           {"cannon:" + recipe.inputCannon, -recipe.inputCount}},
          [&workshop, id = recipe.id] { workshop.CmdCraft(id); }};
}

}  // namespace

std::string WhatIsWrong(const Purchase& purchase, const Possessions& change) {
  Possessions paid = Difference(purchase.price, {});
  std::string wrong;
  const auto isPrice = [&](const std::string& name) {
    return paid.contains(name) || std::ranges::count(ActivityLog::Currencies, name) > 0;
  };
  for (const auto& [name, by] : change) {
    if (isPrice(name) && by != paid[name]) wrong += name + " is not its price. ";
  }
  for (const auto& [name, by] : paid) {
    if (by != 0 && !change.contains(name)) wrong += "Its price of " + name + " is not paid. ";
  }
  if (std::ranges::none_of(change, [](const auto& each) { return each.second > 0; }))
    wrong += "It brings nothing.";
  return wrong;
}

const std::vector<MakePurchase>& AllPurchases() {
  using enum PlayerMarketBuyerOnline::Market;
  static const std::vector<MakePurchase> purchases = {FromMarket<Normal, &Catalogues::market>,
                                                      FromMarket<Normal, &Catalogues::market>,
                                                      FromMarket<Black, &Catalogues::blackMarket>,
                                                      FromMarket<Vip, &Catalogues::vipMarket>,
                                                      CastleSlot,
                                                      CastleSkill,
                                                      TrophySlot,
                                                      Craft};
  return purchases;
}
