#include "common/maps/MapGridLayout.h"
#include "common/maps/MapLocationOnline.h"
#include "common/maps/ShipMovement.h"
#include "engine/Clock.h"
#include "engine/Object.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/combat/PlayerTimedBuffOnline.h"
#include "game/economy/EquipmentSetup.h"
#include "game/economy/PlayerItemInventoryOnline.h"
#include "game/economy/PlayerShipInventoryOnline.h"
#include "game/loadtest/scenarios/Scenarios.h"

namespace {

struct Course {
  Vec2 start, target;
  float baseSpeed = -1;  // of the first measurement
};

Routine MeasureSpeed(Scenario& scenario, std::string_view label, Course& course) {
  constexpr float kSeconds = 3;
  auto& ship = scenario.Of<ShipMovement>(0);
  const auto place = [&] { return ship.object().position().Flat(); };
  ship.ForceSetPosition(course.start);
  co_await GameSeconds{0.3};
  ship.MoveToWorldServer(course.target);
  co_await GameSeconds{0.3};
  // A ship sails several steps at once, so its way is measured from one such move to another.
  constexpr int kMostFramesBetween = 30;
  Vec2 last = place();
  for (int i = 0; i < kMostFramesBetween && place() == last; ++i) co_await NextFrame{};
  last = place();
  float way = 0, time = 0;
  int frames = 0, moving = 0;
  for (int still = 0; time < kSeconds || (still > 0 && still < kMostFramesBetween);) {
    co_await NextFrame{};
    ++frames;
    time += Clock::Current().FrameStep();
    moving += ship.IsMoving();
    still = place() == last ? still + 1 : 0;
    way += Distance(std::exchange(last, place()), place());
  }
  ship.StopNow();
  const float speed = way / std::max(time, 0.001f);
  if (course.baseSpeed < 0) course.baseSpeed = speed;
  const float gain = (speed / course.baseSpeed - 1) * 100;
  scenario.Row(label,
               "measured={:.3f}u/s vs_base={}% formula={:.3f} flatSpeedBonus={} sailScale={} speedMul={} "
               "timedMul={} trophyMul={} hpPen={} slow={} moving={}/{}",
               speed, Format("{0:+0.0;-0.0;0}", gain), ship.GetMoveSpeed(), ship.flatSpeedBonus,
               ship.sailSpeedBonusScale, ship.speedMultiplier, ship.timedBuffSpeedMultiplier,
               ship.trophySpeedMultiplier, ship.hpPenaltyMultiplier, ship.slowEffectMultiplier, moving,
               frames);
  co_await GameSeconds{0.5};
}

// The corner diagonally across the middle.
Vec2 FarCorner(const Rect& map, Vec2 from) {
  const Vec2 middle = map.Center(), lowest = map.min + Vec2{1, 1}, highest = map.max - Vec2{1, 1};
  return {middle.x > from.x ? highest.x : lowest.x, middle.y > from.y ? highest.y : lowest.y};
}

}  // namespace

Routine PlaySpeed(Scenario& scenario) {
  co_await scenario.BotsJoin(1, 6);
  auto& stats = scenario.Of<PlayerStatsOnline>(0);
  stats.currentHp = stats.maxHp.Get();
  const auto& location = scenario.Of<MapLocationOnline>(0);
  auto& sails = scenario.Of<PlayerShipInventoryOnline>(0);
  auto& items = scenario.Of<PlayerItemInventoryOnline>(0);
  auto& blessings = scenario.Of<PlayerTimedBuffOnline>(0);
  Course course{.start = scenario.Ship(0).position().Flat()};
  course.target =
      FarCorner(MapGridLayout::Instance()->GetMapBounds(location.mapNumber, location.mapLayer), course.start);
  scenario.Row("setup", "map={}-{} start={} target={} maxEquippedSails={}", location.mapNumber,
               location.mapLayer, course.start, course.target, sails.MostEquipped());
  // As saved setups do it: captains may not change sails while a pirate fires at them.
  sails.ServerAddSail("square_sail", 3);
  sails.ServerAddSail("rig_sail", 3);
  sails.ServerEquipExactly({});
  blessings.ServerClearCrystalBlessing();
  co_await GameSeconds{0.5};
  co_await MeasureSpeed(scenario, "A_base_no_sails", course);

  sails.ServerEquipExactly({{"square_sail", 1}});
  co_await MeasureSpeed(scenario, "B_1_square_sail", course);
  sails.ServerEquipExactly({{"square_sail", 3}});
  co_await MeasureSpeed(scenario, "C_3_square_sails", course);
  sails.ServerEquipExactly({{"rig_sail", 3}});
  co_await MeasureSpeed(scenario, "D_3_rig_sails", course);

  sails.ServerEquipExactly({});
  items.itemAmounts.Set("speed_stone", 5);
  items.itemAmounts.Set("strong_speed_stone", 5);
  items.CmdUseItem("speed_stone");
  co_await MeasureSpeed(scenario, "E_speed_stone", course);
  co_await GameSeconds{21};  // the stones share their cooldown
  items.CmdUseItem("strong_speed_stone");
  co_await MeasureSpeed(scenario, "F_strong_speed_stone", course);

  co_await GameSeconds{5};
  blessings.ServerAddCrystalBlessingDays(1);
  co_await GameSeconds{1};
  co_await MeasureSpeed(scenario, "G_crystal_blessing", course);
  blessings.ServerClearCrystalBlessing();
  co_await GameSeconds{1};
  sails.ServerEquipExactly({{"rig_sail", 3}});
  co_await GameSeconds{16};
  items.CmdUseItem("strong_speed_stone");
  co_await MeasureSpeed(scenario, "H_3_rig_plus_strong_stone", course);

  sails.ServerEquipExactly({});
  co_await GameSeconds{6};
  co_await MeasureSpeed(scenario, "I_base_again", course);
  scenario.Done();
}
