#include "game/progression/PvpDeeds.h"

#include "common/Captain.h"
#include "common/GameCalendar.h"
#include "common/content/QuestDefinition.h"
#include "common/content/TrophyProgressKeys.h"
#include "game/combat/PlayerBoardingOnline.h"
#include "game/combat/PlayerCombatOnline.h"
#include "game/progression/PlayerLevelOnline.h"
#include "game/progression/PlayerQuestOnline.h"
#include "game/progression/PlayerTrophyOnline.h"
#include "game/social/PlayerGuildOnline.h"

namespace {

int32_t LevelOf(const Object& captain) {
  const auto* level = captain.Get<PlayerLevelOnline>();
  return level ? level->currentLevel : 0;
}

}  // namespace

void PvpDeeds::OnCreate() {
  PlayerCombatOnline::CaptainSunk().Subscribe(*this, [this](const PlayerCombatOnline::Kill& kill) {
    if (!kill.isCounted) return;
    if (auto* quests = kill.killer.Get<PlayerQuestOnline>())
      quests->ServerNotifyKill(Captain::Of(kill.victim).name, QuestGoalType::KillPlayer);
    if (!MayCount(TrophyProgressKeys::PvpKill, kill.killer, kill.victim)) return;
    PlayerTrophyOnline::ServerAdd(kill.killer, TrophyProgressKeys::PvpKill, 1);
    if (LevelOf(kill.victim) >= LevelOf(kill.killer))
      PlayerTrophyOnline::ServerAdd(kill.killer, TrophyProgressKeys::PvpKillEqual, 1);
  });
  PlayerBoardingOnline::CaptainBoarded().Subscribe(
      *this, [this](const PlayerBoardingOnline::Boarding& boarding) {
        if (!boarding.hasSucceeded) {
          if (MayCount(TrophyProgressKeys::BoardingDefend, boarding.victim, boarding.boarder))
            PlayerTrophyOnline::ServerAdd(boarding.victim, TrophyProgressKeys::BoardingDefend, 1);
        } else if (MayCount(TrophyProgressKeys::BoardingWin, boarding.boarder, boarding.victim)) {
          PlayerTrophyOnline::ServerAdd(boarding.boarder, TrophyProgressKeys::BoardingWin, 1);
          PlayerTrophyOnline::ServerAdd(boarding.boarder, TrophyProgressKeys::BoardingGold, boarding.gold);
        }
      });
  PlayerBoardingOnline::NpcBoarded().Subscribe(*this, [](Object& captain) {
    if (auto* quests = captain.Get<PlayerQuestOnline>()) quests->ServerNotifyProgress("board_npc", 1);
  });
}

bool PvpDeeds::MayCount(std::string_view deed, const Object& captain, const Object& other) {
  const int32_t own = Captain::Of(captain).account, theirs = Captain::Of(other).account;
  if (own < 1 || theirs < 1 || own == theirs || PlayerGuildOnline::AreFleetMates(captain, other) ||
      LevelOf(other) < LevelOf(captain) - 1)
    return false;
  if (GameCalendar::IsOver(day_)) {
    day_ = GameCalendar::Today();
    today_.clear();
  }
  int& count = today_[{deed, own, theirs}];
  if (count >= CountsPerPairPerDay) return false;
  ++count;
  return true;
}
