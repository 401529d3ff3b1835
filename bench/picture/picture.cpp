// How long a frame takes that shows the sea with 100 ships, at 1280 by 720.
#include <benchmark/benchmark.h>

#include "app/Window.h"
#include "engine/TestProgram.h"
#include "gallery/Pages.h"
#include "render/Picture.h"

namespace {

struct Sea {
  Program program{
      {.resourceFolders = {Path(CORVANE_SOURCE_DIR) / "build/art", Path(CORVANE_SOURCE_DIR) / "content"}}};
  void Frame() {
    program.clock.Advance(1.0 / 60);
    program.RunFrame();
  }
  Sea() {
    program.clock.TurnByHand(FromUnixSeconds(1'766'000'000));
    ShowSea(program.scene);
  }
};

// What the main thread does: the scene, the draw list.
void ListOfTheSea(benchmark::State& state) {
  Sea sea;
  sea.Frame();
  for (auto _ : state) sea.Frame();
}
BENCHMARK(ListOfTheSea)->Unit(benchmark::kMillisecond);

// With the software renderer's part. Its threads work on while the next frame begins; at the end all are
// waited for.
void PictureOfTheSea(benchmark::State& state) {
  Sea sea;
  Window window(sea.program, {.isHidden = true});
  sea.Frame();
  for (auto _ : state) sea.Frame();
  Picture::Current().Capture();
  state.counters["calls"] = window.DrawCalls();
}
BENCHMARK(PictureOfTheSea)->Unit(benchmark::kMillisecond)->Iterations(300)->UseRealTime();

}  // namespace

BENCHMARK_MAIN();
