// How it spends its gold and pearls.
#include <algorithm>
#include <cmath>

#include "base/Format.h"
#include "common/content/Catalogues.h"
#include "common/maps/OwnShip.h"
#include "game/combat/PlayerAmmoInventoryOnline.h"
#include "game/combat/PlayerShipSkinOnline.h"
#include "game/combat/PlayerTimedBuffOnline.h"
#include "game/combat/view/PlayerTargeting.h"
#include "game/economy/PlayerCannonInventoryOnline.h"
#include "game/economy/PlayerDeckOnline.h"
#include "game/economy/PlayerMarketBuyerOnline.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/islands/PlayerCastleOnline.h"
#include "game/loadtest/BotCaptain.h"
#include "game/loadtest/CaptainsChoice.h"
#include "game/progression/PlayerLevelOnline.h"

namespace {

constexpr double kShops = 15;

// Says whether there was something to do, which takes a while after a fight.
bool MountsTheStrongest(PlayerCannonInventoryOnline& cannons) {
  const bool isFull = cannons.TotalEquipped() >= cannons.MostEquipped();
  if (cannons.depotCannons.Size() == 0 || (isFull && !cannons.KeepsBackStronger())) return false;
  if (isFull) cannons.ToServer<&EquipmentDepot::CmdUnequipAll>();
  cannons.ToServer<&EquipmentDepot::CmdEquipStrongest>();
  return true;
}

const MarketItemDefinition* NextDeckOrShip() {
  const int32_t level = OfOwnShip<PlayerLevelOnline>()->currentLevel;
  const int32_t deck = OfOwnShip<PlayerDeckOnline>()->GetNextDeckIndex();
  if (level - CaptainsChoice::kFirstDeckLevel + 1 >= deck && deck <= PlayerDeckOnline::MaxDeckCount)
    return Content().market.Find("gold_deck_" + std::to_string(deck));
  auto& skins = *OfOwnShip<PlayerShipSkinOnline>();
  const int32_t skin = CaptainsChoice::ShipSkin(level);
  if (skins.selectedSkinId == skin) return nullptr;
  if (!skins.HasSpecialSkin(skin)) {
    const MarketItemDefinition* offer = Content().market.Find("ship_skin_" + std::to_string(skin));
    return offer && offer->currencyType == MarketCurrencyType::Gold ? offer : nullptr;
  }
  skins.ToServer<&PlayerShipSkinOnline::CmdSelectSkin>(skin);
  return nullptr;
}

struct Wish {
  const MarketItemDefinition* offer = nullptr;
  int64_t most = 0;
  double worth = 0;  // damage for a piece of gold
};

// What adds the most damage for its gold: cannons, in place of weaker ones when the ship is full, or the
// gunner who helps with all of them.
Wish BestForTheGuns() {
  constexpr double kGunner = 0.05;
  const auto& cannons = *OfOwnShip<PlayerCannonInventoryOnline>();
  const AmmoDefinition& shot =
      *Content().ammunition.Find(CaptainsChoice::Shot(OfOwnShip<PlayerLevelOnline>()->currentLevel));
  const auto damage = [&shot](std::string_view id) {
    const CannonDefinition& cannon = *Content().cannons.Find(id);
    return cannon.DamageWith(shot) * cannon.hitChancePercent / 100.0;
  };
  Wish best;
  const auto consider = [&best](std::string_view id, double gain, int64_t most) {
    const MarketItemDefinition& offer = *Content().market.Find(id);
    const double worth = gain / static_cast<double>(offer.price);
    if (most > 0 && worth > best.worth) best = {&offer, most, worth};
  };

  const int64_t free = cannons.MostEquipped() - cannons.TotalEquipped();
  double all = 0, weakest = free > 0 ? 0 : INFINITY;
  for (const auto& [id, count] : cannons.equippedCannons) {
    all += count * damage(id);
    weakest = std::min(weakest, damage(id));
  }
  for (const std::string_view id : {"cannon_30", "cannon_36", "cannon_42", "cannon_48"}) {
    int64_t weaker = 0;
    for (const auto& [other, count] : cannons.equippedCannons)
      weaker += damage(other) < damage(id) ? count : 0;
    consider(id, damage(id) - weakest, free > 0 ? free : weaker);
  }
  if (!OfOwnShip<PlayerTimedBuffOnline>()->hasGunnerSupport) consider("gunner_support", all * kGunner, 1);
  return best;
}

}  // namespace

// Shot first, then what makes the ship stronger.
bool BotCaptain::Shops() {
  constexpr int64_t kPurse = 2'000, kAFew = 3;
  if (BuysShot()) return true;
  if (OfOwnShip<PlayerTargeting>()->IsAttacking()) return false;
  if (MountsTheStrongest(*OfOwnShip<PlayerCannonInventoryOnline>())) return false;
  if (BuysCastles()) return true;
  const int64_t purse = OfOwnShip<PlayerWalletOnline>()->gold - kPurse;
  if (const MarketItemDefinition* offer = NextDeckOrShip()) {
    if (purse < offer->price) return false;  // saves for it
    Buy(*offer, 1);
    return true;
  }
  const Wish wish = BestForTheGuns();
  if (!wish.offer || purse < wish.offer->price * std::min(kAFew, wish.most)) return false;
  Buy(*wish.offer, std::min(purse / wish.offer->price, wish.most));
  return true;
}

bool BotCaptain::BuysShot() {
  constexpr int64_t kFewVolleys = 10, kManyVolleys = 100;
  auto& magazine = *OfOwnShip<PlayerAmmoInventoryOnline>();
  const std::string shot(CaptainsChoice::Shot(OfOwnShip<PlayerLevelOnline>()->currentLevel));
  const int64_t guns = OfOwnShip<PlayerCannonInventoryOnline>()->TotalEquipped();
  if (magazine.GetAmmoAmount(shot) >= kFewVolleys * guns) {
    if (magazine.selectedAmmoId.Get() != shot)
      magazine.ToServer<&PlayerAmmoInventoryOnline::CmdSelectAmmo>(shot);
    return false;
  }
  const MarketItemDefinition& offer = *Content().market.Find(shot);
  const int64_t packs = std::min(OfOwnShip<PlayerWalletOnline>()->gold / offer.price,
                                 kManyVolleys * guns / offer.amountPerPurchase);
  if (packs < 1) return false;
  Buy(offer, packs);
  return true;
}

// The next skill with its slot, as soon as there are pearls for both.
bool BotCaptain::BuysCastles() {
  const CastleDatabase& all = *Content().castles;
  auto& castles = *OfOwnShip<PlayerCastleOnline>();
  for (const std::string_view id : CaptainsChoice::kCastleSkills) {
    const auto skill = std::ranges::find(all.skills, id, &CastleDatabase::Skill::id);
    const auto index = static_cast<int32_t>(skill - all.skills.begin());
    if (castles.SlotOfSkill(index) != PlayerCastleOnline::None) continue;
    int32_t slot = skill->castle * CastleDatabase::SlotsPerCastle;
    while (castles.GetSlotSkill(slot) != PlayerCastleOnline::None) ++slot;
    if (OfOwnShip<PlayerWalletOnline>()->pearl < all.slotCosts[0] + skill->costs[0] + all.activationCost)
      return false;
    castles.ToServer<&PlayerCastleOnline::CmdBuySlotLevel>(slot);
    castles.ToServer<&PlayerCastleOnline::CmdBuySkillLevel>(index);
    castles.ToServer<&PlayerCastleOnline::CmdActivate>(index, slot);
    tell("builds " + skill->displayNameEnglish);
    WaitFor(kShops);
    return true;
  }
  return false;
}

void BotCaptain::Buy(const MarketItemDefinition& offer, int64_t count) {
  constexpr auto kMarket = PlayerMarketBuyerOnline::Market::Normal;
  const auto amount = static_cast<int32_t>(count);
  auto* buyer = OfOwnShip<PlayerMarketBuyerOnline>();
  buyer->ToServer<&PlayerMarketBuyerOnline::CmdBuyMarketItem>(offer.itemId, amount, kMarket,
                                                              buyer->TermsOf(offer, amount, kMarket));
  tell(Format("buys {0} × {1}", count, offer.itemId));
  WaitFor(kShops);
}
