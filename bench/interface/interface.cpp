// What the interface costs: the play screen in a fight, one of 600 elements that do not change, and how long
// a captain waits for each window.
#include <benchmark/benchmark.h>

#include "ThreadTime.h"
#include "app/Window.h"
#include "common/localization/HudUi.h"
#include "common/windows/KitWindow.h"
#include "engine/Clock.h"
#include "engine/Input.h"
#include "engine/Program.h"
#include "engine/Scene.h"
#include "gallery/Pages.h"
#include "render/Picture.h"
#include "render/text/GlyphWarmer.h"
#include "support/RichCaptain.h"

namespace {

constexpr Color kText = UiKit::Text;

// A chat of 100 lines, 24 rows of buttons with icon, name and amount, and 100 labels over the screen.
void BuildPlayScreen(Scene& scene) {
  UiRect& screen = UiCanvas::AddOverScreen(scene, "Hud").rect();
  UiImage& chat = UiKit::Img("Chat", screen, "well", true);
  chat.rect().Put({0, 0}, {0, 0}, {10, 10}, {420, 260});
  UiScroll& lines = UiKit::Scroll("Lines", chat.rect());
  UiGroup& column = lines.content->object().Add<UiGroup>();
  column.stretchesHeight = false;
  lines.content->object().Add<UiFitContent>().height = true;
  for (int i = 0; i < 100; ++i) {
    UiLabel& line = UiKit::Txt("Line", *lines.content, "", 14, kText);
    line.text =
        "<color=#4FC3F7>Kaptan " + std::to_string(i) + "</color>: Haydi, hep birlikte limana dönelim!";
    line.style.wraps = true;
  }
  for (int i = 0; i < 96; ++i) {
    UiButton& button = UiKit::Btn("Slot", screen, "Gülle " + std::to_string(i));
    button.rect().Put({1, 1}, {1, 1},
                      {-10 - 90.0f * static_cast<float>(i % 8), -60 - 50.0f * static_cast<float>(i / 8)},
                      {84, 44});
    UiKit::Img("Icon", button.rect(), "close").rect().Put({0, 1}, {0, 1}, {4, -4}, {16, 16});
    UiKit::Txt("Amount", button.rect(), std::to_string(i * 37), 12, kText).rect().Stretch(4, 0, 4, 24);
  }
  for (int i = 0; i < 100; ++i) {
    UiLabel& label = UiKit::Txt("Label", screen, "Şimşek " + std::to_string(i), 14, kText);
    label.rect().Put({0, 1}, {0, 1},
                     {10 + 110.0f * static_cast<float>(i % 10), -60 - 30.0f * static_cast<float>(i / 10)},
                     {104, 24});
    label.outlineWidth = 0.8f;
  }
}

enum class World { None, Sea };
void Run(benchmark::State& state, bool isDrawn, World world = World::None) {
  Program program({.resourceFolders = {CORVANE_SOURCE_DIR "/build/art"}});
  const Program::Use use(program);
  program.clock.TurnByHand(FromUnixSeconds(1'766'000'000));
  std::optional<Window> window;
  if (isDrawn) window.emplace(program, Window::Setup{.isHidden = true});
  if (world == World::Sea) ShowSea(program.scene);
  BuildPlayScreen(program.scene);
  Input::Current().mouse = {1800, 900};
  const auto frame = [&program] {
    program.clock.Advance(1.0 / 60);
    program.RunFrame();
    Picture::Current().list();
  };
  frame();
  for (auto _ : state) frame();
  // Waits for the software renderer's threads.
  Picture::Current().Capture();
  if (window) state.counters["calls"] = window->DrawCalls();
  size_t graphics = 0;
  Interface::Current().VisitGraphics([&graphics](const UiGraphic&, const UiSurroundings&) { ++graphics; });
  state.counters["elements"] = static_cast<double>(graphics);
  state.counters["drawn"] = static_cast<double>(Picture::Current().list().items().size());
}

// What the main thread does: the scene, the pointer, the layout, the draw list.
void ListOfTheInterface(benchmark::State& state) {
  Run(state, false);
}
BENCHMARK(ListOfTheInterface)->Unit(benchmark::kMillisecond);

// A host's frame in the middle of a fight with everything on, then the same without the interface. The
// difference is what the interface costs the main thread: its components, the pointer, the layout and the
// draw list.
void FrameOfAFight(benchmark::State& state) {
  Program program({.resourceFolders = {CORVANE_SOURCE_DIR "/build/art", CORVANE_SOURCE_DIR "/content"}});
  const Program::Use use(program);
  program.clock.TurnByHand(FromUnixSeconds(1'766'000'000));
  ShowPlayScreen(program.scene);
  program.scene.FindByName("Hud")->SetActive(state.range(0) == 1);
  Input::Current().mouse = {960, 60};
  for (auto _ : state) {
    program.clock.Advance(1.0 / 60);
    program.RunFrame();
    state.counters["drawn"] = static_cast<double>(Picture::Current().list().items().size());
  }
}
BENCHMARK(FrameOfAFight)
    ->ArgName("interface")
    ->Arg(1)
    ->Arg(0)
    ->Unit(benchmark::kMillisecond)
    ->Iterations(600);

// What a player waits for when a window shows its list anew: 100 rows of a picture, three texts and a button.
class ListWindow : public KitWindow {
 protected:
  TitlePair Title() const override { return {"Sıralama", "Ranking"}; }
  Vec2 Size() const override { return {900, 700}; }
  void BuildContent(UiRect& body) override {
    list_ = UiKit::Scroll("List", body).content;
    Vertical(*list_, 4);
  }
  void OnOpened() override {
    Clear(*list_);
    for (int i = 0; i < 100; ++i) {
      UiRect& row = Row(*list_, 40);
      Box(Panel("Icon", row, "close").rect(), 6, 6, 28, 28);
      Box(Label("Name", row, "Kaptan " + std::to_string(i), 14, kText).rect(), 44, 0, 260, 0);
      Box(Label("Guild", row, HudUi::L("Lonca yok", "No guild"), 14, kText).rect(), 310, 0, 200, 0);
      Box(Label("Points", row, std::to_string(i * 12345), 14, kText).rect(), 520, 0, 120, 0);
      Box(UiKit::Btn("Show", row, HudUi::L("Profil", "Profile")).rect(), 700, 4, 120, 32);
    }
  }

 private:
  Ref<UiRect> list_;
};

void AListShownAnew(benchmark::State& state) {
  Program program({.resourceFolders = {CORVANE_SOURCE_DIR "/build/art"}});
  const Program::Use use(program);
  program.clock.TurnByHand(FromUnixSeconds(1'766'000'000));
  BuildPlayScreen(program.scene);
  auto& window = program.scene.Add("Ranking").Add<ListWindow>();
  for (auto _ : state) {
    window.Open();
    program.clock.Advance(1.0 / 60);
    program.RunFrame();
    Picture::Current().list();
  }
}
BENCHMARK(AListShownAnew)->Unit(benchmark::kMillisecond);

// With the software renderer's part, at 1280 by 720.
void PictureOfTheInterface(benchmark::State& state) {
  Run(state, true);
}
BENCHMARK(PictureOfTheInterface)->Unit(benchmark::kMillisecond)->Iterations(300)->UseRealTime();

// The whole game: under the play screen a sea with 100 ships and their names.
void PictureOfTheGame(benchmark::State& state) {
  Run(state, true, World::Sea);
}
BENCHMARK(PictureOfTheGame)->Unit(benchmark::kMillisecond)->Iterations(300)->UseRealTime();

struct Opened : Component {
  double milliseconds = 0;  // that the first opening took
};

// From the click to the end of the frame that shows the window. The first time it is built.
void Opening(benchmark::State& state, Program& captain, KitWindow& window) {
  const Program::Use use(captain);
  const auto open = [&] {
    window.Open();
    captain.clock.Advance(1.0 / 60);
    captain.RunFrame();
    Picture::Current().list();
  };
  if (!window.object().Get<Opened>()) {
    const double start = ThreadMilliseconds();
    open();
    window.object().Add<Opened>().milliseconds = ThreadMilliseconds() - start;
  }
  window.Close();
  for (auto _ : state) {
    open();
    state.PauseTiming();
    window.Close();
    state.ResumeTiming();
  }
  state.counters["first"] = window.object().Get<Opened>()->milliseconds;
}

}  // namespace

int main(int count, char** words) {
  benchmark::Initialize(&count, words);
  Program captain({.resourceFolders = {CORVANE_SOURCE_DIR "/build/art", CORVANE_SOURCE_DIR "/content"}});
  captain.clock.TurnByHand(FromUnixSeconds(1'766'000'000));
  ComeRich();
  GlyphWarmer::Start(captain);
  Sail(60);  // as long as one looks at the sign-in screen and the first sea
  for (KitWindow* window : captain.scene.All<KitWindow>()) {
    window->Close();
    benchmark::RegisterBenchmark(("Opening/" + std::string(window->TypeName())).c_str(), Opening,
                                 std::ref(captain), std::ref(*window))
        ->Unit(benchmark::kMillisecond);
  }
  benchmark::RunSpecifiedBenchmarks();
}
