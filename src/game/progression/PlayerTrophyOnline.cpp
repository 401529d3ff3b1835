#include "game/progression/PlayerTrophyOnline.h"

#include "engine/Object.h"
#include "game/economy/PlayerWorkshopOnline.h"
#include "game/progression/PlayerQuestOnline.h"
#include "game/progression/PlayerWeeklyContractsOnline.h"

void PlayerTrophyOnline::ServerAdd(const Object& captain, std::string_view key, int32_t amount) {
  if (key.empty() || amount < 1) return;
  PlayerWeeklyContractsOnline::ServerForward(captain, key, amount);
  PlayerWorkshopOnline::ServerForward(captain, key, amount);
  if (auto* quests = captain.Get<PlayerQuestOnline>()) quests->ServerNotifyProgress(key, amount);
}
