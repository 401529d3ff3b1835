// Brings about what the probe of the top bar looks at: an event with its puzzle and its pumpkins, and a
// better telescope.
#include "base/Numbers.h"
#include "common/content/Catalogues.h"
#include "engine/CommandLine.h"
#include "engine/Program.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/events/HalloweenEventManager.h"
#include "game/events/PlayerEventPuzzleOnline.h"
#include "game/islands/PlayerCastleOnline.h"
#include "game/loadtest/scenarios/Scenarios.h"

namespace {

Routine CompletePuzzle(Scenario& scenario) {
  constexpr int32_t kAllPieces = 15;
  auto& puzzle = scenario.Of<PlayerEventPuzzleOnline>(0);
  puzzle.pieceMask = 0;
  puzzle.claimed = false;
  co_await RealSeconds{30};
  puzzle.pieceMask = kAllPieces;
}

Routine BuyTelescope(Scenario& scenario) {
  constexpr int32_t kSlot = 7;  // the second one of the third castle
  co_await RealSeconds{28};
  scenario.Of<PlayerWalletOnline>(0).ServerAddPearl(5'000'000);
  const auto& skills = Content().castles->skills;
  const auto telescope = static_cast<int32_t>(
      std::ranges::find(skills, "telescope", &CastleDatabase::Skill::id) - skills.begin());
  auto& castles = scenario.Of<PlayerCastleOnline>(0);
  std::string answers;
  for (int level = 1; level <= CastleDatabase::MaxLevel; ++level) {
    const std::string slot(castles.ServerBuySlotLevel(kSlot)), skill(castles.ServerBuySkillLevel(telescope));
    answers += slot + '/' + skill + ' ';
  }
  scenario.Row("visiontest", "{}{}", answers, castles.ServerActivate(telescope, kSlot));
}

Routine SendPumpkins(Scenario& scenario, int32_t delay) {
  co_await RealSeconds{static_cast<double>(delay)};
  for (const char* key : {"round1", "round2"}) {
    const auto maps = HalloweenEventManager::Instance()->ServerSpawnPumpkins();
    scenario.Row(key, "spawned={} (expect {} first round) maps={}", maps.size(),
                 HalloweenEventManager::Definition().pumpkinMapCount,
                 fmt::format("{}", fmt::join(maps, ", ")));
    co_await RealSeconds{4};
  }
}

}  // namespace

Routine PlayTopBar(Scenario& scenario) {
  const CommandLine& words = Program::Current().commandLine;
  co_await RealSeconds{2};
  Content().halloween->eventActive = true;
  HalloweenEventManager::Instance()->ServerRefresh();
  co_await scenario.BotsJoin(1, 0);
  if (words.Has("-puzzleserver")) co_await CompletePuzzle(scenario);
  if (words.Has("-visionserver")) co_await BuyTelescope(scenario);
  if (words.Has("-pumpkinspawn"))
    co_await SendPumpkins(scenario, ParseInt(words.Value("-pumpkindelay").value_or("")).value_or(45));
  scenario.Done();
}
