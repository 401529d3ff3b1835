#include "common/content/RankDefinitions.h"
#include "engine/CommandLine.h"
#include "engine/Program.h"
#include "game/loadtest/scenarios/Scenarios.h"
#include "game/progression/PlayerRankOnline.h"
#include "game/progression/PlayerRankingStatsOnline.h"
#include "game/progression/RankingManagerOnline.h"
#include "game/server/ServerRestartManager.h"

namespace {

constexpr int32_t kBots = 3;

Routine EarnAndRestart(Scenario& scenario) {
  for (int32_t bot = 0; bot < kBots; ++bot) {
    scenario.Of<PlayerRankingStatsOnline>(bot).ServerAddBattlePoint(300 - 100 * bot);
    scenario.Row(fmt::format("before_restart_bot{}", bot), "acc={} rankId={} rankPoint={}",
                 scenario.Account(bot), scenario.Of<PlayerRankOnline>(bot).rankId,
                 RankingManagerOnline::Instance()->ServerGetRankPointByAccount(scenario.Account(bot)));
  }
  co_await RealSeconds{1};
  scenario.Row("trigger_daily_restart", "{}", true);
  ServerRestartManager::Instance()->DoShutdown();
}

}  // namespace

Routine PlayRankCycle(Scenario& scenario) {
  co_await scenario.BotsJoin(kBots, 5);
  if (Program::Current().commandLine.Choice("-rankcycle", "1") == "1") {
    co_await EarnAndRestart(scenario);
    co_return;
  }
  co_await RealSeconds{4};
  for (int32_t bot = 0; bot < kBots; ++bot) {
    const auto& rank = scenario.Of<PlayerRankOnline>(bot);
    const RankDefinition* definition = rank.GetCurrentRank();
    scenario.Row(fmt::format("after_restart_bot{}", bot), "acc={} rankId={} rankPoint={} def={}",
                 scenario.Account(bot), rank.rankId, rank.rankPoint,
                 definition
                     ? fmt::format("{} icon={}", definition->rankName, RowText::Of(!definition->icon.empty()))
                     : "NULL");
  }
  scenario.Done();
}
