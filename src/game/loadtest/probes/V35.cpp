#include "common/maps/MapGridLayout.h"
#include "common/maps/MapLocationOnline.h"
#include "common/maps/OwnShip.h"
#include "engine/Clock.h"
#include "engine/Scene.h"
#include "game/economy/PlayerItemInventoryOnline.h"
#include "game/hud/CombatInfoPanelUI.h"
#include "game/hud/TopBarDrawers.h"
#include "game/loadtest/TableFile.h"
#include "game/loadtest/probes/Probes.h"
#include "game/loadtest/probes/Seen.h"
#include "game/npc/PlayerBonusMapOnline.h"
#include "game/platform/SettingsControlsUI.h"
#include "game/platform/SettingsMenuV2.h"
#include "game/sea/SeaCameraController.h"
#include "game/sea/ships/ScoutRangeRings.h"
#include "game/sea/water/MapEdgeWall.h"
#include "game/staff/AdminSystem.h"
#include "game/staff/view/AdminPanelUI.h"
#include "ui/UiLabel.h"
#include "ui/UiTextField.h"

namespace {

constexpr const char* kScout = "scouts_knowledge";

// Each new text of the target's hit points, for as long as the bot runs.
Routine RecordTarget(LoadTestMode::Bot&) {
  TableFile table(LoadTestMode::LogDir() / "v35_panel.csv", "t_s,target_hp_text");
  const double start = Clock::Current().RealTime();
  for (std::string last;; co_await NextFrame{}) {
    const auto* panel = Scene::Current().First<CombatInfoPanelUI>();
    const Object* hp = panel ? panel->object().FindBelow("HpText", Object::Which::ActiveOnly) : nullptr;
    const std::string text = hp ? hp->Get<UiLabel>()->text : last;
    if (std::exchange(last, text) != text)
      table.Add(fmt::format("{:.3f},{}", Clock::Current().RealTime() - start, RowText::OneField(text)));
  }
}

Routine LookAtSettings(LoadTestMode::Bot& bot) {
  auto& settings = *Scene::Current().First<SettingsMenuV2>();
  TopBarDrawers::Press("SettingsButton");
  co_await NextFrame{};
  bot.Row("v35_settings_first_click", "panel_open={} (fixed: True; old: False = first click closes it again)",
          settings.IsOpen());
  settings.Show(SettingsMenuV2::Page::Keys);
  co_await RealSeconds{0.5};
  const auto row = [](std::string_view action) { return fmt::format("SettingsMenuV2/Keys/{}", action); };
  std::string rows;
  for (const auto& action : SettingsControlsUI::Actions())
    rows += fmt::format("{}={} ", action.id, Seen::Read(Seen::Find(row(action.id) + "/Key")));
  bot.Row("v35_controls_rows", "{}", rows);
  const Object* boarding = Seen::Find(row("Boarding"));
  bot.Row("v35_boarding_row", "{}",
          boarding ? fmt::format("found pos={} texts=[{}]",
                                 RowText::Of(boarding->Get<UiRect>()->anchoredPosition), Seen::Read(boarding))
                   : "not found");
  co_await bot.Shot("v35_controls.png");
  settings.Close();
}

// How far the camera looks past the map's edge, where mist does not hide it any more.
float SeenOutside(const Rect& map) {
  const Rect seen = Camera::Main()->SeenGround();
  const Vec2 hidden = seen.Size() * (MapEdgeWall::IsVisible() ? 0.45f : 0);
  return std::max({0.0f, map.min.x - hidden.x - seen.min.x, seen.max.x - map.max.x - hidden.x,
                   map.min.y - hidden.y - seen.min.y, seen.max.y - map.max.y - hidden.y});
}

// The view stays on the map when the captain goes back to a ship in its corner. Only presses that brought the
// ship into view count.
Routine LookFromTheCorner(LoadTestMode::Bot& bot) {
  constexpr int kPresses = 8;
  constexpr double kUntilTheOtherIsHere = 320;
  const auto bounds = [] { return MapGridLayout::BoundsAround(&OfOwnShip<MapLocationOnline>()->object()); };
  const std::function<bool()> isInCorner = [bounds] {
    const Vec2 place = OfOwnShip<MapLocationOnline>()->object().position().Flat(), corner = bounds().min;
    return place.x < corner.x + 4 && place.y < corner.y + 4;
  };
  co_await bot.WaitUntil(isInCorner, kUntilTheOtherIsHere);
  if (!isInCorner()) {
    bot.Row("v35_toship_corner", "the ship never came to the corner");
    co_return;
  }
  co_await RealSeconds{2.5};
  int outside = 0, presses = 0;
  float worst = 0;
  for (int press = 0; press < kPresses; ++press) {
    auto& view = *SeaCameraController::Instance();
    view.SetFollowPlayer(false);
    view.object().SetPosition({bounds().Center(), view.object().position().z});
    co_await NextFrame{};
    co_await bot.Click("CenterShipButton", 0);
    co_await EndOfFrame{};
    const float seen = SeenOutside(bounds());
    presses +=
        Camera::Main()->SeenGround().Contains(OfOwnShip<MapLocationOnline>()->object().position().Flat());
    outside += seen > 0.01f;
    worst = std::max(worst, seen);
    if (press == 0) co_await bot.Shot("v35_toship_frame.png");
    co_await RealSeconds{0.3};
  }
  bot.Row("v35_toship_corner", "presses={} frames_showing_outside_map={} worst={:.2f}u (fixed: 0)", presses,
          outside, worst);
}

Routine UseScout(LoadTestMode::Bot& bot) {
  constexpr const char* kSign = "ActiveBuffPanel/scout";
  const auto hasItem = [] { return OfOwnShip<PlayerItemInventoryOnline>()->GetItemAmount(kScout) > 0; };
  co_await bot.WaitUntil(hasItem, 3600);  // the server has much to do before
  if (!hasItem()) {
    bot.Row("v35_scout", "no item (old build)");
    co_return;
  }
  CloseWelcome();
  OfOwnShip<PlayerItemInventoryOnline>()->ToServer<&PlayerItemInventoryOnline::CmdUseItem>(kScout);
  co_await RealSeconds{2};
  const auto rings = [] { return Scene::Current().First<ScoutRangeRings>(); };
  const std::function<bool()> isOver = [rings] { return !rings() || rings()->CannonRadius() <= 0; };
  bot.Row("v35_scout_on", "showing={} cannon={} harpoon={} boarding={} buffSlot={} text={}", !isOver(),
          rings() ? rings()->CannonRadius() : 0, rings() ? rings()->HarpoonRadius() : 0,
          rings() ? rings()->BoardingRadius() : 0, Seen::Find(kSign) != nullptr,
          Seen::Read(Seen::Find(kSign)));
  co_await bot.Shot("v35_scout_rings.png");
  co_await bot.WaitUntil(isOver, 30);
  co_await RealSeconds{0.5};
  bot.Row("v35_scout_off", "showing={} buffSlotVisible={}", !isOver(), Seen::Find(kSign) != nullptr);
  co_await bot.Shot("v35_scout_after.png");
}

// With the staff's panel, once the server has made this captain an administrator.
Routine SetDailyLimits(LoadTestMode::Bot& bot) {
  constexpr const char *kInput = "AdminPanelUI/BonusLimitInput", *kSave = "AdminPanelUI/BonusLimitSaveButton",
                       *kCurrent = "AdminPanelUI/BonusLimitCurrent";
  const auto isAdmin = [] { return OfOwnShip<AdminSystem>()->role == StaffRole::Admin; };
  co_await bot.WaitUntil(isAdmin, 3600);
  if (!isAdmin()) {
    bot.Row("v35_admin_row", "not admin / no panel");
    co_return;
  }
  auto& panel = *Scene::Current().First<AdminPanelUI>();
  TopBarDrawers::Press("AdminButton");
  co_await NextFrame{};
  bot.Row("v35_admin_first_click", "panel_open={} (fixed: True)", panel.IsOpen());
  if (!panel.IsOpen()) panel.Open();
  panel.Show(AdminPanelUI::Page::Economy);
  co_await RealSeconds{0.6};
  bot.Row("v35_admin_row", "input={} button={} current='{}'", Seen::Find(kInput) != nullptr,
          Seen::Find(kSave) != nullptr, Seen::Read(Seen::Find(kCurrent)));
  co_await bot.Shot("v35_admin_limit_row.png");
  for (const int32_t limit : {0, 3}) {
    if (Object* input = Seen::Find(kInput)) input->Get<UiTextField>()->Set(std::to_string(limit));
    co_await bot.Click(kSave, 0);
    const std::function<bool()> isSet = [limit] {
      return OfOwnShip<PlayerBonusMapOnline>()->dailyLimit == limit;
    };
    co_await bot.WaitUntil(isSet, 20);
    co_await RealSeconds{0.5};
    bot.Row(fmt::format("v35_admin_set_{}", limit), "client_sees_limit={} current='{}'",
            OfOwnShip<PlayerBonusMapOnline>()->dailyLimit, Seen::Read(Seen::Find(kCurrent)));
    if (limit > 0) continue;
    co_await bot.Shot("v35_admin_limit_unlimited.png");
    co_await RealSeconds{12};  // the server begins a run without a limit
  }
  panel.Close();
}

}  // namespace

Routine ProbeV35(LoadTestMode::Bot& bot) {
  RecordTarget(bot);
  co_await RealSeconds{4};
  CloseWelcome();
  co_await LookAtSettings(bot);
  co_await LookFromTheCorner(bot);
  co_await UseScout(bot);
  co_await SetDailyLimits(bot);
  bot.Row("v35_done", "{}", true);
}
