#include "common/maps/OwnShip.h"
#include "common/windows/MobileControls.h"
#include "engine/Program.h"
#include "game/combat/PlayerAmmoInventoryOnline.h"
#include "game/hud/HotbarPanelUI.h"
#include "game/loadtest/probes/Probes.h"
#include "game/loadtest/probes/Seen.h"
#include "ui/UiCanvas.h"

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
  void Step(Vec2 at, bool isHeld = false, std::vector<Detector::TouchInfo> touches = {},
            bool isOtherButton = false) {
    const Mode next = detector_.Step(mode, now_, at, true, isHeld, isOtherButton, false, touches);
    flips += std::exchange(mode, next) != next;
    now_ += 0.016;
  }
  void Hover(Vec2 to) {
    for (const float before : {18.0f, 12.0f, 6.0f, 0.0f}) Step(to - Vec2{before, 0});
  }
  void Press(int id, Vec2 at, bool isOtherButton = false) {
    Step(at, true, {{.id = id, .pos = at, .phase = Phase::Began}}, isOtherButton);
  }
  void Hold(int id, Vec2 at, Phase phase) { Step(at, true, {{.id = id, .pos = at, .phase = phase}}); }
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

void TryDecisions(LoadTestMode::Bot& bot) {
  const auto decide = [&bot](const char* key, Mode now, bool touch, bool mouse, bool isMouseUsed,
                             double since) {
    bot.Row(fmt::format("inputmode_decide_{}", key), "{}",
            NameOf(MobileControls::DecideMode(now, touch, mouse, isMouseUsed, since)));
  };
  decide("mouse_used", Mode::Touch, false, true, true, 5);
  decide("touch_in_pc", Mode::Pointer, true, true, false, 0);
  decide("keyboard_only", Mode::Touch, false, false, true, 5);
  decide("fake_mouse_after_touch", Mode::Touch, false, true, true, 0.2);
  decide("idle_pc", Mode::Pointer, false, true, false, 5);
}

void TryDetector(LoadTestMode::Bot& bot) {
  Hand hand;
  const auto ends = [&](const char* key, Mode expected) {
    hand.flips = 0;
    bot.Row(fmt::format("inputmode_sim_{}", key), "{} (expected {})", NameOf(hand.mode), NameOf(expected));
  };
  const auto stays = [&](const char* key, Mode expected) {
    bot.Row(fmt::format("inputmode_sim_{}", key), "mode={} flips={} (expected {}, 0 flips)",
            NameOf(hand.mode), std::exchange(hand.flips, 0), NameOf(expected));
  };
  for (float x = 100; x <= 190; x += 10) hand.Step({x, 300});
  ends("1_hover_to_pc", Mode::Pointer);
  for (int click = 0; click < 40; ++click) {
    const Vec2 at = {400 + 7 * static_cast<float>(click), 320 + 9 * static_cast<float>(click % 5)};
    hand.Hover(at);
    hand.Press(click, at, click >= 20);
    hand.Hold(click, at, Phase::Stationary);
    hand.Lift(click, at);
  }
  stays("2_40_mouse_clicks", Mode::Pointer);
  hand.Hover({700, 400});
  hand.Press(99, {700, 400});
  for (float way = 1; way < 30; ++way) hand.Hold(99, {700 + 8 * way, 400 + 3 * way}, Phase::Moved);
  hand.Lift(99, {940, 490});
  stays("3_mouse_drag", Mode::Pointer);
  hand.Press(200, {1500, 200});
  ends("4_finger_far", Mode::Touch);
  hand.Lift(200, {1500, 200});
  for (int tap = 0; tap < 10; ++tap) {
    const Vec2 at = {300 + 90 * static_cast<float>(tap), 500 - 20 * static_cast<float>(tap)},
               aside = at + Vec2{5, 0};
    hand.Press(300 + tap, at);
    hand.Hold(300 + tap, aside, Phase::Moved);
    hand.Lift(300 + tap, aside);
    for (int step = 0; step < 4; ++step) hand.Step(aside);
  }
  stays("5_finger_taps", Mode::Touch);
  hand.Press(400, {1115, 320});  // where the last tap was
  hand.Lift(400, {1115, 320});
  ends("6_finger_same_spot", Mode::Touch);
  for (float x = 900; x > 600; x -= 5) hand.Step({x, 600});
  ends("7_back_to_pc", Mode::Pointer);
  hand.Step({810, 600}, true,
            {{.id = 500, .pos = {810, 600}, .phase = Phase::Began},
             {.id = 501, .pos = {1000, 650}, .phase = Phase::Began}});
  ends("8_two_fingers", Mode::Touch);
}

const HotbarSlot& Slot() {
  return *Seen::Find("HotbarSlot2")->Get<HotbarSlot>();
}

// What of the play screen is there for fingers, and what for the mouse.
std::string State() {
  const auto faded = [](const char* name) {
    const Object* row = Seen::Find(name);
    const auto* fade = row ? row->Get<UiFade>() : nullptr;
    return fade ? fmt::format("{:.0f}/{}", fade->alpha, fade->blocksPointer ? "rc" : "norc") : "none";
  };
  return fmt::format("enabled={} canvas={} slot1={}:{}/{} pcHotbar={} attack={} attackAt={}",
                     RowText::Of(MobileControls::Enabled()), faded("MobileControlsCanvas"),
                     Slot().object().parent()->name(), Slot().action() == HotbarAction::Ammo ? "Ammo" : "?",
                     Slot().id(), faded("HotbarPanel"), faded("ActionButtonRow"),
                     Seen::Find("AttackButton")->parent()->name());
}

Routine Switch(LoadTestMode::Bot& bot, Mode mode, std::string step) {
  MobileControls::SetMode(mode);
  co_await RealSeconds{1};
  bot.Row("inputmode_" + step, "{}", State());
  co_await bot.Shot("mode_" + step + ".png");
}

}  // namespace

Routine ProbeInputMode(LoadTestMode::Bot& bot) {
  TryDecisions(bot);
  TryDetector(bot);
  co_await RealSeconds{5};
  CloseWelcome();
  Object* slot = Seen::Find("HotbarSlot2");
  if (!slot) throw std::runtime_error("no hotbar");
  slot->Get<HotbarSlot>()->Assign(HotbarAction::Ammo, "explosive");
  co_await Switch(bot, Mode::Touch, "1_touch");
  co_await Switch(bot, Mode::Pointer, "2_pc");
  co_await Switch(bot, Mode::Touch, "3_touch_again");
  MobileControls::SetMode(Mode::Pointer);
  co_await RealSeconds{0.5};
  co_await bot.Click("HotbarSlot2");
  bot.Row("inputmode_4_pc_hotkey_selects_ammo", "slot1={} selected={}", Slot().object().name(),
          OfOwnShip<PlayerAmmoInventoryOnline>()->selectedAmmoId);
  MobileControls::SetMode(Mode::Touch);
  bot.Row("inputmode_done", "{}", true);
  co_await RealSeconds{1};
  Program::Current().Quit();
}
