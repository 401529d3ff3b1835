#include "common/content/Databases.h"
#include "common/content/QuestDefinition.h"
#include "common/maps/MapLocationOnline.h"
#include "common/saving/PlayerSaveUtility.h"
#include "engine/Object.h"
#include "engine/Scene.h"
#include "game/combat/PlayerCombatOnline.h"
#include "game/loadtest/scenarios/Scenarios.h"
#include "game/npc/NpcIdentityOnline.h"
#include "game/npc/NpcPatrolController.h"
#include "game/progression/EventQuestManager.h"
#include "game/progression/PlayerLevelOnline.h"
#include "game/progression/PlayerQuestOnline.h"

namespace {

std::string ActiveQuests(Scenario& scenario) {
  std::string ids;
  for (const auto& [id, progress] : scenario.Of<PlayerQuestOnline>(0).activeQuests)
    ids += (ids.empty() ? "" : " ") + id;
  return ids;
}

Routine HuntForEvent(Scenario& scenario) {
  const QuestDefinition& quest = *QuestDatabase::GetQuest("event_quest1");
  const auto& here = scenario.Of<MapLocationOnline>(0);
  const Ref<NpcIdentityOnline> prey = scenario.FindNpc(0, "Horizon Seeker");
  prey->Sibling<NpcPatrolController>()->ServerPausePatrol(60);
  const Vec2 beside = prey->object().position().Flat() - Vec2{4, 2};
  scenario.Teleport(0, here.mapNumber, here.mapLayer, beside);
  scenario.Arm(0);
  co_await RealSeconds{2};
  const auto progress = [&] { return scenario.Of<PlayerQuestOnline>(0).GetProgress(quest)[0]; };
  const int32_t before = progress();
  auto& guns = scenario.Of<PlayerCombatOnline>(0);
  if (prey) {
    prey->currentHp = 1;
    guns.CmdStartAutoAttack(NetworkRef::To(*prey));
  }
  for (int i = 0; i < 80 && progress() == before; ++i) co_await RealSeconds{0.25};
  scenario.Row("3_seeker_kill_progress", "{} -> {}", before, progress());
  guns.ServerForceStopAttack();
}

}  // namespace

Routine PlayQuests(Scenario& scenario) {
  co_await RealSeconds{2};
  auto* event = Scene::Current().First<EventQuestManager>();
  if (!event || !QuestDatabase::GetQuest("event_quest1") || !QuestDatabase::GetQuest("event_quest2"))
    throw std::runtime_error("no event pool");
  event->todaysEventQuestIds = "event_quest1";
  // As the bot left it on the day of another quest.
  PlayerSaveUtility::SaveString(scenario.Account(0), "Quest_Active", "event_quest2=3;");
  PlayerSaveUtility::FlushNow(scenario.Account(0));
  scenario.Row("setup", "today={} saved_active=event_quest2=3", event->todaysEventQuestIds);
  co_await scenario.BotsJoin(1, 6);
  scenario.Row("1_active_after_login", "{}", ActiveQuests(scenario));

  auto& quests = scenario.Of<PlayerQuestOnline>(0);
  quests.CmdAcceptQuest("lv1_quest1");
  quests.CmdAcceptQuest("lv1_quest2");
  co_await RealSeconds{0.5};
  scenario.Row("2_accept_two_normal", "active={} count={}", ActiveQuests(scenario),
               quests.activeQuests.Size());
  quests.CmdAbandonQuest("lv1_quest2");
  quests.CmdAcceptQuest("event_quest1");
  co_await RealSeconds{0.5};
  scenario.Row("3_event_accepted", "active={}", ActiveQuests(scenario));
  co_await HuntForEvent(scenario);

  scenario.Of<PlayerLevelOnline>(0).currentLevel = 2;
  scenario.Row("4_level_set_2_with_active", "{}", ActiveQuests(scenario));
  co_await RealSeconds{15};
  scenario.Done();
}
