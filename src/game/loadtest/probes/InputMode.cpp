#include "common/maps/OwnShip.h"
#include "common/windows/MobileControls.h"
#include "engine/Program.h"
#include "game/combat/PlayerAmmoInventoryOnline.h"
#include "game/hud/HotbarPanelUI.h"
#include "game/loadtest/probes/Probes.h"
#include "game/loadtest/probes/Seen.h"

namespace {

using Mode = MobileControls::ControlMode;
using Detector = MobileControls::ModeDetector;
using Phase = Detector::Phase;

const char* NameOf(Mode mode) {
  return mode == Mode::Touch ? "Touch" : "Pointer";
}

// A hand that uses the mouse or fingers, on a clock of its own. Either moves the mouse.
class Hand {
 public:
  void Step(Vec2 at, bool isHeld = false, std::vector<Detector::TouchInfo> touches = {}) {
    const Mode next = detector_.Step(mode, now_, at, true, isHeld, false, false, touches);
    flips += std::exchange(mode, next) != next;
    now_ += 0.016;
  }
  void Hover(Vec2 to) {
    for (const float before : {18.0f, 12.0f, 6.0f, 0.0f}) Step(to - Vec2{before, 0});
  }
  void Press(int id, Vec2 at) { Step(at, true, {{.id = id, .pos = at, .phase = Phase::Began}}); }
  void Move(int id, Vec2 at) { Step(at, true, {{.id = id, .pos = at, .phase = Phase::Moved}}); }
  void Lift(int id, Vec2 at) {
    Step(at, false, {{.id = id, .pos = at, .phase = Phase::Ended}});
    Step(at);
  }

  Mode mode = Mode::Touch;
  int flips = 0;

 private:
  Detector detector_;
  double now_ = 10;
};

void TryDetector(LoadTestMode::Bot& bot) {
  Hand hand;
  const auto row = [&](const char* key, Mode expected) {
    bot.Row(key, "mode={} flips={} (expected {})", NameOf(hand.mode), std::exchange(hand.flips, 0),
            NameOf(expected));
  };
  for (float x = 100; x <= 190; x += 10) hand.Step({x, 300});
  row("inputmode_sim_1_hover_to_pc", Mode::Pointer);
  for (int click = 0; click < 40; ++click) {
    const Vec2 at = {400 + 7 * static_cast<float>(click), 320 + 9 * static_cast<float>(click % 5)};
    hand.Hover(at);
    hand.Press(click, at);
    hand.Lift(click, at);
  }
  row("inputmode_sim_2_40_mouse_clicks", Mode::Pointer);
  hand.Hover({700, 400});
  hand.Press(99, {700, 400});
  for (float way = 1; way < 30; ++way) hand.Move(99, {700 + 8 * way, 400 + 3 * way});
  hand.Lift(99, {940, 490});
  row("inputmode_sim_3_mouse_drag", Mode::Pointer);
  hand.Press(200, {1500, 200});
  row("inputmode_sim_4_finger_far", Mode::Touch);
  hand.Lift(200, {1500, 200});
  for (int tap = 0; tap < 10; ++tap) {
    const Vec2 at = {300 + 90 * static_cast<float>(tap), 500 - 20 * static_cast<float>(tap)};
    hand.Press(300 + tap, at);
    hand.Move(300 + tap, at + Vec2{5, 0});
    hand.Lift(300 + tap, at + Vec2{5, 0});
  }
  row("inputmode_sim_5_finger_taps", Mode::Touch);
  for (float x = 900; x > 600; x -= 5) hand.Step({x, 600});
  row("inputmode_sim_7_back_to_pc", Mode::Pointer);
  hand.Step({810, 600}, true,
            {{.id = 500, .pos = {810, 600}, .phase = Phase::Began},
             {.id = 501, .pos = {1000, 650}, .phase = Phase::Began}});
  row("inputmode_sim_8_two_fingers", Mode::Touch);
}

}  // namespace

Routine ProbeInputMode(LoadTestMode::Bot& bot) {
  TryDetector(bot);
  co_await RealSeconds{5};
  Object* slot = Seen::Find("HotbarSlot2");
  if (!slot) throw std::runtime_error("no hotbar");
  slot->Get<HotbarSlot>()->Assign(HotbarAction::Ammo, "hollow_shot");
  for (const Mode mode : {Mode::Touch, Mode::Pointer, Mode::Touch, Mode::Pointer}) {
    MobileControls::SetMode(mode);
    co_await RealSeconds{1};
    const Rect attack = Seen::Find("AttackButton")->Get<UiRect>()->ScreenArea();
    bot.Row(fmt::format("inputmode_{}", NameOf(mode)), "enabled={} attack={:.0f}px wide",
            MobileControls::Enabled(), attack.Width());
    co_await bot.Shot(fmt::format("mode_{}.png", NameOf(mode)));
  }
  co_await bot.Click("HotbarSlot2");
  bot.Row("inputmode_4_pc_hotkey_selects_ammo", "selected={}",
          OfOwnShip<PlayerAmmoInventoryOnline>()->selectedAmmoId);
  bot.Row("inputmode_done", "{}", true);
  Program::Current().Quit();
}
