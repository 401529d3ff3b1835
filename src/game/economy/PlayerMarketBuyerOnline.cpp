#include "game/economy/PlayerMarketBuyerOnline.h"

#include <algorithm>
#include <functional>

#include "base/Format.h"
#include "base/Numbers.h"
#include "common/Captain.h"
#include "common/content/Catalogues.h"
#include "common/content/Databases.h"
#include "common/localization/HudUi.h"
#include "common/localization/LocalizationManager.h"
#include "common/saving/ActivityLog.h"
#include "common/saving/PlayerSaveUtility.h"
#include "common/windows/RewardMessageUI.h"
#include "common/windows/ServerNotice.h"
#include "common/windows/UIAudioManager.h"
#include "engine/Clock.h"
#include "engine/Object.h"
#include "game/combat/PlayerShipSkinOnline.h"
#include "game/economy/Delivery.h"
#include "game/economy/MarketRules.h"
#include "game/economy/PlayerStarterPackOnline.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/economy/Shelf.h"
#include "game/islands/IslandManager.h"
#include "game/social/PlayerGuildOnline.h"
#include "game/store/PlayerPremiumOnline.h"

struct PlayerMarketBuyerOnline::Order {
  const MarketItemDefinition& offer;
  Market market;
  int32_t quantity;  // how often
  int32_t units;     // and how much that is
  int64_t price;
  int32_t account;
};

// What is going to happen, or why nothing does.
struct PlayerMarketBuyerOnline::Purchase {
  std::string refusal;
  std::function<bool()> deliver = {};
  std::string success = {};
};

namespace {

const MarketItemDefinition* FindOffer(PlayerMarketBuyerOnline::Market market, std::string_view itemId) {
  using enum PlayerMarketBuyerOnline::Market;
  const Catalogues& content = Content();
  switch (market) {
    case Normal:
      return content.market.Find(itemId);
    case Black:
      return content.blackMarket.Find(itemId);
    case Vip:
      return content.vipMarket.Find(itemId);
  }
  return nullptr;
}

std::string WeeklyKeyOf(std::string_view itemId) {
  return MarketPurchaseRules::WeeklyKey(itemId, MarketPurchaseRules::WeekIndex(Clock::Current().UtcNow()));
}

bool Hold(const std::vector<Goods>& contents, const std::vector<Goods>& wanted) {
  return wanted.size() <= contents.size() && std::ranges::all_of(wanted, [&](const Goods& one) {
           return std::ranges::any_of(contents, [&](const Goods& each) {
             return each.kind == one.kind && each.id == one.id && each.amount >= one.amount;
           });
         });
}

std::string SpentSuffix(int64_t price, MarketCurrencyType currency) {
  return "\n-" + Grouped(price) + " " +
         (currency == MarketCurrencyType::Coin    ? "Coin"
          : currency == MarketCurrencyType::Pearl ? L("CURRENCY_PEARL", "İnci")
                                                  : L("CURRENCY_GOLD", "Altın"));
}

// What is bought for the ship waits in the depot, and the market may call it by another name.
std::string WayToEquip(std::string_view page) {
  return "\n" +
         FormatOrRaw(L("MARKET_WAY_TO_EQUIP", "Kuşanmak için: Gemi Paneli → Depo → {0}"), std::string(page));
}

std::string SuccessOf(const Goods& goods, const std::string& name) {
  const std::string units = Grouped(goods.amount);
  switch (goods.kind) {
    case Goods::PremiumDays:
      return FormatOrRaw(L("MARKET_PREMIUM_ACTIVATED", "Premium {0} gün eklendi."), units);
    case Goods::ShipSkin:
      return FormatOrRaw(L("MARKET_SKIN_BOUGHT", "{0} satın alındı!"), name);
    case Goods::Pirate:
      return FormatOrRaw(L("MARKET_PIRATE_BOUGHT", "{0} adet {1} satın alındı!"), units, name) +
             WayToEquip(L("DEPOT_CATEGORY_PIRATES", "Korsanlar"));
    case Goods::Cannon:
    case Goods::Sail:
      return FormatOrRaw(L("MARKET_ADDED_TO_DEPOT", "{0} x{1} depoya eklendi."), name, units);
    case Goods::Item:
      return FormatOrRaw(L("MARKET_ITEM_BOUGHT", "{0} x{1} satın alındı."), name, units);
    default:
      return FormatOrRaw(L("MARKET_ADDED_TO_STORAGE", "{0} x{1} envantere eklendi."), name, units);
  }
}

}  // namespace

void PlayerMarketBuyerOnline::CmdBuyMarketItem(std::string itemId, int32_t amount, Market market,
                                               Terms seen) {
  constexpr double kSecondsBetweenPurchases = 0.2;  // the second of two clicks is none
  constexpr int32_t kRoundAmount = 1000;
  const int32_t account = Captain::AccountToSave(object());
  if (account < 1 || !Sibling<PlayerWalletOnline>()) return;
  const double now = Clock::Current().NetworkTime();
  if (lastBuyTime_ >= 0 && now < lastBuyTime_ + kSecondsBetweenPurchases) return;
  lastBuyTime_ = now;

  const MarketItemDefinition* offer = FindOffer(market, itemId);
  if (!offer || !VipRotation::IsBuyable(*offer, Clock::Current().UtcNow())) {
    return Refuse(HudUi::Pack("Bu ürün artık satışta değil; ödeme alınmadı.",
                              "This item is no longer on sale; nothing was charged."));
  }
  // A round thousand buys what one purchase can have.
  if (amount == kRoundAmount) amount = kRoundAmount - 1;
  if (amount < 1 || amount > MarketPurchaseRules::MaximumQuantity(*offer, Content().starterPacks)) return;
  const auto units = CheckedMultiply(amount, offer->amountPerPurchase);
  if (!units || *units < 1) return;
  const Terms terms = TermsOf(*offer, amount, market);
  if (terms.price != seen.price || terms.currency != seen.currency || terms.total > seen.total ||
      !Hold(terms.contents, seen.contents)) {
    return Refuse(
        HudUi::Pack("Bu ürünün fiyatı az önce güncellendi; ödeme alınmadı. Yeni fiyatı kontrol edip "
                    "tekrar dene.",
                    "This item's price was just updated; nothing was charged. Check the new price "
                    "and try again."));
  }

  const auto context = ActivityLog::Context(market == Market::Vip ? "vip_market" : "market",
                                            Format("{0} x{1}", offer->displayName, amount));
  const Order order{*offer, market, amount, *units, terms.total, account};
  const Purchase purchase = Prepare(order);
  if (!purchase.refusal.empty()) return Refuse(purchase.refusal);
  Pay(order, purchase);
}

void PlayerMarketBuyerOnline::Pay(const Order& order, const Purchase& purchase) {
  const std::string& id = order.offer.itemId;
  const MarketCurrencyType currency = order.offer.currencyType;
  const auto deliver = [&] {
    if (!purchase.deliver()) return false;
    if (MarketPurchaseRules::WeeklyLimit(id) > 0)
      PlayerSaveUtility::SaveInt(order.account, WeeklyKeyOf(id), BoughtThisWeek(order) + order.units);
    return true;
  };
  switch (Sibling<PlayerWalletOnline>()->ServerPay(currency, order.price, deliver)) {
    case PlayerWalletOnline::Payment::TooPoor:
      return Refuse(L("MARKET_INSUFFICIENT_FUNDS", "Yetersiz bakiye!"));
    case PlayerWalletOnline::Payment::Refunded:
      return Refuse(L("MARKET_REFUNDED", "Ürün teslim edilemedi. Ödeme iade edildi."));
    case PlayerWalletOnline::Payment::Done:
      if (connection())
        ToOwner<&PlayerMarketBuyerOnline::TargetMarketResult>(purchase.success +
                                                              SpentSuffix(order.price, currency));
  }
}

PlayerMarketBuyerOnline::Discounts PlayerMarketBuyerOnline::DiscountsOn(const MarketItemDefinition& offer,
                                                                        Market market) const {
  constexpr float kPremium = 0.1f;
  const auto goods = Goods::ByForm(offer.itemId);
  if (goods && goods->kind == Goods::Deck) return {};
  const auto* premium = Sibling<PlayerPremiumOnline>();
  const auto* guild = Sibling<PlayerGuildOnline>();
  const bool isPremiums = premium && premium->IsPremium() && offer.currencyType != MarketCurrencyType::Coin;
  const bool isGuilds = guild && guild->guildId > 0 && market != Market::Vip;
  return {.premium = isPremiums ? kPremium : 0,
          .islands = isGuilds ? IslandManager::GetGuildMarketDiscount(guild->guildId) : 0};
}

std::optional<int64_t> PlayerMarketBuyerOnline::PriceOf(const MarketItemDefinition& offer, int32_t quantity,
                                                        Market market) const {
  const Discounts discounts = DiscountsOn(offer, market);
  auto price = MarketPriceMath::TryTotal(offer.price, quantity);
  if (price) price = MarketPriceMath::TryDiscount(*price, discounts.premium);
  if (price) price = MarketPriceMath::TryDiscount(*price, discounts.islands);
  return price;
}

PlayerMarketBuyerOnline::Terms PlayerMarketBuyerOnline::TermsOf(const MarketItemDefinition& offer,
                                                                int32_t quantity, Market market) const {
  Terms terms = {.price = offer.price,
                 .currency = offer.currencyType,
                 .total = PriceOf(offer, quantity, market).value_or(0)};
  if (const StarterPackDefinition* pack = StarterPackDatabase::GetPack(offer.itemId))
    terms.contents = PlayerStarterPackOnline::ContentsOf(*pack);
  else if (const auto goods = Goods::SoldBy(offer, 1))
    terms.contents = {*goods};
  return terms;
}

int32_t PlayerMarketBuyerOnline::BoughtThisWeek(const Order& order) {
  return PlayerSaveUtility::LoadInt(order.account, WeeklyKeyOf(order.offer.itemId));
}

// ---- What is for sale

PlayerMarketBuyerOnline::Purchase PlayerMarketBuyerOnline::Prepare(const Order& order) {
  const std::string& id = order.offer.itemId;
  if (StarterPackDatabase::GetPack(id)) return PreparePack(order);
  const int32_t limit = MarketPurchaseRules::WeeklyLimit(id), bought = BoughtThisWeek(order);
  if (limit > 0 && bought + int64_t{order.units} > limit) {
    return {
        HudUi::Pack("Bu üründen haftada en fazla {0} adet alınabilir. Bu hafta kalan: {1}. Ödeme alınmadı.",
                    "You can buy at most {0} of this item per week. Left this week: {1}. Nothing was "
                    "charged.",
                    {std::to_string(limit), std::to_string(std::max(0, limit - bought))})};
  }
  return PrepareGoods(order);
}

PlayerMarketBuyerOnline::Purchase PlayerMarketBuyerOnline::PrepareGoods(const Order& order) {
  const auto goods = Goods::SoldBy(order.offer, order.quantity);
  const auto* skins = Sibling<PlayerShipSkinOnline>();
  if (goods && goods->kind == Goods::ShipSkin && skins->HasSpecialSkin(goods->SkinId()))
    return {L("MARKET_SKIN_ALREADY_OWNED", "Bu tasarıma zaten sahipsin!")};
  const Shelf shelf = goods ? Delivery::ShelfFor(object(), *goods) : Shelf();
  if (shelf.room < 1 || shelf.room < goods->amount) {
    return {!shelf.refusal.empty()
                ? shelf.refusal
                : L("MARKET_DELIVERY_UNAVAILABLE",
                    "Ürün teslim edilemiyor veya envanter sınırı aşılıyor. Ödeme alınmadı.")};
  }
  return {.deliver = [this, goods] { return Delivery::Give(object(), {*goods}) == DeliveryResult::Given; },
          .success = !shelf.success.empty() ? shelf.success : SuccessOf(*goods, order.offer.displayName)};
}

PlayerMarketBuyerOnline::Purchase PlayerMarketBuyerOnline::PreparePack(const Order& order) {
  const StarterPackDefinition& pack = *StarterPackDatabase::GetPack(order.offer.itemId);
  const auto* skins = Sibling<PlayerShipSkinOnline>();
  if (pack.specialSkinId > 0 && skins && skins->HasSpecialSkin(pack.specialSkinId)) {
    return {HudUi::Pack("Bu paketteki gemiye zaten sahipsin; ödeme alınmadı.",
                        "You already own the ship in this pack; nothing was charged.")};
  }
  if (PlayerStarterPackOnline::ServerHasRedeemed(order.account, pack)) {
    return {HudUi::Pack("Bu paketi zaten aldın; ödeme alınmadı.",
                        "You already own this pack; nothing was charged.")};
  }
  if (Delivery::Check(object(), PlayerStarterPackOnline::ContentsOf(pack)) != DeliveryResult::Given) {
    return {HudUi::Pack("Paketin tüm içeriği deponuza sığmıyor; ödeme alınmadı.",
                        "The pack does not fit your storage; nothing was charged.")};
  }
  // Last, because another week does not help with the rest.
  const int32_t limit = MarketPurchaseRules::WeeklyLimit(pack.packId);
  if (limit > 0 && BoughtThisWeek(order) >= limit) {
    return {
        HudUi::Pack("Bu paket haftada en fazla {0} kez alınabilir; pazartesi 03:00'te yenilenir. Ödeme "
                    "alınmadı.",
                    "This pack can be bought at most {0} time(s) per week; resets Monday 00:00 UTC. "
                    "Nothing was charged.",
                    {std::to_string(limit)})};
  }
  const bool hasCannons =
      std::ranges::count(PlayerStarterPackOnline::ContentsOf(pack), Goods::Cannon, &Goods::kind);
  return {.deliver =
              [&pack, account = order.account] {
                return PlayerStarterPackOnline::ServerGive(account, pack) == DeliveryResult::Given;
              },
          .success = FormatOrRaw(L("MARKET_STARTER_PACK_BOUGHT", "{0} satın alındı!"), pack.displayName) +
                     (hasCannons ? WayToEquip(L("DEPOT_CATEGORY_CANNONS", "Toplar")) : "")};
}

// ---- The answer

void PlayerMarketBuyerOnline::Refuse(std::string reason) {
  ServerNotice::ToOwner(identity(), std::move(reason));
}

void PlayerMarketBuyerOnline::TargetMarketResult(std::string message) {
  RewardMessageUI::Notify(message);
  if (message.find("\n-") != message.npos) UIAudioManager::Play("SFX/purchase");
}
