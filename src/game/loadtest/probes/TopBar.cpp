#include "base/Numbers.h"
#include "common/content/CastleDatabase.h"
#include "common/maps/OwnShip.h"
#include "engine/CommandLine.h"
#include "engine/Input.h"
#include "engine/Program.h"
#include "engine/Scene.h"
#include "game/islands/PlayerCastleOnline.h"
#include "game/loadtest/probes/Probes.h"
#include "game/progression/view/LoginBonusPanelUI.h"
#include "render/Camera.h"
#include "ui/UiControl.h"

namespace {

// The buttons of the upper fifth, from the left, and which of them lie over each other.
void MeasureButtons(LoadTestMode::Bot& bot) {
  struct Seat {
    std::string path;
    Rect area;
  };
  std::vector<Seat> seats;
  const Vec2 screen = Input::Current().screenSize;
  for (const UiButton* button : Scene::Current().All<UiButton>()) {
    const Rect area = button->rect().ScreenArea();
    if (area.min.y >= 0.8f * screen.y) seats.push_back({button->object().PathInTree(), area});
  }
  std::ranges::sort(seats, {}, [](const Seat& seat) { return seat.area.min.x; });
  int overlaps = 0;
  for (size_t i = 0; i < seats.size(); ++i) {
    bot.Row("topbar_button", "{} {}-{}", seats[i].path, seats[i].area.min, seats[i].area.max);
    for (size_t j = i + 1; j < seats.size(); ++j) {
      const Rect both = seats[i].area.Intersection(seats[j].area);
      if (both.Width() <= 2 || both.Height() <= 2) continue;
      bot.Row("topbar_overlap", "{} <> {} {:.0f}px", seats[i].path, seats[j].path, both.Width());
      ++overlaps;
    }
  }
  bot.Row("topbar_bar", "screen={:.0f}x{:.0f} count={} overlaps={}", screen.x, screen.y, seats.size(),
          overlaps);
}

// With a better telescope the captain sees more of the sea.
Routine WatchVision(LoadTestMode::Bot& bot) {
  const float before = Camera::Main()->size;
  co_await bot.Shot("vision_before.png");
  const std::function<bool()> hasGrown = [before] { return Camera::Main()->size > before * 1.08f; };
  co_await bot.WaitUntil(hasGrown, 60);
  co_await RealSeconds{1};
  co_await bot.Shot("vision_after.png");
  const float after = Camera::Main()->size;
  bot.Row("topbar_vision",
          "orthoSize {:.2f} -> {:.2f} x{:.3f} castleVision%={} (expect x1.09 at telescope L5)", before, after,
          after / before, OfOwnShip<PlayerCastleOnline>()->GetValue(CastleStat::VisionPercent));
}

}  // namespace

Routine ProbeTopBar(LoadTestMode::Bot& bot) {
  const CommandLine& words = Program::Current().commandLine;
  co_await RealSeconds{static_cast<double>(ParseInt(words.Value("-topbarwait").value_or("")).value_or(14))};
  Scene::Current().First<LoginBonusPanelUI>()->Close();
  MeasureButtons(bot);
  co_await bot.Shot("topbar.png");
  if (words.Has("-visionwatch")) co_await WatchVision(bot);
  bot.Row("topbar_done", "{}", true);
}
