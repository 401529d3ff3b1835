#include "common/maps/OwnShip.h"
#include "engine/CommandLine.h"
#include "engine/Program.h"
#include "engine/Scene.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/hud/TopBarDrawers.h"
#include "game/loadtest/probes/Probes.h"
#include "game/loadtest/probes/Seen.h"
#include "game/loadtest/probes/TrophyRoom.h"
#include "game/progression/PlayerTrophyOnline.h"
#include "game/progression/view/LoginBonusPanelUI.h"
#include "ui/PointerEvent.h"

namespace {

const std::string kRenegade = "t_renegade_colours", kFrozen = "t_frozen_heart";
constexpr double kAnswer = 2.5;  // seconds in which the server has done what was ordered

const PlayerTrophyOnline& Own() {
  return *OfOwnShip<PlayerTrophyOnline>();
}
int64_t Pearls() {
  return OfOwnShip<PlayerWalletOnline>()->pearl;
}
int32_t MaxHp() {
  return OfOwnShip<PlayerStatsOnline>()->maxHp;
}
std::string InSlot(const char* shelf, int32_t slot) {
  const std::string trophy = Own().GetTrophyInSlot(shelf, slot);
  return trophy.empty() ? "empty" : trophy;
}

std::string State() {
  return fmt::format(
      "pearl={} maxHp={} s1_0={} s2_0={} s2_1={} renegade=L{} frozen=L{} in_s2_0={} in_s2_1={} in_s1_0={} "
      "npcDmg%={}",
      Pearls(), MaxHp(), Own().GetSlotLevel("shelf_1", 0), Own().GetSlotLevel("shelf_2", 0),
      Own().GetSlotLevel("shelf_2", 1), Own().GetTrophyLevel(kRenegade), Own().GetTrophyLevel(kFrozen),
      InSlot("shelf_2", 0), InSlot("shelf_2", 1), InSlot("shelf_1", 0),
      Own().SumSlottedBonus("NpcDamagePercent"));
}

// Presses the element's button "Raise" and pays what it costs.
Routine Raise(LoadTestMode::Bot& bot, Object* element, std::string tag) {
  Object* raise = TrophyRoom::RaiseButton(element);
  if (!raise) {
    bot.Row("trophy_" + tag + "_error", "no button");
    co_return;
  }
  LoadTestMode::Bot::ClickUi(*raise);
  co_await NextFrame{};
  bot.Row("trophy_" + tag + "_dialog_price", "{}", Seen::Read(Seen::Find("TrophyRoomPanelUI/Offer/Price")));
  co_await bot.Click("TrophyRoomPanelUI/Offer/Answer", kAnswer, 1);
}

Routine Drag(LoadTestMode::Bot& bot, std::string trophyId, const char* shelf, int32_t slot) {
  Object *row = TrophyRoom::Row(trophyId), *place = TrophyRoom::Slot(shelf, slot);
  if (!row || !place) {
    bot.Row("trophy_drag_error_" + trophyId, "row/slot missing");
    co_return;
  }
  const PointerEvent event{.dragged = *row};
  Send(*row, &HandlesDrag::OnDragBegin, event);
  Send(*row, &HandlesDrag::OnDrag, event);
  Send(*place, &HandlesDrop::OnDrop, event);
  Send(*row, &HandlesDrag::OnDragEnd, event);
  co_await RealSeconds{kAnswer};
}

Routine UseTheRoom(LoadTestMode::Bot& bot) {
  int64_t pearls = Pearls();
  const auto spent = [&pearls] { return std::exchange(pearls, Pearls()) - Pearls(); };
  bot.Row("trophy_state_start", "{}", State());
  co_await Raise(bot, TrophyRoom::Slot("shelf_2", 0), "a_open_s2_0");
  bot.Row("trophy_a_slot_level", "{} pearl_spent={}", Own().GetSlotLevel("shelf_2", 0), spent());
  co_await Drag(bot, kRenegade, "shelf_2", 0);
  bot.Row("trophy_b_in_slot", "{} npcdmg_bonus={}", InSlot("shelf_2", 0),
          Own().SumSlottedBonus("NpcDamagePercent"));
  co_await Raise(bot, TrophyRoom::Row(kRenegade), "c_upgrade_blocked");
  bot.Row("trophy_c_level_after", "{} pearl_spent={} (expect 1 and 0: the slot is no better)",
          Own().GetTrophyLevel(kRenegade), spent());
  co_await Raise(bot, TrophyRoom::Slot("shelf_2", 0), "d_upgrade_s2_0");
  bot.Row("trophy_d_slot_level", "{} pearl_spent={}", Own().GetSlotLevel("shelf_2", 0), spent());
  co_await Raise(bot, TrophyRoom::Row(kRenegade), "e_upgrade_ok");
  bot.Row("trophy_e_level_after", "{} pearl_spent={} npcdmg_bonus={}", Own().GetTrophyLevel(kRenegade),
          spent(), Own().SumSlottedBonus("NpcDamagePercent"));
  co_await Raise(bot, TrophyRoom::Slot("shelf_2", 1), "f_open_s2_1");
  co_await Drag(bot, kRenegade, "shelf_2", 1);
  bot.Row("trophy_f_in_s2_1", "{} still_in_s2_0={} (expect empty: it is too good for the new slot)",
          InSlot("shelf_2", 1), InSlot("shelf_2", 0));

  const int32_t hp = MaxHp();
  co_await Raise(bot, TrophyRoom::Slot("shelf_1", 0), "g_open_s1_0");
  co_await Drag(bot, kFrozen, "shelf_1", 0);
  bot.Row("trophy_g_in_s1_0", "{} maxhp_delta={}", InSlot("shelf_1", 0), MaxHp() - hp);
  if (Object* slot = TrophyRoom::Slot("shelf_1", 0)) Send(*slot, &HandlesOtherClick::OnOtherClick);
  co_await RealSeconds{kAnswer};
  bot.Row("trophy_h_in_s1_0_after_remove", "{} maxhp_delta={}", InSlot("shelf_1", 0), MaxHp() - hp);
  co_await Drag(bot, kFrozen, "shelf_1", 0);
  bot.Row("trophy_h_maxhp_delta_after_replace", "{}", MaxHp() - hp);
}

}  // namespace

Routine ProbeTrophies(LoadTestMode::Bot& bot) {
  const std::string step = Program::Current().commandLine.Value("-trophytest").value_or("");
  co_await RealSeconds{6};
  Scene::Current().First<LoginBonusPanelUI>()->Close();
  bot.Row("trophy_step", "{}", step);
  TopBarDrawers::Press("TrophyButton");
  co_await bot.Click("TrophyRoomPanelUI/Tab");  // it opens with the missions when one is done
  bot.Row("trophy_panel_open_first_click", "{}", Seen::Find("TrophyRoomPanelUI") != nullptr);
  if (step == "unlock") {
    co_await bot.WaitUntil(
        [] { return Own().IsTrophyUnlocked(kRenegade) && Own().IsTrophyUnlocked(kFrozen); }, 240);
    co_await RealSeconds{2};
    co_await UseTheRoom(bot);
  }
  bot.Row("trophy_state_end", "{}", State());
  co_await bot.Shot("trophy_room.png");
  bot.Row("trophy_done", "{}", step);
  co_await RealSeconds{1};
  Program::Current().Quit();
}
