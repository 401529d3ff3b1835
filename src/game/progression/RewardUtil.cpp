#include "game/progression/RewardUtil.h"

#include <algorithm>

#include "base/Format.h"
#include "base/Log.h"
#include "common/content/AmmoDefinition.h"
#include "common/content/BonusMapDatabase.h"
#include "common/content/CannonDefinition.h"
#include "common/content/Catalogues.h"
#include "common/content/Databases.h"
#include "common/content/HarpoonDefinition.h"
#include "common/content/MarketItemDefinition.h"
#include "common/content/UsableItemDefinition.h"
#include "common/localization/HudUi.h"
#include "common/localization/ItemNameLocalizer.h"
#include "engine/Object.h"
#include "game/economy/MarketItemTexts.h"
#include "game/npc/PlayerBonusMapOnline.h"
#include "game/progression/PlayerLevelOnline.h"

namespace {

Goods ToGoods(const QuestReward& reward) {
  const auto kind = [&reward] {
    switch (reward.rewardType) {
      case QuestRewardType::Pearl:
        return Goods::Pearl;
      case QuestRewardType::Item:
        return Goods::Item;
      case QuestRewardType::Ammo:
        return Goods::Ammo;
      case QuestRewardType::Cannon:
        return Goods::Cannon;
      case QuestRewardType::Harpoon:
        return Goods::Harpoon;
      case QuestRewardType::Gold:
      case QuestRewardType::QuestXp:
        break;
    }
    return Goods::Gold;
  }();
  return {kind, reward.amount, reward.rewardId};
}

}  // namespace

std::vector<Goods> RewardUtil::GoodsOf(const std::vector<QuestReward>& rewards) {
  std::vector<Goods> goods;
  for (const QuestReward& reward : rewards) {
    if (reward.rewardType != QuestRewardType::QuestXp && reward.amount > 0) goods.push_back(ToGoods(reward));
  }
  return goods;
}

int32_t RewardUtil::QuestXpOf(const std::vector<QuestReward>& rewards) {
  int64_t xp = 0;
  for (const QuestReward& reward : rewards) {
    if (reward.rewardType == QuestRewardType::QuestXp) xp += reward.amount;
  }
  return static_cast<int32_t>(std::clamp<int64_t>(xp, 0, INT32_MAX));
}

bool RewardUtil::CanGrantAll(Object& ship, const std::vector<QuestReward>& rewards) {
  return Delivery::Check(ship, GoodsOf(rewards)) == DeliveryResult::Given;
}

void RewardUtil::GrantAll(Object& ship, const std::vector<QuestReward>& rewards, Caller caller) {
  if (const DeliveryResult result = Delivery::Give(ship, GoodsOf(rewards), caller);
      result != DeliveryResult::Given)
    LogError("[Rewards] What had room was not given: {}", Labels(rewards));
  if (auto* level = ship.Get<PlayerLevelOnline>()) level->ServerAddQuestXp(QuestXpOf(rewards));
}

std::string RewardUtil::Label(const QuestReward& reward) {
  const std::string amount = "+" + Grouped(reward.amount);
  switch (reward.rewardType) {
    case QuestRewardType::Gold:
      return amount + " " + HudUi::L("Altın", "Gold");
    case QuestRewardType::Pearl:
      return amount + " " + HudUi::L("İnci", "Pearls");
    case QuestRewardType::QuestXp:
      return amount + " XP";
    default:
      return amount + "x " + ItemNameLocalizer::LocalizeName(ToGoods(reward).Name());
  }
}

std::string RewardUtil::Labels(const std::vector<QuestReward>& rewards) {
  std::string labels;
  for (const QuestReward& reward : rewards) labels += (labels.empty() ? "" : "   ") + Label(reward);
  return labels;
}

SpritePtr RewardUtil::Icon(const QuestReward& reward) {
  const auto of = [](const auto* definition) { return definition ? definition->icon : std::string(); };
  const std::string icon = [&]() -> std::string {
    if (!reward.icon.empty()) return reward.icon;
    switch (reward.rewardType) {
      case QuestRewardType::Gold:
        return "Icons/gold";
      case QuestRewardType::Pearl:
        return "Icons/pearl";
      case QuestRewardType::QuestXp:
        return "Icons/xp";
      case QuestRewardType::Item:
        if (const auto* item = ItemDatabase::GetItem(reward.rewardId)) return item->GetMainIcon();
        return {};
      case QuestRewardType::Ammo:
        return of(AmmoDatabase::GetAmmo(reward.rewardId));
      case QuestRewardType::Cannon:
        return of(CannonDatabase::GetCannon(reward.rewardId));
      case QuestRewardType::Harpoon:
        return of(HarpoonDatabase::Get(reward.rewardId));
    }
    return {};
  }();
  return icon.empty() ? nullptr : Sprites::Load(icon);
}

std::string RewardUtil::Use(const std::string& goodsId) {
  const auto& maps = ContentOf<BonusMapDatabase>();
  if (const int32_t map = std::max(maps.IndexOfPieceItem(goodsId), maps.IndexOfMapItem(goodsId)); map >= 0)
    return PlayerBonusMapOnline::HelpText(map);
  const MarketItemDefinition* offer = Content().market.Find(goodsId);
  return offer ? MarketItemTexts::Description(*offer) : std::string();
}
