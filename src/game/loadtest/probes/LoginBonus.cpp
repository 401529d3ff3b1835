#include "common/maps/OwnShip.h"
#include "engine/Scene.h"
#include "game/loadtest/probes/Probes.h"
#include "game/loadtest/probes/Seen.h"
#include "game/progression/PlayerLoginBonusOnline.h"
#include "game/progression/view/LoginBonusPanelUI.h"

namespace {

constexpr const char* kClaimGift = "LoginBonusPanelUI/Claim";

const PlayerLoginBonusOnline& OwnCalendar() {
  return *OfOwnShip<PlayerLoginBonusOnline>();
}

Routine Look(LoadTestMode::Bot& bot, std::string key, std::string picture) {
  Scene::Current().First<LoginBonusPanelUI>()->Open();
  co_await RealSeconds{1};
  bot.Row("lb_ui_" + key, "monthLogins={} total={} claimable={} stagesClaimed={} buttonInteractable={}",
          OwnCalendar().monthLogins, OwnCalendar().totalLogins, OwnCalendar().ClaimableStages(),
          OwnCalendar().stagesClaimed, Seen::CanPress(kClaimGift));
  co_await bot.Shot(std::move(picture));
}

}  // namespace

Routine ProbeLoginBonus(LoadTestMode::Bot& bot) {
  co_await bot.WaitUntil([] { return OwnCalendar().monthLogins > 0; }, 120);
  co_await RealSeconds{2};
  bot.Row("lb_ui_button", "autoOpened={}", Scene::Current().First<LoginBonusPanelUI>()->IsOpen());
  co_await Look(bot, "day1", "lb_1_day1.png");
  co_await bot.WaitUntil(
      [] { return OwnCalendar().ClaimableStages() > 0 && OwnCalendar().stagesClaimed == 0; }, 400);
  co_await Look(bot, "ready", "lb_2_chest_ready.png");
  co_await bot.Click(kClaimGift);
  co_await Look(bot, "claimed", "lb_3_claimed.png");
  co_await bot.WaitUntil([] { return OwnCalendar().monthLogins > 30; }, 400);
  co_await Look(bot, "day31", "lb_4_day31.png");
  co_await bot.WaitUntil([] { return OwnCalendar().monthKey.Get() == "2026-11"; }, 400);
  co_await Look(bot, "november", "lb_5_november.png");
  bot.Row("lb_ui_done", "{}", true);
}
