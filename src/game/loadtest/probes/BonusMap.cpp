#include <cmath>
#include <map>

#include "common/localization/LocalizationManager.h"
#include "common/maps/MapLocationOnline.h"
#include "common/maps/MapRulesOnline.h"
#include "common/maps/OwnShip.h"
#include "common/maps/ShipMovement.h"
#include "common/maps/WorldBlocker.h"
#include "engine/Clock.h"
#include "engine/CommandLine.h"
#include "engine/Input.h"
#include "engine/Program.h"
#include "engine/Scene.h"
#include "game/economy/PlayerItemInventoryOnline.h"
#include "game/hud/TalismanChannelCountdownUI.h"
#include "game/loadtest/probes/Probes.h"
#include "game/loadtest/probes/Seen.h"
#include "game/npc/NpcIdentityOnline.h"
#include "ui/UiControl.h"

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
Routine CloseItems(LoadTestMode::Bot& bot) {
  if (Seen::Find("ItemPanel")) co_await bot.Click("ItemPanelButton", 0);
}

std::vector<Object*> Cards() {
  std::vector<Object*> cards;
  const Object* list = Seen::Find("ItemPanel/Cards/Viewport/Content");
  for (size_t i = 0; list && i < list->children().size(); ++i) {
    if (list->children()[i]->Get<UiButton>()) cards.push_back(list->children()[i].get());
  }
  return cards;
}

void WriteItems(LoadTestMode::Bot& bot, std::string_view key) {
  for (const Object* card : Cards()) bot.Row(key, "{}", Seen::Read(card));
}

// Uses the map whose card says that it has ten waves.
Routine UseMap(LoadTestMode::Bot& bot) {
  const auto cards = Cards();
  const auto found = std::ranges::find_if(
      cards, [](const Object* card) { return Seen::Read(card).find("/10") != std::string::npos; });
  if (found == cards.end()) throw std::runtime_error("green map row not found");
  const Ref<Object> card = **found;
  const Rect area = card->Get<UiRect>()->ScreenArea();
  const Vec2 screen = Input::Current().screenSize;
  bot.Row("bm_ui_diag", "corners={}-{} interactable={} screen={:.0f}x{:.0f}", area.min, area.max,
          card->Get<UiButton>()->AcceptsInput(), screen.x, screen.y);
  LoadTestMode::Bot::ClickUi(*card);
  co_await RealSeconds{1.5};
  if (Scene::Current().First<TalismanChannelCountdownUI>() || !card) co_return;
  bot.Row("bm_ui_click_fallback", "pointer click did nothing — onClick.Invoke");
  card->Get<UiButton>()->Press();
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
  constexpr double kSeconds = 3;
  const double end = Clock::Current().RealTime() + kSeconds;
  int frames = 0, still = 0, backward = 0;
  Vec2 last = chaser->object().position().Flat(), lastStep;
  for (; Clock::Current().RealTime() < end && chaser; ++frames) {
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

// Whether ships jump on this screen while the captain sails about.
Routine MeasureJumps(LoadTestMode::Bot& bot) {
  constexpr float kJump = 0.6f;
  constexpr double kSeconds = 40, kBetweenOrders = 4.5;
  co_await bot.Shot("bm_jump_0_start.png");
  auto& ship = *OfOwnShip<ShipMovement>();
  const Vec2 home = ship.object().position().Flat();
  const double start = Clock::Current().RealTime();
  std::map<const NpcIdentityOnline*, Vec2> last;
  int samples = 0, jumps = 0, orders = 0;
  float longest = 0, all = 0;
  std::string speed;
  bool isHalfway = false;
  while (Clock::Current().RealTime() < start + kSeconds) {
    const double now = Clock::Current().RealTime() - start;
    if (now >= kBetweenOrders * orders) {
      const float heading = 1.7f * static_cast<float>(orders++);
      const Vec2 target = home + Vec2{std::cos(heading), std::sin(heading)} * 9;
      ship.ToServer<&ShipMovement::CmdMoveToWorld>(Vec3(WorldBlocker::GetNearestWater(target)));
    }
    std::map<const NpcIdentityOnline*, Vec2> places;
    for (const auto* npc : Scene::Current().All<NpcIdentityOnline>()) {
      if (npc->currentHp < 1) continue;
      const Vec2 place = places[npc] = npc->object().position().Flat();
      if (const auto* sails = npc->Sibling<ShipMovement>(); sails && speed.empty())
        speed = fmt::format("clientNpcSpeed={:.2f}u/s mcps={:.2f}", sails->GetMoveSpeed(),
                            sails->microCellsPerSecond.Get());
      const auto before = last.find(npc);
      if (before == last.end()) continue;
      const float way = Distance(before->second, place);
      ++samples;
      longest = std::max(longest, way);
      if (way <= kJump) continue;
      ++jumps;
      all += way;
    }
    last = std::move(places);
    if (now > kSeconds / 2 && !std::exchange(isHalfway, true)) co_await bot.Shot("bm_jump_1_mid.png");
    co_await NextFrame{};
  }
  bot.Row("bm_ui_npc_jumps", "samples={} jumpFrames={} maxJump={:.2f}u avgJump={:.2f}u {}", samples, jumps,
          longest, jumps > 0 ? all / static_cast<float>(jumps) : 0, speed);
  co_await bot.Shot("bm_jump_2_end.png");
}

Routine WatchWavesAndLeave(LoadTestMode::Bot& bot) {
  constexpr const char* kLeave = "HuntMapLeave/LeaveButton";
  co_await WatchChaser(bot);
  co_await RealSeconds{9};
  co_await bot.Shot("bm_3_in_map_wave1.png");
  bot.Row("bm_ui_leave_button_visible", "{}", Seen::Find(kLeave) != nullptr);
  co_await RealSeconds{25};
  co_await bot.Shot("bm_4_wave_cleared.png");
  co_await RealSeconds{7};
  co_await bot.Shot("bm_5_wave2.png");
  co_await OpenItems(bot, "bm_6_items_in_map.png");
  co_await CloseItems(bot);
  co_await bot.Click(kLeave, 17);
  bot.Row("bm_ui_after_exit", "{}", Here().MapCode());
  co_await bot.Shot("bm_7_after_exit.png");
  co_await OpenItems(bot, "bm_8_items_after_exit.png");
  WriteItems(bot, "bm_ui_row_after");
  LocalizationManager::Instance()->SetLanguage(GameLanguage::English);
  co_await RealSeconds{1};
  co_await OpenItems(bot, "bm_9_items_english.png");
  LocalizationManager::Instance()->SetLanguage(GameLanguage::Turkish);
}

}  // namespace

Routine ProbeBonusMap(LoadTestMode::Bot& bot) {
  co_await bot.WaitUntil(
      [] { return OfOwnShip<PlayerItemInventoryOnline>()->GetItemAmount("bonus_map_green") > 0; }, 120);
  co_await RealSeconds{3};
  CloseWelcome();
  co_await OpenItems(bot, "bm_1_items_panel.png");
  WriteItems(bot, "bm_ui_row");
  co_await UseMap(bot);
  co_await RealSeconds{5};
  co_await bot.Shot("bm_2_channel.png");
  co_await bot.WaitUntil(IsInside, 30);
  bot.Row("bm_ui_entered", "{}", Here().MapCode());
  co_await CloseItems(bot);
  if (Program::Current().commandLine.Has("-npcjump"))
    co_await MeasureJumps(bot);
  else
    co_await WatchWavesAndLeave(bot);
  bot.Row("bm_ui_done", "{}", true);
}
