// The rewards that quests, login days, missions and ranks pay, as goods and as players read them.
#pragma once

#include <string>
#include <vector>

#include "common/content/QuestReward.h"
#include "game/economy/Delivery.h"
#include "render/Sprite.h"

struct RewardUtil {
  // Without the experience, which no depot has to hold.
  static std::vector<Goods> GoodsOf(const std::vector<QuestReward>& rewards);
  static int32_t QuestXpOf(const std::vector<QuestReward>& rewards);
  // Server. All of it has room; then all of it is given, experience included.
  static bool CanGrantAll(Object& ship, const std::vector<QuestReward>& rewards);
  static void GrantAll(Object& ship, const std::vector<QuestReward>& rewards, Caller caller = Caller::Here());
  // "+3.200 Gold", in the player's language.
  static std::string Label(const QuestReward& reward);
  static std::string Labels(const std::vector<QuestReward>& rewards);
  // What it is good for; empty where nobody has to be told.
  static std::string Use(const std::string& goodsId);
  // Its picture; null when there is none.
  static SpritePtr Icon(const QuestReward& reward);
};
