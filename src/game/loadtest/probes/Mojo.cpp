#include "common/maps/OwnShip.h"
#include "engine/Scene.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/hud/TopBarDrawers.h"
#include "game/loadtest/probes/Probes.h"
#include "game/loadtest/probes/Seen.h"

Routine ProbeMojo(LoadTestMode::Bot& bot) {
  co_await bot.WaitUntil([] { return OfOwnShip<PlayerWalletOnline>()->mojo >= 300; }, 120);
  co_await RealSeconds{2};
  CloseWelcome();
  TopBarDrawers::Press("MojoButton");
  co_await RealSeconds{1.2};
  const Object* window = Seen::Find("MojoWindowV2");
  if (!window) throw std::runtime_error("no MojoWindowV2");
  co_await bot.Shot("mojo_1_open.png");
  WriteFile(LoadTestMode::LogDir() / "mojo_hierarchy.txt", Scene::Current().Describe(window));
  int picture = 2;
  for (const size_t count : {0, 2, 3}) {  // 1, 25 and 100 draws
    co_await bot.Click("MojoWindowV2/Count", 0.3, count);
    co_await bot.Click("MojoWindowV2/Use", 2.5);
    co_await bot.Shot(fmt::format("mojo_{}_after_{}.png", picture++, count));
    bot.Row(fmt::format("mojo_ui_rows_after_{}", count), "{} mojo={}",
            Seen::Find("MojoWindowV2/Prizes/Content")->children().size(),
            OfOwnShip<PlayerWalletOnline>()->mojo);
  }
  bot.Row("mojo_ui_done", "{}", true);
}
