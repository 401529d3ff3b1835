// How long a frame takes at 1280 by 720: a sea with 100 plain ships, the home port with all that moves in its
// water, 300 captains under way, and 30 ships in a fight, all in view.
#include <benchmark/benchmark.h>

#include <ctime>

#include "app/Window.h"
#include "engine/TestProgram.h"
#include "gallery/Pages.h"
#include "render/Picture.h"

namespace {

struct View {
  Program program{
      {.resourceFolders = {Path(CORVANE_SOURCE_DIR) / "build/art", Path(CORVANE_SOURCE_DIR) / "content"}}};
  void Frame() {
    program.clock.Advance(1.0 / 60);
    program.RunFrame();
    Picture::Current().list();
  }
  explicit View(void (*show)(Scene&)) {
    program.clock.TurnByHand(FromUnixSeconds(1'766'000'000));
    show(program.scene);
  }
};

// What the main thread does: the scene, the draw list.
void List(benchmark::State& state, void (*show)(Scene&)) {
  View view(show);
  view.Frame();
  for (auto _ : state) view.Frame();
}
BENCHMARK_CAPTURE(List, Sea, ShowSea)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(List, Fleet, ShowFleet)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(List, Fight, ShowFight)->Unit(benchmark::kMillisecond)->Iterations(600);

// With the software renderer's part. Its threads work on while the next frame begins; at the end all are
// waited for.
void Drawn(benchmark::State& state, void (*show)(Scene&)) {
  View view(show);
  Window window(view.program, {.isHidden = true});
  view.Frame();
  const std::clock_t start = std::clock();
  for (auto _ : state) view.Frame();
  Picture::Current().Capture();
  // Of all threads: other programs change it less than the time.
  state.counters["processor_ms"] = static_cast<double>(std::clock() - start) * 1000 / CLOCKS_PER_SEC /
                                   static_cast<double>(state.iterations());
  state.counters["calls"] = window.DrawCalls();
}
BENCHMARK_CAPTURE(Drawn, Sea, ShowSea)->Unit(benchmark::kMillisecond)->Iterations(300)->UseRealTime();
BENCHMARK_CAPTURE(Drawn, Harbour, ShowHarbour)->Unit(benchmark::kMillisecond)->Iterations(600)->UseRealTime();
BENCHMARK_CAPTURE(Drawn, Fleet, ShowFleet)->Unit(benchmark::kMillisecond)->Iterations(300)->UseRealTime();
BENCHMARK_CAPTURE(Drawn, Fight, ShowFight)->Unit(benchmark::kMillisecond)->Iterations(600)->UseRealTime();

}  // namespace

BENCHMARK_MAIN();
