#include "game/progression/RewardUtil.h"

#include <algorithm>

#include "base/Format.h"
#include "common/localization/HudUi.h"
#include "common/localization/ItemNameLocalizer.h"
#include "game/hud/SlotIcon.h"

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

std::string RewardUtil::Label(const QuestReward& reward) {
  const std::string name = reward.rewardType == QuestRewardType::Gold    ? HudUi::L("Altın", "Gold")
                           : reward.rewardType == QuestRewardType::Pearl ? HudUi::L("İnci", "Pearl")
                           : reward.rewardType == QuestRewardType::QuestXp
                               ? "XP"
                               : ItemNameLocalizer::LocalizeName(ToGoods(reward).Name());
  return Format("+{0} {1}", SlotIcon::Grouped(reward.amount), name);
}

std::string RewardUtil::Labels(const std::vector<QuestReward>& rewards) {
  std::string labels;
  for (const QuestReward& reward : rewards) labels += (labels.empty() ? "" : "   ") + Label(reward);
  return labels;
}
