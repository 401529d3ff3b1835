#include <algorithm>

#include "base/Text.h"
#include "common/content/Databases.h"
#include "common/content/PurchaseDefinitions.h"
#include "common/content/StarterPackDefinition.h"
#include "game/economy/Delivery.h"
#include "game/economy/PlayerStarterPackOnline.h"
#include "game/server/PlayerSessionSaveOnline.h"
#include "game/staff/AdminSystem.h"
#include "game/staff/CaptainsGoods.h"
#include "game/staff/CaptainsShipParts.h"

namespace {

// What is answered, with the captain's name and the amount.
struct CurrencyTexts {
  std::string_view currency, given, taken, nothingTaken;
};
constexpr CurrencyTexts kCurrencies[] = {
    {"gold", "{0} oyuncusuna {1} Altın verildi.", "{0} oyuncusundan {1} Altın alındı.",
     "{0} oyuncusunun yeterli Altını yok (istenen: {1})."},
    {"pearl", "{0} oyuncusuna {1} İnci verildi.", "{0} oyuncusundan {1} İnci alındı.",
     "{0} oyuncusunun yeterli İncisi yok (istenen: {1})."},
    {"coin", "{0} oyuncusuna {1} Coin verildi.", "{0} oyuncusundan {1} Coin alındı.",
     "{0} oyuncusunun yeterli Coin'i yok (istenen: {1})."},
    {"xp", "{0} oyuncusuna {1} XP verildi.", "{0} oyuncusundan {1} XP alındı. (Seviye düşürülmez.)",
     "{0} oyuncusunun alınacak XP'si yok."},
    {"elite", "{0} oyuncusuna {1} Elite Point verildi.", "{0} oyuncusundan {1} Elite Point alındı.",
     "{0} oyuncusundan 0 Elite Point alındı."},
    {"bp", "{0} oyuncusuna {1} BP verildi.", "{0} oyuncusundan {1} BP alındı.",
     "{0} oyuncusunun alınacak BP'si yok."},
    {"questxp", "{0} oyuncusuna {1} Quest XP verildi."},  // nobody can take it
};

const CurrencyTexts* TextsOf(std::string_view typed) {
  const auto currency = CaptainsGoods::CurrencyOf(typed);
  const auto* found = std::ranges::find(kCurrencies, currency, &CurrencyTexts::currency);
  return found == std::end(kCurrencies) ? nullptr : found;
}

std::string_view GivenText(Goods::Kind kind) {
  switch (kind) {
    case Goods::Cannon:
      return "{0} oyuncusuna {1} x{2} top verildi.";
    case Goods::Ammo:
      return "{0} oyuncusuna {1} x{2} cephane verildi.";
    case Goods::Sail:
      return "{0} oyuncusuna {1} x{2} yelken verildi.";
    case Goods::Harpoon:
      return "{0} oyuncusuna {1} x{2} zıpkın verildi.";
    default:
      return "{0} oyuncusuna {1} x{2} item verildi.";
  }
}

std::string UnknownGoods(std::string_view typed) {
  return Format("'{0}' adında bir eşya / top / gülle / yelken / zıpkın bulunamadı.", typed);
}

}  // namespace

// ---- Money and experience

void AdminSystem::CmdAdminGiveCurrency(int32_t targetAccountId, std::string currency, int64_t amount) {
  if (amount < 1) return;
  DoTo(targetAccountId, [&](Object& ship, const std::string& name) -> std::string {
    const CurrencyTexts* texts = TextsOf(currency);
    if (!texts) return "Bilinmeyen ekonomi tipi: " + currency;
    // Only money is kept in wider numbers.
    if (amount > INT32_MAX && !CaptainsGoods::IsMoney(texts->currency))
      return Format("Bir seferde en fazla {0} verilebilir.", Grouped(INT32_MAX));
    if (CaptainsGoods::Change(ship, texts->currency, amount) == 0) return "Hedefte uygun envanter yok.";
    return Format(texts->given, name, Grouped(amount));
  });
}

void AdminSystem::CmdAdminTakeCurrency(int32_t targetAccountId, std::string currency, int64_t amount) {
  if (amount < 1) return;
  DoTo(targetAccountId, [&](Object& ship, const std::string& name) {
    const CurrencyTexts* texts = TextsOf(currency);
    if (!texts || texts->taken.empty()) return "Bilinmeyen ekonomi tipi: " + currency;
    const int64_t taken = -CaptainsGoods::Change(ship, texts->currency, -amount);
    return taken > 0 ? Format(texts->taken, name, Grouped(taken))
                     : Format(texts->nothingTaken, name, Grouped(amount));
  });
}

// ---- Goods

void AdminSystem::CmdAdminGiveInventory(int32_t targetAccountId, std::string itemId, int32_t amount) {
  constexpr int32_t kMost = 1'000'000;
  if (amount < 1 || IsBlank(itemId)) return;
  amount = std::min(amount, kMost);
  DoTo(targetAccountId, [&](Object& ship, const std::string& name) -> std::string {
    if (const auto* pack = StarterPackDatabase::GetPack(Trim(itemId))) {
      const auto result = PlayerStarterPackOnline::ServerGive(targetAccountId, *pack);
      if (result == DeliveryResult::NoRoom) return "Hedefte uygun envanter yok.";
      return Format(result == DeliveryResult::Given ? "{0} oyuncusuna '{1}' starter pack verildi."
                                                    : "{0} bu paketi ('{1}') zaten almış, tekrar verilmedi.",
                    name, pack->displayName);
    }
    const auto give = [&ship](const Goods& goods) { return Delivery::GiveWhatFits(ship, goods).value_or(0); };
    if (const auto* premium = PremiumDatabase::Get(ToLower(Trim(itemId)))) {
      const int64_t days = give({Goods::PremiumDays, int64_t{premium->days} * amount});
      return Format("{0} oyuncusuna {1} gün Premium verildi.", name, Grouped(days));
    }
    const auto entry = InventoryIdResolver::Resolve(itemId);
    if (!entry) return UnknownGoods(itemId);
    const Goods goods = CaptainsGoods::Of(*entry, amount);
    const int64_t given = give(goods);
    if (given < 1) return "Hedefte uygun envanter yok.";
    return Format(GivenText(goods.kind), name, goods.id, Grouped(given));
  });
}

void AdminSystem::CmdAdminTakeInventory(int32_t targetAccountId, std::string itemId, int32_t amount) {
  if (amount < 1 || IsBlank(itemId)) return;
  DoTo(targetAccountId, [&](Object& ship, const std::string& name) {
    const auto entry = InventoryIdResolver::Resolve(itemId);
    if (!entry) return UnknownGoods(itemId);
    const Goods goods = CaptainsGoods::Of(*entry, amount);
    const int32_t before = CaptainsGoods::CountOf(ship, goods);
    CaptainsGoods::Take(ship, goods);
    const int32_t left = CaptainsGoods::CountOf(ship, goods);
    const std::string label =
        Format("{0} ({1}, {2})", entry->displayName.empty() ? entry->id : entry->displayName, entry->id,
               InventoryIdResolver::KindName(entry->kind));
    if (left == before) return Format("{0} oyuncusunda {1} yok — hiçbir şey silinmedi.", name, label);
    PartOf<PlayerSessionSaveOnline>(ship).ServerSaveNow();
    return Format("{0} oyuncusundan {1} x{2} silindi. Kalan: {3}.", name, label, Grouped(before - left),
                  Grouped(left));
  });
}
