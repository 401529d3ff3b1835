#include "game/progression/view/RewardCard.h"

#include "base/Format.h"
#include "common/windows/TooltipUI.h"
#include "common/windows/UiKit.h"
#include "game/progression/RewardUtil.h"

UiRect& RewardCard::AddTo(UiRect& row, const QuestReward& reward) {
  UiImage& card = UiKit::Img("Reward", row, "well", true);
  card.rect().sizeDelta = {84, 88};
  card.object().Add<ItemTooltipTrigger>().SetContent(RewardUtil::Label(reward),
                                                     RewardUtil::Use(reward.rewardId));
  UiImage& icon = UiKit::Img("Icon", card.rect());
  icon.sprite = RewardUtil::Icon(reward);
  icon.keepsAspect = true;
  icon.object().SetActive(icon.sprite != nullptr);
  icon.rect().Stretch(12, 26, 12, 6);
  if (!icon.sprite) {  // its name instead, or nobody knows what it is
    UiLabel& name = UiKit::Txt("Name", card.rect(), RewardUtil::Label(reward), 12, UiKit::Text, kCentred);
    name.style.wraps = true;
    name.style.minSize = 8;
    name.rect().Stretch(4, 4, 4, 4);
    return card.rect();
  }
  UiLabel& amount = UiKit::Txt("Amount", card.rect(), Grouped(reward.amount), 13, UiKit::Title,
                               {TextSide::Center, TextHeight::Middle});
  amount.style.minSize = 9;
  amount.rect().anchorMin = {0, 0};
  amount.rect().anchorMax = {1, 0};
  amount.rect().SetOffsets({5, 4}, {-5, 24});
  return card.rect();
}
