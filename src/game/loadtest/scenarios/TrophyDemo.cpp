#include "common/content/Catalogues.h"
#include "common/content/TrophyProgressKeys.h"
#include "common/maps/MapLocationOnline.h"
#include "common/saving/ActivityLog.h"
#include "game/economy/PlayerCannonInventoryOnline.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/loadtest/scenarios/Scenarios.h"
#include "game/npc/NpcIdentityOnline.h"
#include "game/progression/PlayerTrophyOnline.h"

namespace {

// What a captain has done in some months: the first trophy is one hit away.
constexpr std::pair<std::string_view, int32_t> kHits[] = {
    {"Gallows Crew", 1000}, {"Silver Cutlass", 1000},   {"Red Korsar", 999},         {"Spikeback Pike", 640},
    {"Coilfang Eel", 1000}, {"Bogfang Crocodile", 215}, {"Glacier Isopod", 500},     {"Moonfin Shark", 312},
    {"Reefclaw Crab", 87},  {"Duskwave Orca", 1000},    {"Jadeshell Turtle", 420},   {"Cinder Sawray", 133},
    {"Tortuga Gang", 800},  {"Thirteen Wolves", 1000},  {"Black Tide Raiders", 350}, {"Flying Dutchman", 260},
    {"Zezuro", 90},
};
constexpr std::pair<std::string_view, int32_t> kDeeds[] = {
    {TrophyProgressKeys::QuestComplete, 41},  {TrophyProgressKeys::HitTower, 380},
    {TrophyProgressKeys::TowerDestroyed, 12}, {TrophyProgressKeys::PvpKill, 57},
    {TrophyProgressKeys::BoardingWin, 23},    {TrophyProgressKeys::Level, 6},
    {TrophyProgressKeys::BattleRank, 9},
};

// In range, and towards the middle of the map, where there is room.
Routine GoNearKorsar(Scenario& scenario) {
  constexpr float kAway = 6.5f;
  const auto& here = scenario.Of<MapLocationOnline>(0);
  const Vec2 middle = Scenario::MiddleOf(here.mapNumber, here.mapLayer);
  const Vec2 korsar = scenario.FindNpc(0, "Red Korsar").object().position().Flat();
  const bool isThere =
      scenario.Teleport(0, here.mapNumber, here.mapLayer, korsar + (middle - korsar).Normalized() * kAway);
  scenario.Row("teleport_near_korsar", "{} dist_was={:.1f}", isThere, Distance(korsar, middle));
  co_await RealSeconds{2};
}

}  // namespace

Routine PlayTrophyDemo(Scenario& scenario) {
  // Nobody fires unasked: shelves are closed to a captain who fights.
  for (NpcTemplate& npc : Content().npcs) npc.detectionRange = 0;
  co_await scenario.BotsJoin(1, 2);
  {
    const auto context = ActivityLog::Context("loadtest", "trophy demo");
    scenario.Of<PlayerWalletOnline>(0).ServerAddPearl(500'000);
  }
  co_await GoNearKorsar(scenario);
  auto& cannons = scenario.Of<PlayerCannonInventoryOnline>(0);
  cannons.ServerAddCannonToDepot("cannon_60", 8);  // a long fight would be a long film
  cannons.ServerAutoEquipStrongestCannons();
  // For the trophies alone: missions and quests are not done by it.
  for (const auto& [name, count] : kHits)
    PlayerTrophyOnline::ServerAtLeast(scenario.Ship(0), TrophyProgressKeys::Hit(name), count);
  for (const auto& [key, count] : kDeeds) PlayerTrophyOnline::ServerAtLeast(scenario.Ship(0), key, count);
  auto& trophies = scenario.Of<PlayerTrophyOnline>(0);
  trophies.CmdUpgradeSlot("shelf_1", 0, 0);
  co_await RealSeconds{0.5};
  scenario.Row("prep", "unlockedRenegade={} hunterSlot={} pearl={}",
               trophies.IsTrophyUnlocked("t_renegade_colours"), trophies.GetSlotLevel("shelf_1", 0),
               scenario.Of<PlayerWalletOnline>(0).pearl);
  scenario.Done();
}
