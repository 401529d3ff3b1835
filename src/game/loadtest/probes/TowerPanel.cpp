#include "common/maps/OwnShip.h"
#include "engine/Clock.h"
#include "game/hud/TopBarDrawers.h"
#include "game/loadtest/probes/Probes.h"
#include "game/loadtest/probes/Seen.h"
#include "game/social/PlayerGuildOnline.h"

namespace {

constexpr const char *kCard = "GuildPanelUI/Card_Current", *kSlot = "GuildPanelUI/Slot_1_1";

std::string StateOfTower() {
  const auto path = [](const char* name) { return fmt::format("{}/{}", kCard, name); };
  return fmt::format("{} | {} | button={}", Seen::Read(Seen::Find(path("Value"))),
                     Seen::Read(Seen::Find(path("RepairCost"))),
                     Seen::CanPress(path("RepairButton")) ? "on" : "off");
}

}  // namespace

// Of the tower whose number the islands' scenarios look at, too.
Routine ProbeTowerPanel(LoadTestMode::Bot& bot) {
  co_await bot.WaitUntil([] { return OfOwnShip<PlayerGuildOnline>()->guildId > 0; }, 300);
  co_await RealSeconds{6};
  TopBarDrawers::Press("GuildButton");
  co_await bot.Click("GuildPanelUI/Tab_Islands", 2);
  co_await bot.Click(kSlot, 2);
  if (!Seen::Find(kCard)) throw std::runtime_error("no tower panel");
  std::string last;
  int shots = 0;
  const double end = Clock::Current().RealTime() + 420;
  while (Clock::Current().RealTime() < end && OfOwnShip<PlayerGuildOnline>()->guildId > 0) {
    const std::string state = StateOfTower();
    if (std::exchange(last, state) != state) {
      bot.Row(fmt::format("towerpanel_state_{}", ++shots), "{}", state);
      co_await bot.Shot(fmt::format("towerpanel_{}.png", shots));
    }
    co_await RealSeconds{2};
  }
  bot.Row("towerpanel_done", "{}", shots);
}
