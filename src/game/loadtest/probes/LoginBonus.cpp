#include "common/maps/OwnShip.h"
#include "engine/Scene.h"
#include "game/loadtest/probes/Probes.h"
#include "game/loadtest/probes/Seen.h"
#include "game/progression/PlayerLoginBonusOnline.h"
#include "game/progression/view/LoginBonusPanelUI.h"

namespace {

constexpr const char* kClaim = "LoginBonusPanelUI/Claim";

const PlayerLoginBonusOnline& Own() {
  return *OfOwnShip<PlayerLoginBonusOnline>();
}

Routine Look(LoadTestMode::Bot& bot, std::string key, std::string picture) {
  Scene::Current().First<LoginBonusPanelUI>()->Open();
  co_await RealSeconds{1};
  bot.Row("lb_ui_" + key, "monthLogins={} total={} claimable={} stagesClaimed={} buttonInteractable={}",
          Own().monthLogins, Own().totalLogins, Own().ClaimableStages(), Own().stagesClaimed,
          Seen::CanPress(kClaim));
  co_await bot.Shot(std::move(picture));
}

}  // namespace

Routine ProbeLoginBonus(LoadTestMode::Bot& bot) {
  co_await bot.WaitUntil([] { return Own().monthLogins > 0; }, 120);
  co_await RealSeconds{2};
  bot.Row("lb_ui_button", "autoOpened={}", Scene::Current().First<LoginBonusPanelUI>()->IsOpen());
  co_await Look(bot, "day1", "lb_1_day1.png");
  co_await bot.WaitUntil([] { return Own().ClaimableStages() > 0 && Own().stagesClaimed == 0; }, 400);
  co_await Look(bot, "ready", "lb_2_chest_ready.png");
  co_await bot.Click(kClaim);
  co_await Look(bot, "claimed", "lb_3_claimed.png");
  co_await bot.WaitUntil([] { return Own().monthLogins > 30; }, 400);
  co_await Look(bot, "day31", "lb_4_day31.png");
  co_await bot.WaitUntil([] { return Own().monthKey.Get() == "2026-11"; }, 400);
  co_await Look(bot, "november", "lb_5_november.png");
  bot.Row("lb_ui_done", "{}", true);
}
