#include "common/localization/LocalizationManager.h"
#include "common/maps/MapLocationOnline.h"
#include "common/maps/MapRulesOnline.h"
#include "common/maps/OwnShip.h"
#include "engine/Scene.h"
#include "game/economy/PlayerItemInventoryOnline.h"
#include "game/loadtest/probes/Probes.h"
#include "game/loadtest/probes/Seen.h"
#include "game/npc/NpcIdentityOnline.h"
#include "game/progression/view/LoginBonusPanelUI.h"

namespace {

const MapLocationOnline& Here() {
  return *OfOwnShip<MapLocationOnline>();
}
bool IsInside() {
  return MapRulesOnline::IsBonusMap(Here().mapNumber);
}

// The list of items stays open until its button is pressed once more.
Routine OpenItems(LoadTestMode::Bot& bot, std::string picture) {
  if (!Seen::Find("ItemPanel")) co_await bot.Click("ItemPanelButton", 1);
  co_await bot.Shot(std::move(picture));
}

// The place of the card whose text says so.
size_t CardWith(std::string_view word) {
  const auto cards = Seen::All("ItemPanel/Kind");
  const auto found = std::ranges::find_if(
      cards, [word](const Object* card) { return Seen::Read(card).find(word) != std::string::npos; });
  if (found == cards.end()) throw std::runtime_error("green map row not found");
  return static_cast<size_t>(found - cards.begin());
}

// A ship that comes after the captain sails on in each frame, and never back.
Routine WatchChaser(LoadTestMode::Bot& bot) {
  Ref<NpcIdentityOnline> chaser;
  const auto distance = [](const NpcIdentityOnline& npc) {
    return Distance(npc.object().position().Flat(), Here().object().position().Flat());
  };
  const std::function<bool()> isThere = [&] {
    for (auto* npc : Scene::Current().All<NpcIdentityOnline>()) {
      if (distance(*npc) > 5.5f) chaser = npc;
    }
    return static_cast<bool>(chaser);
  };
  co_await bot.WaitUntil(isThere, 25);
  if (!chaser) {
    bot.Row("bm_ui_npc_motion", "no chasing NPC found");
    co_return;
  }
  int frames = 0, still = 0, backward = 0;
  Vec2 last = chaser->object().position().Flat(), lastStep;
  for (; frames < 60 && chaser; ++frames) {
    co_await NextFrame{};
    if (!chaser) break;
    const Vec2 step = chaser->object().position().Flat() - last;
    last = last + step;
    if (Distance({}, step) < 0.0001f) {
      ++still;
      continue;
    }
    backward += step.x * lastStep.x + step.y * lastStep.y < 0;
    lastStep = step;
  }
  bot.Row("bm_ui_npc_motion",
          "frames={} stillFrames={} backwardSteps={} (smooth: few still frames while chasing, ~0 backward)",
          frames, still, backward);
}

}  // namespace

Routine ProbeBonusMap(LoadTestMode::Bot& bot) {
  co_await bot.WaitUntil(
      [] { return OfOwnShip<PlayerItemInventoryOnline>()->GetItemAmount("bonus_map_green") > 0; }, 120);
  co_await RealSeconds{3};
  Scene::Current().First<LoginBonusPanelUI>()->Close();
  co_await OpenItems(bot, "bm_1_items_panel.png");
  for (const Object* card : Seen::All("ItemPanel/Kind")) bot.Row("bm_ui_row", "{}", Seen::Read(card));
  co_await bot.Click("ItemPanel/Kind", 5, CardWith("/10"));
  co_await bot.Shot("bm_2_channel.png");
  co_await bot.WaitUntil(IsInside, 30);
  bot.Row("bm_ui_entered", "{}", Here().MapCode());
  co_await WatchChaser(bot);
  co_await RealSeconds{9};
  co_await bot.Shot("bm_3_in_map_wave1.png");
  bot.Row("bm_ui_leave_button_visible", "{}", Seen::Find("HuntMapLeave/LeaveButton") != nullptr);
  co_await RealSeconds{25};
  co_await bot.Shot("bm_4_wave_cleared.png");
  co_await RealSeconds{7};
  co_await bot.Shot("bm_5_wave2.png");
  co_await bot.Click("HuntMapLeave/LeaveButton", 17);
  bot.Row("bm_ui_after_exit", "{}", Here().MapCode());
  co_await OpenItems(bot, "bm_8_items_after_exit.png");
  for (const Object* card : Seen::All("ItemPanel/Kind")) bot.Row("bm_ui_row_after", "{}", Seen::Read(card));
  LocalizationManager::Instance()->SetLanguage(GameLanguage::English);
  co_await RealSeconds{1};
  co_await OpenItems(bot, "bm_9_items_english.png");
  LocalizationManager::Instance()->SetLanguage(GameLanguage::Turkish);
  bot.Row("bm_ui_done", "{}", true);
}
