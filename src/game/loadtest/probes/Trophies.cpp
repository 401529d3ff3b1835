#include "common/content/Catalogues.h"
#include "common/maps/OwnShip.h"
#include "engine/CommandLine.h"
#include "engine/Program.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/hud/TopBarDrawers.h"
#include "game/loadtest/probes/Probes.h"
#include "game/loadtest/probes/Seen.h"
#include "game/loadtest/probes/TrophyRoom.h"
#include "game/progression/PlayerTrophyOnline.h"
#include "ui/PointerEvent.h"

namespace {

const std::string kRenegade = "t_renegade_colours", kFrozen = "t_frozen_heart";
const std::string kLedger = "t_buccaneer_ledger";
constexpr double kAnswer = 2.5;  // seconds in which the server has done what was ordered

using Bot = LoadTestMode::Bot;

// Its rows have their value in the third column.
template <class Value>
void Write(const Bot& bot, const std::string& key, const Value& value) {
  bot.AddEvent(fmt::format("trophy_{},0,{}", key, RowText::OneField(fmt::format("{}", RowText::Of(value)))));
}

const PlayerTrophyOnline& OwnTrophies() {
  return *OfOwnShip<PlayerTrophyOnline>();
}
int64_t Pearls() {
  return OfOwnShip<PlayerWalletOnline>()->pearl;
}
int32_t MaxHp() {
  return OfOwnShip<PlayerStatsOnline>()->maxHp;
}
std::string InSlot(const char* shelf, int32_t slot) {
  const std::string trophy = OwnTrophies().GetTrophyInSlot(shelf, slot);
  return trophy.empty() ? "empty" : trophy;
}

std::string Shelves() {
  return fmt::format(
      "pearl={} maxHp={} s1_0={} s2_0={} s2_1={} renegade=L{} frozen=L{} in_s2_0={} in_s2_1={} in_s1_0={} "
      "npcDmg%={}",
      Pearls(), MaxHp(), OwnTrophies().GetSlotLevel("shelf_1", 0), OwnTrophies().GetSlotLevel("shelf_2", 0),
      OwnTrophies().GetSlotLevel("shelf_2", 1), OwnTrophies().GetTrophyLevel(kRenegade),
      OwnTrophies().GetTrophyLevel(kFrozen), InSlot("shelf_2", 0), InSlot("shelf_2", 1), InSlot("shelf_1", 0),
      OwnTrophies().SumSlottedBonus(TrophyStat::NpcDamagePercent));
}

std::string ProgressOfLedger() {
  const auto progress = OwnTrophies().GetRequirementProgress(*Content().trophies.Find(kLedger));
  return fmt::format("{}", fmt::join(progress, "/"));
}
std::string LabelOfSlot() {
  const Object* slot = TrophyRoom::Slot("shelf_2", 0);
  return Seen::Read(slot ? slot->FindBelow("Level") : nullptr);
}

// Presses the element's button "Raise" and pays what it costs.
Routine Raise(Bot& bot, Object* element, std::string tag) {
  constexpr const char* kOffer = "TrophyRoomPanelUI/Offer";
  Object* raise = TrophyRoom::RaiseButton(element);
  if (!raise) {
    Write(bot, tag + "_error", "no button");
    co_return;
  }
  Write(bot, tag + "_button_interactable", raise->Get<UiButton>()->AcceptsInput());
  Bot::ClickUi(*raise);
  co_await NextFrame{};
  Write(bot, tag + "_dialog_open", Seen::Find(kOffer) != nullptr);
  Write(bot, tag + "_dialog_text", Seen::Read(Seen::Find(fmt::format("{}/Text", kOffer))));
  Write(bot, tag + "_dialog_price", Seen::Read(Seen::Find(fmt::format("{}/Price", kOffer))));
  co_await bot.Click(fmt::format("{}/Answer", kOffer), kAnswer, 1);
}

Routine Drag(Bot& bot, std::string trophyId, const char* shelf, int32_t slot) {
  Object *row = TrophyRoom::Row(trophyId), *place = TrophyRoom::Slot(shelf, slot);
  if (!row || !place) {
    Write(bot, "drag_error_" + trophyId, "row/slot missing");
    co_return;
  }
  const PointerEvent event{.dragged = *row};
  Send(*row, &HandlesDrag::OnDragBegin, event);
  Send(*row, &HandlesDrag::OnDrag, event);
  Send(*place, &HandlesDrop::OnDrop, event);
  Send(*row, &HandlesDrag::OnDragEnd, event);
  co_await RealSeconds{kAnswer};
}

Routine UseTheRoom(Bot& bot) {
  Write(bot, "unlocked_renegade", OwnTrophies().GetTrophyLevel(kRenegade));
  Write(bot, "unlocked_frozen", OwnTrophies().GetTrophyLevel(kFrozen));
  Write(bot, "partial_progress_ledger", ProgressOfLedger());
  const Object* row = TrophyRoom::Row(kRenegade);
  Write(bot, "row_renegade_text", row ? Seen::Read(row) : "NO ROW");
  Write(bot, "row_count", Seen::All("TrophyRoomPanelUI/Trophies/Row").size());
  Write(bot, "state_start", Shelves());
  int64_t pearls = Pearls();
  const auto spent = [&pearls] { return std::exchange(pearls, Pearls()) - Pearls(); };
  const auto bonus = [] { return OwnTrophies().SumSlottedBonus(TrophyStat::NpcDamagePercent); };

  co_await Raise(bot, TrophyRoom::Slot("shelf_2", 0), "a_open_s2_0");
  Write(bot, "a_slot_level", OwnTrophies().GetSlotLevel("shelf_2", 0));
  Write(bot, "a_pearl_spent", spent());
  co_await Drag(bot, kRenegade, "shelf_2", 0);
  Write(bot, "b_in_slot", InSlot("shelf_2", 0));
  Write(bot, "b_npcdmg_bonus", bonus());
  Write(bot, "b_slot_label", LabelOfSlot());
  // Refused: no trophy is better than its slot.
  co_await Raise(bot, TrophyRoom::Row(kRenegade), "c_upgrade_blocked");
  Write(bot, "c_level_after", OwnTrophies().GetTrophyLevel(kRenegade));
  Write(bot, "c_pearl_spent", spent());
  co_await Raise(bot, TrophyRoom::Slot("shelf_2", 0), "d_upgrade_s2_0");
  Write(bot, "d_slot_level", OwnTrophies().GetSlotLevel("shelf_2", 0));
  Write(bot, "d_pearl_spent", spent());
  co_await Raise(bot, TrophyRoom::Row(kRenegade), "e_upgrade_ok");
  Write(bot, "e_level_after", OwnTrophies().GetTrophyLevel(kRenegade));
  Write(bot, "e_pearl_spent", spent());
  Write(bot, "e_npcdmg_bonus", bonus());
  // By now it is too good for a new slot.
  co_await Raise(bot, TrophyRoom::Slot("shelf_2", 1), "f_open_s2_1");
  co_await Drag(bot, kRenegade, "shelf_2", 1);
  Write(bot, "f_s2_1_level", OwnTrophies().GetSlotLevel("shelf_2", 1));
  Write(bot, "f_in_s2_1", InSlot("shelf_2", 1));
  Write(bot, "f_still_in_s2_0", InSlot("shelf_2", 0));

  const int32_t hp = MaxHp();
  spent();
  co_await Raise(bot, TrophyRoom::Slot("shelf_1", 0), "g_open_s1_0");
  Write(bot, "g_pearl_spent", spent());
  co_await Drag(bot, kFrozen, "shelf_1", 0);
  Write(bot, "g_in_s1_0", InSlot("shelf_1", 0));
  Write(bot, "g_maxhp_delta", MaxHp() - hp);
  if (Object* slot = TrophyRoom::Slot("shelf_1", 0)) Send(*slot, &HandlesOtherClick::OnOtherClick);
  co_await RealSeconds{kAnswer};
  Write(bot, "h_in_s1_0_after_remove", InSlot("shelf_1", 0));
  Write(bot, "h_maxhp_delta_after_remove", MaxHp() - hp);
  co_await Drag(bot, kFrozen, "shelf_1", 0);
  Write(bot, "h_maxhp_delta_after_replace", MaxHp() - hp);
  Write(bot, "state_end", Shelves());
}

}  // namespace

Routine ProbeTrophies(Bot& bot) {
  const std::string step = Program::Current().commandLine.Choice("-trophytest", "");
  co_await RealSeconds{6};
  CloseWelcome();
  Write(bot, "step", step);
  Write(bot, "topbar_button_active", TopBarDrawers::Press("TrophyButton"));
  co_await bot.Click("TrophyRoomPanelUI/Tab");  // it opens with the missions when one is done
  Write(bot, "panel_open_first_click", Seen::Find("TrophyRoomPanelUI") != nullptr);
  if (step == "unlock") {
    co_await bot.WaitUntil(
        [] { return OwnTrophies().IsTrophyUnlocked(kRenegade) && OwnTrophies().IsTrophyUnlocked(kFrozen); },
        240);
    co_await RealSeconds{2};
    co_await UseTheRoom(bot);
  }
  if (step == "check") {
    Write(bot, "state_after_login", Shelves());
    Write(bot, "partial_progress_ledger", ProgressOfLedger());
    Write(bot, "slot_label_s2_0", LabelOfSlot());
  }
  co_await bot.Shot("trophy_room.png");
  Write(bot, "done", step);
  co_await RealSeconds{1};
  Program::Current().Quit();
}
