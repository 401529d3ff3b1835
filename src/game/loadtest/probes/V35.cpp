#include "common/maps/MapGridLayout.h"
#include "common/maps/MapLocationOnline.h"
#include "common/maps/OwnShip.h"
#include "engine/Scene.h"
#include "game/economy/PlayerItemInventoryOnline.h"
#include "game/loadtest/probes/Probes.h"
#include "game/loadtest/probes/Seen.h"
#include "game/npc/PlayerBonusMapOnline.h"
#include "game/platform/SettingsMenuV2.h"
#include "game/progression/view/LoginBonusPanelUI.h"
#include "game/sea/ScoutRangeRings.h"
#include "game/staff/AdminSystem.h"

namespace {

constexpr const char* kScout = "scouts_knowledge";

// The view stays on the map when the ship lies in its corner.
Routine LookFromTheCorner(LoadTestMode::Bot& bot) {
  const auto bounds = [] { return MapGridLayout::BoundsAround(&OfOwnShip<MapLocationOnline>()->object()); };
  const std::function<bool()> isInCorner = [bounds] {
    const Vec2 place = OfOwnShip<MapLocationOnline>()->object().position().Flat(), corner = bounds().min;
    return place.x < corner.x + 4 && place.y < corner.y + 4;
  };
  co_await bot.WaitUntil(isInCorner, 40);
  co_await RealSeconds{2.5};
  bot.Row("v35_toship_corner", "in_corner={}", isInCorner());
  co_await bot.Shot("v35_toship_frame.png");
}

Routine UseScout(LoadTestMode::Bot& bot) {
  auto& items = *OfOwnShip<PlayerItemInventoryOnline>();
  co_await bot.WaitUntil([] { return OfOwnShip<PlayerItemInventoryOnline>()->GetItemAmount(kScout) > 0; },
                         3600);
  items.ToServer<&PlayerItemInventoryOnline::CmdUseItem>(kScout);
  co_await RealSeconds{2};
  const auto rings = [] { return Scene::Current().First<ScoutRangeRings>(); };
  const std::function<bool()> isOver = [rings] { return !rings() || rings()->CannonRadius() <= 0; };
  bot.Row("v35_scout_on", "showing={} cannon={} harpoon={} boarding={}", !isOver(),
          rings() ? rings()->CannonRadius() : 0, rings() ? rings()->HarpoonRadius() : 0,
          rings() ? rings()->BoardingRadius() : 0);
  co_await bot.Shot("v35_scout_rings.png");
  co_await bot.WaitUntil(isOver, 30);
  bot.Row("v35_scout_off", "showing={}", !isOver());
}

Routine SetDailyLimits(LoadTestMode::Bot& bot) {
  co_await bot.WaitUntil([] { return OfOwnShip<AdminSystem>()->role == StaffRole::Admin; }, 3600);
  for (const int32_t limit : {0, 3}) {
    OfOwnShip<AdminSystem>()->ToServer<&AdminSystem::CmdAdminSetBonusMapDailyLimit>(limit);
    const std::function<bool()> isSet = [limit] {
      return OfOwnShip<PlayerBonusMapOnline>()->dailyLimit == limit;
    };
    co_await bot.WaitUntil(isSet, 20);
    bot.Row(fmt::format("v35_admin_set_{}", limit), "client_sees_limit={}",
            OfOwnShip<PlayerBonusMapOnline>()->dailyLimit);
    // The server makes a run without a limit meanwhile.
    const std::function<bool()> isHome = [] { return OfOwnShip<MapLocationOnline>()->IsOn(1, 1); };
    co_await RealSeconds{12};
    co_await bot.WaitUntil(isHome, 300);
  }
}

}  // namespace

Routine ProbeV35(LoadTestMode::Bot& bot) {
  co_await RealSeconds{4};
  Scene::Current().First<LoginBonusPanelUI>()->Close();
  auto& settings = *Scene::Current().First<SettingsMenuV2>();
  settings.Open();
  co_await NextFrame{};
  bot.Row("v35_settings_first_click", "panel_open={} (fixed: True; old: False = first click closes it again)",
          settings.IsOpen());
  settings.Close();
  co_await LookFromTheCorner(bot);
  co_await UseScout(bot);
  co_await SetDailyLimits(bot);
  bot.Row("v35_done", "{}", true);
}
