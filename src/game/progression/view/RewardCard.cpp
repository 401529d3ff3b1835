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
  UiLabel& amount = UiKit::Txt("Amount", card.rect(), Grouped(reward.amount), 13, UiKit::Title,
                               {TextSide::Center, TextHeight::Middle});
  amount.style.minSize = 9;
  amount.rect().Put({0.5f, 0}, {0.5f, 0}, {0, 4}, {78, 20});
  return card.rect();
}
