#include "game/economy/PlayerMarketBuyerOnline.h"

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
#include "game/combat/PlayerTimedBuffOnline.h"
#include "game/economy/Delivery.h"
#include "game/economy/MarketRules.h"
#include "game/economy/PlayerDeckOnline.h"
#include "game/economy/PlayerStarterPackOnline.h"
#include "game/economy/PlayerWalletOnline.h"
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

const auto L = &LocalizationManager::L;
constexpr std::string_view kGoldDeck = "gold_deck_", kEliteDeck = "elite_deck_";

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

// The number behind the prefix; nothing when the id has another one.
std::optional<int32_t> NumberAfter(std::string_view prefix, std::string_view id) {
  return id.starts_with(prefix) ? ParseInt(id.substr(prefix.size())) : std::nullopt;
}

std::string SpentSuffix(int64_t price, MarketCurrencyType currency) {
  return "\n-" + Grouped(price) + " " +
         (currency == MarketCurrencyType::Coin    ? "Coin"
          : currency == MarketCurrencyType::Pearl ? L("CURRENCY_PEARL", "İnci")
                                                  : L("CURRENCY_GOLD", "Altın"));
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
      terms.contents < seen.contents) {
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
  if (offer.itemId.starts_with(kGoldDeck) || offer.itemId.starts_with(kEliteDeck)) return {};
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
                 .total = PriceOf(offer, quantity, market).value_or(0),
                 .contents = offer.amountPerPurchase};
  if (const StarterPackDefinition* pack = StarterPackDatabase::GetPack(offer.itemId)) {
    for (const Goods& goods : PlayerStarterPackOnline::ContentsOf(*pack))
      terms.contents = SaturatingAdd(terms.contents, goods.amount);
  }
  return terms;
}

int32_t PlayerMarketBuyerOnline::BoughtThisWeek(const Order& order) {
  return PlayerSaveUtility::LoadInt(order.account, WeeklyKeyOf(order.offer.itemId));
}

// ---- What is for sale

PlayerMarketBuyerOnline::Purchase PlayerMarketBuyerOnline::Prepare(const Order& order) {
  const std::string& id = order.offer.itemId;
  if (const auto deck = NumberAfter(kGoldDeck, id)) return PrepareDeck(*deck, false);
  if (const auto deck = NumberAfter(kEliteDeck, id)) return PrepareDeck(*deck, true);
  if (const auto skin = NumberAfter("ship_skin_", id)) return PrepareSkin(order, *skin);

  if (StarterPackDatabase::GetPack(id)) return PreparePack(order);

  const int32_t limit = MarketPurchaseRules::WeeklyLimit(id), bought = BoughtThisWeek(order);
  if (limit > 0 && bought + int64_t{order.units} > limit) {
    return {
        HudUi::Pack("Bu üründen haftada en fazla {0} adet alınabilir. Bu hafta kalan: {1}. Ödeme alınmadı.",
                    "You can buy at most {0} of this item per week. Left this week: {1}. Nothing was "
                    "charged.",
                    {std::to_string(limit), std::to_string(std::max(0, limit - bought))})};
  }
  if (Purchase support = PrepareSupport(order); support.deliver || !support.refusal.empty()) return support;
  return PrepareGoods(order);
}

PlayerMarketBuyerOnline::Purchase PlayerMarketBuyerOnline::PrepareDeck(int32_t deck, bool isElite) {
  auto* decks = Sibling<PlayerDeckOnline>();
  if (!decks) return {L("MARKET_DECK_SYSTEM_NOT_FOUND", "Güverte sistemi bulunamadı!")};
  if (isElite) {
    if (!decks->CanBuyEliteDeck(deck)) {
      return {L("MARKET_ELITE_DECK_REQUIRES_8_GOLD",
                "Elit güverte için önce 8 altın güverteye sahip olmalısınız.")};
    }
    return {.deliver = [=] { return decks->ServerTryBuyEliteDeck(deck); },
            .success = FormatOrRaw(L("MARKET_ELITE_DECK_BOUGHT",
                                     "Elit Güverte {0} satın alındı! 1 altın güverte elit güverteye dönüştü. "
                                     "(+5.000 HP, +4 top slotu)"),
                                   deck)};
  }
  if (!decks->CanBuyGoldDeck(deck))
    return {L("MARKET_GOLD_DECK_UNAVAILABLE", "Bu altın güverte şu anda alınamaz.")};
  return {
      .deliver = [=] { return decks->ServerTryBuyDeck(deck); },
      .success = FormatOrRaw(
          L("MARKET_GOLD_DECK_BOUGHT", "Altın Güverte {0} satın alındı! (+5.000 HP, +6 top slotu)"), deck)};
}

PlayerMarketBuyerOnline::Purchase PlayerMarketBuyerOnline::PrepareSkin(const Order& order, int32_t skinId) {
  auto* skins = Sibling<PlayerShipSkinOnline>();
  if (!skins || !PlayerShipSkinOnline::GetSkin(skinId)) return {L("MARKET_ERROR_GENERIC", "Hata!")};
  if (skins->HasSpecialSkin(skinId)) return {L("MARKET_SKIN_ALREADY_OWNED", "Bu tasarıma zaten sahipsin!")};
  return {.deliver =
              [=] {
                skins->ServerUnlockSpecialSkin(skinId);
                return skins->HasSpecialSkin(skinId);
              },
          .success = FormatOrRaw(L("MARKET_SKIN_BOUGHT", "{0} satın alındı!"), order.offer.displayName)};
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
  return {.deliver =
              [&pack, account = order.account] {
                return PlayerStarterPackOnline::ServerGive(account, pack) == DeliveryResult::Given;
              },
          .success = FormatOrRaw(L("MARKET_STARTER_PACK_BOUGHT", "{0} satın alındı!"), pack.displayName)};
}

PlayerMarketBuyerOnline::Purchase PlayerMarketBuyerOnline::PrepareSupport(const Order& order) {
  auto* buffs = Sibling<PlayerTimedBuffOnline>();
  const std::string& id = order.offer.itemId;
  if (!buffs) return {};
  if (id == "gunner_support") {
    if (buffs->hasGunnerSupport) {
      return {HudUi::Pack("Topçu desteği zaten kalıcı olarak aktif; ödeme alınmadı.",
                          "Gunner support is already permanently active; nothing was charged.")};
    }
    return {.deliver =
                [buffs] {
                  buffs->ServerUnlockGunnerSupport();
                  return true;
                },
            .success = L("MARKET_GUNNER_SUPPORT_ACTIVATED", "Topçu desteği aktif edildi.")};
  }
  constexpr int64_t kDay = 86'400;
  struct Crew {
    std::string_view id;
    int32_t days;
    void (PlayerTimedBuffOnline::*add)(int32_t days);
    std::string_view key, turkish;
  };
  constexpr Crew kCrews[] = {
      {"repairman_john", 7, &PlayerTimedBuffOnline::ServerAddRepairmanJohnDays,
       "MARKET_REPAIRMAN_JOHN_ACTIVATED", "Tamirci John {0} gün aktif edildi."},
      {"fuse_boy", 14, &PlayerTimedBuffOnline::ServerAddFuseBoyDays, "MARKET_FUSE_BOY_ACTIVATED",
       "Fuse Boy {0} gün aktif edildi."},
      {"gun_loader", 14, &PlayerTimedBuffOnline::ServerAddGunLoaderDays, "MARKET_GUN_LOADER_ACTIVATED",
       "Gun Loader {0} gün aktif edildi."},
      {"crystal_blessing", 1, &PlayerTimedBuffOnline::ServerAddCrystalBlessingDays,
       "MARKET_CRYSTAL_BLESSING_ACTIVATED", "Kristal Nimeti {0} günlük aktif edildi."}};
  for (const Crew& crew : kCrews) {
    if (crew.id != id) continue;
    const int32_t days = order.quantity * crew.days;
    const auto* premium = Sibling<PlayerPremiumOnline>();
    const bool isPremiums = id == "repairman_john" && premium && premium->IsPremium();
    const int64_t wait = id == "fuse_boy" ? buffs->GetGunLoaderRemainingSeconds() : 0;
    return {.deliver =
                [buffs, add = crew.add, days] {
                  (buffs->*add)(days);
                  return true;
                },
            .success = isPremiums ? L("MARKET_REPAIRMAN_JOHN_PREMIUM_SYNCED",
                                      "Tamirci John aktif edildi! Premium'un süresi boyunca geçerli.")
                       : wait > 0
                           ? FormatOrRaw(L("MARKET_FUSE_BOY_WAITS",
                                           "Fuse Boy {0} günlüğüne tutuldu. Gun Loader gidince başlar, "
                                           "kalan gün: {1}"),
                                         days, (wait + kDay - 1) / kDay)
                           : FormatOrRaw(L(crew.key, crew.turkish), days)};
  }
  return {};
}

PlayerMarketBuyerOnline::Purchase PlayerMarketBuyerOnline::PrepareGoods(const Order& order) {
  const std::string& id = order.offer.itemId;
  const auto goods = id.starts_with("premium_")
                         ? Goods{Goods::PremiumDays, order.units}
                         : Goods::Named(id, order.units).value_or(Goods{Goods::Item, 0});
  if (Delivery::Check(object(), {goods}) != DeliveryResult::Given) {
    return {L("MARKET_DELIVERY_UNAVAILABLE",
              "Ürün teslim edilemiyor veya envanter sınırı aşılıyor. Ödeme alınmadı.")};
  }
  const std::string& name = order.offer.displayName;
  const std::string units = Grouped(order.units);
  std::string success;
  switch (goods.kind) {
    case Goods::PremiumDays:
      success = FormatOrRaw(L("MARKET_PREMIUM_ACTIVATED", "Premium {0} gün eklendi."), units);
      break;
    case Goods::Pirate:
      success = FormatOrRaw(L("MARKET_PIRATE_BOUGHT", "{0} adet {1} satın alındı!"), units, name);
      break;
    case Goods::Cannon:
    case Goods::Sail:
      success = FormatOrRaw(L("MARKET_ADDED_TO_DEPOT", "{0} x{1} depoya eklendi."), name, units);
      break;
    case Goods::Item:
      success = FormatOrRaw(L("MARKET_ITEM_BOUGHT", "{0} x{1} satın alındı."), name, units);
      break;
    default:
      success = FormatOrRaw(L("MARKET_ADDED_TO_STORAGE", "{0} x{1} envantere eklendi."), name, units);
  }
  return {.deliver = [this, goods] { return Delivery::Give(object(), {goods}) == DeliveryResult::Given; },
          .success = std::move(success)};
}

// ---- The answer

void PlayerMarketBuyerOnline::Refuse(std::string reason) {
  ServerNotice::ToOwner(identity(), std::move(reason));
}

void PlayerMarketBuyerOnline::TargetMarketResult(std::string message) {
  RewardMessageUI::Notify(message);
  if (message.find("\n-") != message.npos) UIAudioManager::Play("SFX/purchase");
}
