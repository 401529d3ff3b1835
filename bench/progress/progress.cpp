// What it costs that everything counts: a hit on its way to missions, contracts, workshop, quests and
// trophies, and the leaderboards of 100,000 accounts.
#include <benchmark/benchmark.h>

#include "common/content/Catalogues.h"
#include "common/maps/SeaWorld.h"
#include "common/saving/PlayerModule.h"
#include "engine/Clock.h"
#include "engine/Program.h"
#include "engine/Scene.h"
#include "game/accounts/PlayerIdentityOnline.h"
#include "game/accounts/PlayerShip.h"
#include "game/combat/PvpFarmGuard.h"
#include "game/progression/PlayerQuestOnline.h"
#include "game/progression/PlayerRankingRequestOnline.h"
#include "game/progression/PlayerTrophyOnline.h"
#include "game/progression/RankingManagerOnline.h"
#include "net/MemoryTransport.h"
#include "net/Network.h"

namespace {

constexpr int32_t kCaptain = 7, kAccounts = 100'000;

struct Server {
  Program program{{.resourceFolders = {Path(CORVANE_SOURCE_DIR) / "content"}, .showsInterface = false}};
  const Program::Use use{program};
  MemoryNetwork wires;
  Object* ship = nullptr;

  Server() {
    program.clock.TurnByHand(FromUnixSeconds(1'766'000'000));
    Network::Current().StartServer(wires.Listen());
    RegisterPlayerShip(program.scene);
    ship = &program.scene.Instantiate(kPlayerShipTemplate);
    ship->Get<PlayerIdentityOnline>()->playerId = kCaptain;
    Network::Current().Spawn(*ship);
    for (const auto& part : ship->components()) {
      if (auto* module = CastComponent<PlayerModule>(part.get())) module->ServerLoad(kCaptain);
    }
    ship->Get<PlayerQuestOnline>()->ServerTryAcceptQuest("lv1_quest1");
    Frames(20);
  }
  void Frames(int count) {
    for (; count > 0; --count) {
      program.clock.Advance(0.1);
      program.RunFrame();
    }
  }
};

// The target is well under 1 µs for each of the five who count.
void HitThatNobodyCounts(benchmark::State& state) {
  const Server server;
  for (auto _ : state) PlayerTrophyOnline::ServerAdd(*server.ship, "hit:Nobody", 1);
}
BENCHMARK(HitThatNobodyCounts);

// It may cost no more than keeping the new value in mind.
void HitThatCounts(benchmark::State& state) {
  const Server server;
  const TrophyDefinition& trophy = *Content().trophies.begin();
  TrophyRequirement& deed = Content().trophies.Find(trophy.trophyId)->unlockRequirements[0];
  deed.requiredCount = INT32_MAX;
  for (auto _ : state) PlayerTrophyOnline::ServerAdd(*server.ship, deed.requirementKey, 1);
}
BENCHMARK(HitThatCounts);

// Whether it is still paid, on an evening when 30,000 pairs fight in a quarter of an hour.
void HitAmongManyPairs(benchmark::State& state) {
  constexpr int32_t kPairs = 30'000;
  const Server server;
  PvpFarmGuard& guard = PvpFarmGuard::Current();
  int32_t next = 0;
  for (; next < kPairs; ++next) guard.CountHit(kCaptain, 100 + next);
  for (auto _ : state) guard.CountHit(kCaptain, 100 + ++next % kPairs);
}
BENCHMARK(HitAmongManyPairs);

// No frame may take more than 5 ms.
struct Boards : Server {
  Boards() {
    program.scene.Add("Rankings").Add<RankingManagerOnline>();
    Frames(5);
    for (int32_t account = 1; account <= kAccounts; ++account) {
      const int64_t score = account * 7919LL % kAccounts;
      RankingManagerOnline::ServerSavePlayerSnapshot(
          {.accountId = account, .name = "Kaptan", .xp = score * 100, .battle = score});
    }
  }
  RankingManagerOnline& rankings() { return *RankingManagerOnline::Instance(); }
};

void OpenALeaderboard(benchmark::State& state) {
  Boards server;
  for (auto _ : state)
    benchmark::DoNotOptimize(server.rankings().ServerGetTop(RankingType::ExperiencePoints, 20, kCaptain));
}
BENCHMARK(OpenALeaderboard)->Unit(benchmark::kMillisecond);

void OpenTheSeasonLeague(benchmark::State& state) {
  const Boards server;
  const auto& requests = *server.ship->Get<PlayerRankingRequestOnline>();
  for (auto _ : state) benchmark::DoNotOptimize(requests.ServerBuildSeasonInfo());
}
BENCHMARK(OpenTheSeasonLeague)->Unit(benchmark::kMillisecond);

void AskHowFarTheNextRankIs(benchmark::State& state) {
  Boards server;
  server.rankings().ServerDailyReset();
  for (auto _ : state) {
    server.program.clock.Advance(31);  // nobody has asked for half a minute
    benchmark::DoNotOptimize(server.rankings().ServerGetRankHolderMinPoint(14, kCaptain));
  }
}
BENCHMARK(AskHowFarTheNextRankIs)->Unit(benchmark::kMillisecond);

// While the server goes down for the day.
void RankEverybody(benchmark::State& state) {
  Boards server;
  for (auto _ : state) server.rankings().ServerDailyReset();
}
BENCHMARK(RankEverybody)->Unit(benchmark::kMillisecond);

}  // namespace

BENCHMARK_MAIN();
