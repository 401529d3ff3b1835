#include "game/store/RedeemCodes.h"

#include <algorithm>

#include "base/Format.h"
#include "base/Log.h"
#include "base/Text.h"
#include "base/Time.h"
#include "common/content/Catalogue.h"
#include "common/content/Databases.h"
#include "common/content/PurchaseDefinitions.h"
#include "common/localization/LocalizationManager.h"
#include "engine/Clock.h"
#include "net/Network.h"

const RedeemCodeDefinition* RedeemCodes::Find(const std::string& code) {
  const auto live = LiveConfig::RedeemCodes();
  if (const auto found = live->find(code); found != live->end()) return &found->second;
  const auto& builtIn = ContentOf<Catalogue<RedeemCodeDefinition>>();
  const auto found = std::ranges::find_if(
      builtIn, [&code](const RedeemCodeDefinition& each) { return ToUpper(Trim(each.code)) == code; });
  return found == builtIn.end() ? nullptr : &*found;
}

bool RedeemCodes::IsExpired(const RedeemCodeDefinition& definition) {
  const std::string_view date = Trim(definition.expiryDate);
  if (date.empty()) return false;
  for (const char* form : {"yyyy-MM-dd", "yyyy-MM-dd HH:mm", "yyyy-MM-ddTHH:mm:ss", "yyyy-MM-dd HH:mm:ss",
                           "yyyy-MM-ddTHH:mm:ssZ", "dd.MM.yyyy", "dd.MM.yyyy HH:mm"}) {
    if (const auto end = ParseTime(date, form)) return Clock::Current().UtcNow() > *end;
  }
  LogWarning("[Redeem] Son kullanma tarihi okunamadı, kod süresiz sayılıyor: {}", date);
  return false;
}

void RedeemCodes::Gifts::Add(Goods each, std::string_view key, std::string_view turkish,
                             const std::string& name) {
  if (each.amount < 1) return;
  summary += "\n" + FormatOrRaw(L(key, turkish), Grouped(each.amount), name);
  goods.push_back(std::move(each));
}

RedeemCodes::Gifts RedeemCodes::GiftsOf(const RedeemCodeDefinition& definition) {
  Gifts gifts;
  gifts.Add({Goods::Gold, definition.goldReward}, "CHEST_GOLD_REWARD", "+{0} Altın");
  gifts.Add({Goods::Pearl, definition.pearlReward}, "CHEST_PEARL_REWARD", "+{0} İnci");
  gifts.Add({Goods::Mojo, definition.mojoReward}, "REDEEM_MOJO_REWARD", "+{0} Mojo");
  gifts.Add({Goods::Coin, definition.coinReward}, "REDEEM_COIN_REWARD", "+{0} Coin");
  if (const std::string_view id = Trim(definition.premiumRewardId); !id.empty()) {
    if (const PremiumDefinition* premium = PremiumDatabase::Get(id))
      gifts.Add({Goods::PremiumDays, premium->days}, "REDEEM_PREMIUM_REWARD", "+{0} Gün Premium");
    else
      LogWarning("[Redeem] Premium tanımı bulunamadı: '{}'", id);
  }
  for (const RedeemItemReward& reward : definition.itemRewards) {
    const auto goods = Goods::Named(Trim(reward.itemId), reward.amount);
    if (goods)
      gifts.Add(*goods, "REDEEM_ITEM_REWARD", "+{0}x {1}", goods->Name());
    else
      LogWarning("[Redeem] '{}' hiçbir katalogda bulunamadı!", reward.itemId);
  }
  return gifts;
}

// ---- The file

void RedeemCodes::OnStart() {
  constexpr double kInterval = 3;
  if (Network::Current().IsServer()) Every(0, kInterval, [this] { CheckFile(); });
}

void RedeemCodes::CheckFile() {
  const auto codes = LiveConfig::RedeemCodes();
  if (std::exchange(checked_, codes) == codes) return;
  for (const auto& [code, definition] : *codes) {
    IsExpired(definition);
    GiftsOf(definition);
  }
}
