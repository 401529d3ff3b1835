// A reward's picture and amount on a small card, which tells the rest when it is pointed at.
#pragma once

struct QuestReward;
class UiRect;

struct RewardCard {
  static UiRect& AddTo(UiRect& row, const QuestReward& reward);
};
