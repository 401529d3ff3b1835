#include <set>

#include "base/Numbers.h"
#include "common/content/CastleDatabase.h"
#include "common/maps/OwnShip.h"
#include "engine/Clock.h"
#include "engine/CommandLine.h"
#include "engine/Input.h"
#include "engine/Program.h"
#include "engine/Scene.h"
#include "game/events/PlayerEventPuzzleOnline.h"
#include "game/events/view/EventPuzzlePanelUI.h"
#include "game/hud/TopPanelUI.h"
#include "game/islands/PlayerCastleOnline.h"
#include "game/loadtest/probes/Probes.h"
#include "game/loadtest/probes/Seen.h"
#include "render/Camera.h"
#include "ui/UiControl.h"
#include "ui/UiLabel.h"

namespace {

// How each button of the bar is laid out, those included that nobody sees now.
void DescribeButtons(LoadTestMode::Bot& bot, const Object& bar) {
  for (const UiButton* button : bar.GetAllBelow<UiButton>(Object::Which::All)) {
    const UiRect& rect = button->rect();
    bot.Row("topbar_rt", "{} active={} parent={} aMin={} aMax={} pivot={} pos={} size={}",
            button->object().name(), button->object().IsActive(), button->object().parent()->name(),
            rect.anchorMin, rect.anchorMax, rect.pivot, rect.anchoredPosition, rect.sizeDelta);
  }
}

// The buttons of the upper fifth, from the left, and which of them lie over each other.
void MeasureButtons(LoadTestMode::Bot& bot, const Object& bar) {
  struct Seat {
    std::string path;
    Rect area;
  };
  std::vector<Seat> seats;
  const Vec2 screen = Input::Current().screenSize;
  for (const UiButton* button : bar.GetAllBelow<UiButton>()) {
    const Rect area = button->rect().ScreenArea();
    if (area.min.y >= 0.8f * screen.y)
      seats.push_back({button->object().parent()->name() + '/' + button->object().name(), area});
  }
  std::ranges::stable_sort(seats, {}, [](const Seat& seat) { return seat.area.min.x; });
  for (const auto& [path, area] : seats)
    bot.Row("topbar_button", "{} x={:.0f}..{:.0f} y={:.0f}..{:.0f}", path, area.min.x, area.max.x, area.min.y,
            area.max.y);
  int overlaps = 0;
  for (size_t i = 0; i < seats.size(); ++i) {
    for (size_t j = i + 1; j < seats.size(); ++j) {
      const Rect both = seats[i].area.Intersection(seats[j].area);
      if (both.Width() <= 2 || both.Height() <= 2) continue;
      bot.Row("topbar_overlap", "{} <> {} {:.0f}px", seats[i].path, seats[j].path, both.Width());
      ++overlaps;
    }
  }
  bot.Row("topbar_bar", "barWidth={:.0f} screen={:.0f}x{:.0f} count={} overlaps={}",
          bar.Get<UiRect>()->Size().x, screen.x, screen.y, seats.size(), overlaps);
}

// With a better telescope the captain sees more of the sea.
Routine WatchVision(LoadTestMode::Bot& bot) {
  const float before = Camera::Main()->size;
  co_await bot.Shot("vision_before.png");
  const std::function<bool()> hasGrown = [before] { return Camera::Main()->size != before; };
  co_await bot.WaitUntil(hasGrown, 60);
  co_await RealSeconds{1};
  co_await bot.Shot("vision_after.png");
  const float after = Camera::Main()->size;
  bot.Row("topbar_vision",
          "orthoSize {:.2f} -> {:.2f} x{:.3f} castleVision%={} (expect x1.09 at telescope L5)", before, after,
          after / before, OfOwnShip<PlayerCastleOnline>()->GetValue(CastleStat::VisionPercent));
}

Routine WatchPuzzle(LoadTestMode::Bot& bot) {
  constexpr const char* kClaim = "EventPuzzlePanelUI/ClaimButton";
  const auto isComplete = [] { return OfOwnShip<PlayerEventPuzzleOnline>()->IsComplete(); };
  auto& window = *Scene::Current().First<EventPuzzlePanelUI>();
  window.Open();
  co_await RealSeconds{1};
  co_await bot.Shot("puzzle_0of4.png");
  bot.Row("topbar_puzzle_claim", "interactable={} complete={}", Seen::CanPress(kClaim), isComplete());
  co_await bot.WaitUntil(isComplete, 40);
  co_await RealSeconds{1.5};
  co_await bot.Shot("puzzle_4of4.png");
  bot.Row("topbar_puzzle_claim", "interactable={} complete={}", Seen::CanPress(kClaim), isComplete());
  window.Close();
}

// Each text that says where pumpkins float.
Routine WatchPumpkins(LoadTestMode::Bot& bot, int32_t seconds) {
  std::set<std::string> seen;
  const double end = Clock::Current().RealTime() + seconds;
  while (Clock::Current().RealTime() < end) {
    for (const UiLabel* label : Scene::Current().All<UiLabel>()) {
      const std::string text = label->text;
      const auto has = [&text](const char* word) { return text.find(word) != text.npos; };
      if (!has("Pumpkin") || !(has("Haritalar") || has("Maps")) || !seen.insert(text).second) continue;
      bot.Row("topbar_announce", "{}", text);
      CloseWelcome();
      co_await bot.Shot(fmt::format("pumpkin_announce_{}.png", seen.size()));
      break;  // what was seen may be gone after the picture
    }
    co_await RealSeconds{0.2};
  }
}

}  // namespace

Routine ProbeTopBar(LoadTestMode::Bot& bot) {
  const CommandLine& words = Program::Current().commandLine;
  const auto number = [&words](std::string_view word, int32_t otherwise) {
    return ParseInt(words.Choice(word, "")).value_or(otherwise);
  };
  co_await RealSeconds{static_cast<double>(number("-topbarwait", 14))};
  CloseWelcome();
  const auto* bar = Scene::Current().First<TopPanelUI>();
  if (!bar) throw std::runtime_error("no TopPanelUI");
  if (Object* staff = bar->object().FindBelow("AdminButton"); staff && words.Has("-topbaradmin")) {
    staff->SetActive(true);
    co_await bot.Click("Group_Menu", 1);  // it is an entry of this menu
  }
  co_await NextFrame{};
  DescribeButtons(bot, bar->object());
  MeasureButtons(bot, bar->object());
  const Vec2 screen = Input::Current().screenSize;
  co_await bot.Shot(fmt::format("topbar_{:.0f}x{:.0f}.png", screen.x, screen.y));
  if (words.Has("-visionwatch")) co_await WatchVision(bot);
  if (words.Has("-puzzleshot")) co_await WatchPuzzle(bot);
  if (words.Has("-pumpkinwatch")) co_await WatchPumpkins(bot, number("-pumpkinwatch", 90));
  bot.Row("topbar_done", "{}", true);
}
