// What keeping everything costs the server: saving 5,000 captains of 200 values each, recording events, and
// searching the audit files.
#include <benchmark/benchmark.h>

#include "common/saving/ActivityLog.h"
#include "common/saving/PlayerSaveUtility.h"
#include "engine/Clock.h"
#include "engine/Program.h"

namespace {

constexpr int kAccounts = 5000, kValues = 200;

struct Server {
  TemporaryFolder folder;
  Program program{{.dataFolder = folder.path(), .showsInterface = false}};
  Server() { program.clock.TurnByHand(FromUnixSeconds(1'766'000'000)); }
  void Frame() {
    program.clock.Advance(1.0 / 60);
    program.RunFrame();
  }
};

double Milliseconds(std::chrono::steady_clock::duration time) {
  return std::chrono::duration<double, std::milli>(time).count();
}

// One frame, while every captain has a changed value and wants to be saved. The target is 2 ms.
void FrameThatSaves(benchmark::State& state) {
  Server server;
  for (int account = 1; account <= kAccounts; ++account) {
    for (int i = 0; i < kValues; ++i) {
      PlayerSaveUtility::SaveInt(account, "SomeValueOfAPlayer" + std::to_string(i), account + i);
    }
  }
  PlayerSaveUtility::FlushAllAndWait(60s);
  int change = 0;
  double longest = 0;
  for (auto _ : state) {
    state.PauseTiming();
    for (int account = 1; account <= kAccounts; ++account) {
      PlayerSaveUtility::SaveInt(account, "Gold", ++change);
      PlayerSaveUtility::Flush(account);
    }
    state.ResumeTiming();
    const auto start = std::chrono::steady_clock::now();
    server.Frame();
    longest = std::max(longest, Milliseconds(std::chrono::steady_clock::now() - start));
  }
  state.counters["longest ms"] = longest;
}
BENCHMARK(FrameThatSaves)->Unit(benchmark::kMillisecond)->Iterations(300);

// From the last change to the last file, as when the server stops.
void SaveEveryone(benchmark::State& state) {
  Server server;
  int change = 0;
  for (auto _ : state) {
    for (int account = 1; account <= kAccounts; ++account) {
      PlayerSaveUtility::SaveInt(account, "Gold", ++change);
    }
    PlayerSaveUtility::FlushAllAndWait(120s);
  }
}
BENCHMARK(SaveEveryone)->Unit(benchmark::kMillisecond)->Iterations(3)->UseRealTime();

void PayInTheMarket(int account) {
  ActivityLog::Money(nullptr, account, "gold", -1500, 120'000, Caller::Here(), "Kaptan Ali");
}

// What the game thread pays for one event. The target is 5 µs.
void RecordPayment(benchmark::State& state) {
  Server server;
  for (auto _ : state) PayInTheMarket(7);
}
BENCHMARK(RecordPayment)->Unit(benchmark::kMicrosecond);

// The target is 200 MB of text a second.
void SearchFiles(benchmark::State& state, const ServerAuditLog::Filter& filter, bool isCompressed) {
  Server server;
  ServerAuditLog& log = ServerAuditLog::Current();
  for (int i = 0; i < 500'000; ++i) {
    PayInTheMarket(i % kAccounts + 1);
    if (i % 10'000 == 0) log.Flush();
  }
  log.Flush();
  if (isCompressed) {
    server.program.clock.Advance(3 * 86400.0);
    ServerAuditLog::Tick();
    log.Maintain();
  }
  int64_t bytes = 0;
  for (auto _ : state) {
    ServerAuditLog::ScanInfo info;
    benchmark::DoNotOptimize(log.SearchDisk(filter, 30, 100, info));
    bytes += info.scannedBytes;
  }
  state.SetBytesProcessed(bytes);
}
BENCHMARK_CAPTURE(SearchFiles, of_one_account, {.accountId = 77}, false)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(SearchFiles, by_name, {.name = "veli"}, false)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(SearchFiles, of_one_account_compressed, {.accountId = 77}, true)
    ->Unit(benchmark::kMillisecond);

}  // namespace

BENCHMARK_MAIN();
