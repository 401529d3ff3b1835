#include "game/economy/PlayerStarterPackOnline.h"

#include <algorithm>

#include "base/Format.h"
#include "common/Captain.h"
#include "common/content/Catalogue.h"
#include "common/content/StarterPackDefinition.h"
#include "common/localization/LocalizationManager.h"
#include "common/saving/PlayerSaveUtility.h"
#include "common/windows/ServerNotice.h"
#include "engine/Object.h"
#include "game/events/PearlEventManager.h"
#include "net/Network.h"

namespace {

std::string RedeemedKey(const StarterPackDefinition& pack) {
  return "StarterPack_" + pack.packId + "_Redeemed";
}

Goods::Kind KindOf(StarterPackRewardKind kind) {
  switch (kind) {
    case StarterPackRewardKind::Cannon:
      return Goods::Cannon;
    case StarterPackRewardKind::Harpoon:
      return Goods::Harpoon;
    case StarterPackRewardKind::Ammo:
      return Goods::Ammo;
    default:
      return Goods::Item;
  }
}

}  // namespace

std::string PlayerStarterPackOnline::ListOf(const StarterPackDefinition& pack) {
  std::string text;
  const auto add = [&text](std::string_view key, std::string_view turkish, const auto&... values) {
    text += (text.empty() ? "" : "\n") + FormatOrRaw(LocalizationManager::L(key, turkish), values...);
  };
  const auto number = &Grouped;
  if (pack.goldReward > 0) add("CHEST_GOLD_REWARD", "+{0} Altın", number(pack.goldReward));
  const int32_t times = PearlEventManager::GetPearlMultiplierFor(pack);
  const std::string pearls = number(pack.pearlReward * times);
  if (pack.pearlReward > 0 && times > 1)
    add("STARTERPACK_PEARL_EVENT_REWARD", "+{0} İnci (x{1} Etkinlik Bonusu! 🎉)", pearls, times);
  else if (pack.pearlReward > 0)
    add("CHEST_PEARL_REWARD", "+{0} İnci", pearls);
  if (pack.mojoReward > 0) add("STARTERPACK_MOJO_REWARD", "+{0} Mojo", number(pack.mojoReward));
  if (pack.premiumDays > 0) add("STARTERPACK_PREMIUM_REWARD", "+{0} Gün Premium", pack.premiumDays);
  if (pack.specialSkinId > 0) add("STARTERPACK_SKIN_REWARD", "🚢 Özel Gemi Tasarımı");
  for (const StarterPackExtraReward& extra : pack.extraRewards) {
    const std::string name = Goods{KindOf(extra.kind), extra.amount, extra.itemId}.Name();
    add("STARTERPACK_EXTRA_REWARD", "+{0}x {1}", number(extra.amount), name);
  }
  return text;
}

std::vector<Goods> PlayerStarterPackOnline::ContentsOf(const StarterPackDefinition& pack) {
  std::vector<Goods> contents;
  const auto add = [&](Goods::Kind kind, int64_t amount, std::string id = {}) {
    if (amount > 0) contents.push_back({kind, amount, std::move(id)});
  };
  add(Goods::Gold, pack.goldReward);
  add(Goods::Pearl, pack.pearlReward * PearlEventManager::GetPearlMultiplierFor(pack));
  add(Goods::Mojo, pack.mojoReward);
  add(Goods::PremiumDays, pack.premiumDays);
  if (pack.specialSkinId > 0) add(Goods::ShipSkin, 1, std::to_string(pack.specialSkinId));
  for (const StarterPackExtraReward& extra : pack.extraRewards)
    add(KindOf(extra.kind), extra.amount, extra.itemId);
  return contents;
}

std::string PlayerStarterPackOnline::FaultOf(const StarterPackDefinition& pack) {
  const auto contents = ContentsOf(pack);
  if (contents.empty()) return "içi boş";
  const auto unknown = std::ranges::find_if(contents, [](const Goods& each) { return !each.Describe(); });
  return unknown == contents.end() ? "" : Format("'{0}' diye bir ürün yok", unknown->id);
}

bool PlayerStarterPackOnline::ServerHasRedeemed(int32_t accountId, const StarterPackDefinition& pack) {
  return pack.oneTimeOnly && PlayerSaveUtility::LoadInt(accountId, RedeemedKey(pack)) == 1;
}

DeliveryResult PlayerStarterPackOnline::ServerGive(int32_t accountId, const StarterPackDefinition& pack,
                                                   Caller caller) {
  if (!ServerGuard() || accountId < 1 || ServerHasRedeemed(accountId, pack))
    return DeliveryResult::Impossible;
  DeliveryResult result;
  PlayerSaveUtility::SaveTogether([&] {
    result = Delivery::Give(accountId, ContentsOf(pack), caller);
    if (result == DeliveryResult::Given && pack.oneTimeOnly)
      PlayerSaveUtility::SaveInt(accountId, RedeemedKey(pack), 1);
  });
  const Captain captain = Captain::AtSea(accountId);
  auto* packs = captain ? captain.ship->object().Get<PlayerStarterPackOnline>() : nullptr;
  if (result != DeliveryResult::Given || !packs) return result;
  if (pack.oneTimeOnly && packs->IsLoaded()) packs->redeemedPackIds.Add(pack.packId);
  const std::string title =
      FormatOrRaw(LocalizationManager::L("STARTERPACK_RECEIVED_TITLE", "🎁 {0} paketi hesabına eklendi!"),
                  pack.displayName);
  ServerNotice::ToOwner(packs->identity(), title + "\n" + ListOf(pack));
  return result;
}

void PlayerStarterPackOnline::Load(int32_t accountId) {
  redeemedPackIds.Clear();
  for (const StarterPackDefinition& pack : ContentOf<Catalogue<StarterPackDefinition>>()) {
    if (ServerHasRedeemed(accountId, pack)) redeemedPackIds.Add(pack.packId);
  }
}
