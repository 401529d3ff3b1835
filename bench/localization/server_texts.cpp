// Ten thousand server texts a second, as after a Kraken's death on a full map: 167 in each frame. A frame may
// spend one millisecond on them.
#include <benchmark/benchmark.h>

#include <algorithm>

#include "ThreadTime.h"
#include "base/Format.h"
#include "common/content/Catalogues.h"
#include "common/localization/HudUi.h"
#include "common/localization/LocalizationManager.h"
#include "common/localization/ServerTextTranslator.h"
#include "engine/Program.h"
#include "engine/Scene.h"

namespace {

constexpr int kTextsPerFrame = 167;

// No two alike, so that nothing is gained by remembering answers.
std::string ServerText(int number) {
  const std::string name = "Kaptan" + std::to_string(number);
  switch (number % 8) {
    case 0:
      return Format("{0} Altın kazandın.", number);
    case 1:
      return Format("{0} oyuncusunu batırdın.", name);
    case 2:
      return Format("Demir Gülle x{0} satın alındı.", number);
    case 3:
      return Format("{0} kişisi Kara Kraken Kalyonu tasarımını kazandı!", name);
    case 4:
      return HudUi::Pack("{0} pes etti.", "{0} surrendered.", {name});
    case 5:
      return Format("{0}: herkese merhaba, bugün Kraken için kim geliyor?", name);  // known to no table
    case 6:
      return Format("{0} Altın kazandın.\n{1} İnci kazandın.", number, number + 1);
    default:
      return Format("Filo adı değişti: {0} → {1}", name, number);
  }
}

void TranslateServerTexts(benchmark::State& state) {
  Program program({.resourceFolders = {Path(CORVANE_SOURCE_DIR) / "content"}});
  const Program::Use use(program);
  program.scene.Add("Localization").Add<LocalizationManager>().SetLanguage(GameLanguage::German);
  // As when the play screen appears: catalogues and phrases are loaded, and the worker is done.
  Content();
  HudUi::L("Gemi", "Ship");
  ServerTextTranslator::PrewarmAsync();
  ServerTextTranslator::Translate("Filo dolu.");

  std::vector<double> frames;
  int number = 0;
  for (auto _ : state) {
    state.PauseTiming();
    std::vector<std::string> texts;
    for (int i = 0; i < kTextsPerFrame; ++i) texts.push_back(ServerText(++number));
    state.ResumeTiming();
    const double start = ThreadMilliseconds();
    for (const std::string& text : texts) benchmark::DoNotOptimize(ServerTextTranslator::Translate(text));
    frames.push_back(ThreadMilliseconds() - start);
  }
  std::sort(frames.begin(), frames.end());
  state.counters["median_ms"] = frames[frames.size() / 2];
  state.counters["p99_ms"] = frames[frames.size() * 99 / 100];
  state.counters["worst_ms"] = frames.back();
}
BENCHMARK(TranslateServerTexts)->Iterations(6000)->Unit(benchmark::kMillisecond);

// What the worker does while the play screen loads.
void LearnTheGamesTexts(benchmark::State& state) {
  for (auto _ : state) {
    Program program({.resourceFolders = {Path(CORVANE_SOURCE_DIR) / "content"}});
    const Program::Use use(program);
    program.scene.Add("Localization").Add<LocalizationManager>().SetLanguage(GameLanguage::German);
    benchmark::DoNotOptimize(ServerTextTranslator::Translate("Filo dolu."));
  }
}
BENCHMARK(LearnTheGamesTexts)->Unit(benchmark::kMillisecond);

}  // namespace
