#include "game/economy/ChestOnline.h"

#include <algorithm>

#include "base/Format.h"
#include "base/Numbers.h"
#include "common/content/Catalogue.h"
#include "common/content/SeaLootDefinitions.h"
#include "common/content/TrophyProgressKeys.h"
#include "common/localization/HudUi.h"
#include "common/localization/LocalizationManager.h"
#include "common/operators/BetaBoost.h"
#include "common/windows/ServerNotice.h"
#include "engine/Clock.h"
#include "engine/Object.h"
#include "game/combat/PlayerShipSkinOnline.h"
#include "game/combat/ShipSkinBonusManager.h"
#include "game/economy/Delivery.h"
#include "game/economy/DrawByWeight.h"
#include "game/economy/PlayerItemInventoryOnline.h"
#include "game/events/WinterEvent.h"
#include "game/progression/PlayerTrophyOnline.h"
#include "game/progression/TrophyBonusManager.h"
#include "net/NetworkIdentity.h"

namespace {

const ChestDefinition* Find(const std::string& kind) {
  return ContentOf<Catalogue<ChestDefinition>>().Find(kind);
}

// With what the captain's skin and trophies add.
Goods ContentsOf(const ChestRewardEntry& row, int32_t amount, const Object& captain) {
  if (row.rewardType == ChestRewardType::ShipSkin) return {Goods::ShipSkin, 1, std::to_string(row.skinId)};
  if (const auto* skin = captain.Get<ShipSkinBonusManager>())
    amount = ScaleHalfEven(amount, skin->GetChestRewardMultiplier());
  const int64_t boosted =
      BetaBoost::Loot(TrophyBonusManager::Boost(captain, TrophyStat::ChestRewardPercent, int64_t{amount}));
  switch (row.rewardType) {
    case ChestRewardType::Pearl:
      return {Goods::Pearl, boosted};
    case ChestRewardType::Item:
      return {Goods::Item, boosted, row.itemId};
    case ChestRewardType::Ammo:
      return {Goods::Ammo, boosted, row.itemId};
    default:
      return {Goods::Gold, boosted};
  }
}

std::string TextOf(const Goods& goods) {
  const auto line = [&](std::string_view key, std::string_view turkish) {
    return FormatOrRaw(LocalizationManager::L(key, turkish), Grouped(goods.amount));
  };
  switch (goods.kind) {
    case Goods::Gold:
      return line("CHEST_GOLD_REWARD", "+{0} Altın");
    case Goods::Pearl:
      return line("CHEST_PEARL_REWARD", "+{0} İnci");
    case Goods::ShipSkin:
      return line("CHEST_SKIN_REWARD", "🚢 Özel Gemi Tasarımı kazandın!");
    default:
      return Format("+{0}x {1}", Grouped(goods.amount), goods.Name());
  }
}

bool HasRoomForAll(Object& captain, const ChestDefinition& chest) {
  return std::ranges::all_of(chest.rewards, [&](const ChestRewardEntry& row) {
    return Delivery::Check(captain, {ContentsOf(row, row.maxAmount, captain)}) == DeliveryResult::Given;
  });
}

// What winter adds, as further lines of the notice.
std::string WinterBonus(Object& captain, const Caller& caller) {
  constexpr int32_t kSkin = 960;
  constexpr float kSkinChance = 0.01f;
  std::string text;
  if (!WinterEvent::IsActive()) return text;
  const auto* skins = captain.Get<PlayerShipSkinOnline>();
  if (skins && !skins->HasSpecialSkin(kSkin) && Random::Current().Chance(kSkinChance) &&
      Delivery::Give(captain, {{Goods::ShipSkin, 1, std::to_string(kSkin)}}, caller) == DeliveryResult::Given)
    text += "\n" + LocalizationManager::L("CHEST_WINTER_SKIN_REWARD", "❄ Snowman War Frigate tasarımı!");
  const Goods snowballs = {Goods::Ammo, Random::Current().WholeInclusive(50, 150), "snowball"};
  if (Delivery::Give(captain, {snowballs}, caller) == DeliveryResult::Given) text += "\n" + TextOf(snowballs);
  return text;
}

}  // namespace

SeaLoot::Look ChestOnline::LookOf(bool isOpen) const {
  const ChestDefinition* chest = Find(kind);
  if (!chest) return {};
  const std::string model = "Models3D/Chest_Live/" + chest->chestId;
  return isOpen ? Look{chest->openFrames, chest->openFps, 0.45f, true, model}
                : Look{chest->idleFrames, chest->idleFps, 0, false, model};
}

float ChestOnline::Reach() const {
  const ChestDefinition* chest = Find(kind);
  return chest ? chest->pickupRadius : 0;
}

bool ChestOnline::HasKey(const Object& captain, const ChestDefinition& chest) {
  const auto* items = captain.Get<PlayerItemInventoryOnline>();
  return items && items->GetItemAmount(chest.requiredKeyItemId) > 0;
}

void ChestOnline::OnCaptainsNear(const std::vector<Object*>& captains) {
  const ChestDefinition* chest = Find(kind);
  if (!chest) return;
  for (Object* captain : captains) {
    if (HasKey(*captain, *chest) && HasRoomForAll(*captain, *chest)) return OpenFor(*captain, *chest);
  }
  Refuse(*captains.front(), *chest);
}

void ChestOnline::OpenFor(Object& captain, const ChestDefinition& chest) {
  constexpr double kSecondsOpen = 0.8;
  const auto* skins = captain.Get<PlayerShipSkinOnline>();
  std::vector<ChestRewardEntry> rows = chest.rewards;
  std::erase_if(rows, [&](const ChestRewardEntry& row) {
    return row.rewardType == ChestRewardType::ShipSkin && skins && skins->HasSpecialSkin(row.skinId);
  });
  const ChestRewardEntry& row = DrawByWeight(rows.empty() ? chest.rewards : rows);
  const Goods goods =
      ContentsOf(row, Random::Current().WholeInclusive(row.minAmount, row.maxAmount), captain);
  const Caller caller = {TypeName(), "OpenChest"};
  if (!captain.Get<PlayerItemInventoryOnline>()->ServerConsumeItem(chest.requiredKeyItemId, 1, caller))
    return;
  Delivery::Give(captain, {goods}, caller);
  PlayerTrophyOnline::ServerAdd(captain, TrophyProgressKeys::ChestOpen, 1);
  Take(kSecondsOpen);
  ServerNotice::ToOwner(
      *captain.Get<NetworkIdentity>(),
      FormatOrRaw(LocalizationManager::L("CHEST_OPENED_TITLE", "🎁 {0} Açıldı!"), chest.displayName) + "\n" +
          TextOf(goods) + WinterBonus(captain, {TypeName(), "ServerWinterChestBonus"}));
}

void ChestOnline::Refuse(Object& captain, const ChestDefinition& chest) {
  // Once each time that the captain comes near.
  constexpr double kSecondsAway = 3;
  const double now = Clock::Current().GameTime();
  const bool isStillHere = lastRefused_.Get() == &captain && now < nextRefusal_;
  lastRefused_ = captain;
  nextRefusal_ = now + kSecondsAway;
  if (isStillHere) return;
  ServerNotice::ToOwner(
      *captain.Get<NetworkIdentity>(),
      HasKey(captain, chest)
          ? HudUi::Pack("📦 {0}: olası ödüller deponuza sığmıyor. Yer açınca tekrar yaklaşın; anahtarınız "
                        "harcanmadı.",
                        "📦 {0}: the possible rewards do not fit your storage. Free space and come back; your "
                        "key was not used.",
                        {chest.displayName})
          : FormatOrRaw(LocalizationManager::L("CHEST_NO_KEY", "🔒 {0} açmak için anahtarınız yok!"),
                        chest.displayName));
  if (!HasKey(captain, chest)) {
    ServerNotice::ToOwner(*captain.Get<NetworkIdentity>(),
                          HudUi::Pack("Sandık, biri anahtar getirene dek burada kalır.\n"
                                      "Anahtar markette satılır; bazı görevler de verir.",
                                      "It stays here until somebody brings a key.\n"
                                      "The market sells keys, and some quests bring one."));
  }
}
