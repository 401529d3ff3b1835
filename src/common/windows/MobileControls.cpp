#include "common/windows/MobileControls.h"

#include <algorithm>
#include <vector>

#include "engine/Clock.h"
#include "engine/CommandLine.h"
#include "engine/Input.h"
#include "engine/Preferences.h"
#include "engine/Program.h"
#include "engine/ProgramLocal.h"

namespace {

constexpr const char* kModeKey = "VYK_ControlMode";
constexpr double kTouchEchoes = 0.6;               // seconds
constexpr float kMouseMoves = 3, kSamePlace = 12;  // pixels

struct State {
  const bool isSupported = Program::Current().commandLine.Has("-mobiletest");
  MobileControls::ControlMode mode =
      static_cast<MobileControls::ControlMode>(Program::Current().preferences.GetInt(kModeKey));
  MobileControls::ModeDetector detector;
  Event<> modeChanged;
};
const ProgramLocal<State> state;

void FollowPlayer() {
  using Detector = MobileControls::ModeDetector;
  const Input& input = Input::Current();
  std::vector<Detector::TouchInfo> touches;
  for (const Finger& finger : input.fingers) {
    const Detector::Phase phase = finger.wentDown ? Detector::Phase::Began
                                  : finger.wentUp ? Detector::Phase::Ended
                                                  : Detector::Phase::Moved;
    touches.push_back({finger.id, finger.at, phase});
  }
  const auto isAny = [](const auto& test) { return test(0) || test(1) || test(2); };
  MobileControls::SetMode(state->detector.Step(
      state->mode, Clock::Current().RealTime(), input.mouse, true,
      isAny([&](int button) { return input.IsButtonHeld(button); }),
      input.ButtonWentDown(1) || input.ButtonWentDown(2), input.wheel != 0, touches));
}

}  // namespace

void MobileControls::Start(Program& program) {
  // The probe of the two modes switches by itself.
  if (state->isSupported && !program.commandLine.Has("-inputmodetest"))
    program.input.SubscribeForever(FollowPlayer);
}

bool MobileControls::IsSupported() {
  return state->isSupported;
}

bool MobileControls::Enabled() {
  return state->isSupported && state->mode == ControlMode::Touch;
}

void MobileControls::SetMode(ControlMode mode) {
  if (mode == state->mode) return;
  state->mode = mode;
  Program::Current().preferences.SetInt(kModeKey, static_cast<int>(mode));
  state->modeChanged.Raise();
}

Event<>& MobileControls::ModeChanged() {
  return state->modeChanged;
}

MobileControls::ControlMode MobileControls::DecideMode(ControlMode current, bool directTouch,
                                                       bool mousePresent, bool mouseActivity,
                                                       double secondsSinceTouch) {
  if (directTouch) return ControlMode::Touch;
  return mousePresent && mouseActivity && secondsSinceTouch > kTouchEchoes ? ControlMode::Pointer : current;
}

bool MobileControls::ModeDetector::IsOfMouse(const TouchInfo& touch, bool isOnlyOne,
                                             bool mousePresent) const {
  return mousePresent && isOnlyOne && hover_ && Distance(touch.pos, *hover_) <= kSamePlace;
}

MobileControls::ControlMode MobileControls::ModeDetector::Step(ControlMode current, double now, Vec2 mousePos,
                                                               bool mousePresent, bool anyButtonHeld,
                                                               bool rightOrMiddleDown, bool scrolled,
                                                               std::span<const TouchInfo> touches) {
  const auto direct = std::ranges::count(touches, false, &TouchInfo::indirect);
  bool hasBegun = false, mouseIsUsed = false;
  for (const TouchInfo& touch : touches) {
    if (touch.indirect) continue;
    if (touch.phase == Phase::Began) isOfMouse_[touch.id] = IsOfMouse(touch, direct == 1, mousePresent);
    const auto known = isOfMouse_.find(touch.id);
    const bool isOfMouse = known != isOfMouse_.end() && known->second;
    if (isOfMouse)
      mouseIsUsed = true;
    else
      lastRealTouch_ = now;
    hasBegun |= !isOfMouse && touch.phase == Phase::Began;
    if (touch.phase == Phase::Ended || touch.phase == Phase::Canceled) isOfMouse_.erase(touch.id);
  }
  if (touches.empty()) {
    const bool hasMoved = lastMouse_ && Distance(mousePos, *lastMouse_) > kMouseMoves;
    if (hasMoved && !anyButtonHeld) {
      hover_ = mousePos;
      mouseIsUsed = true;
    }
    mouseIsUsed |= rightOrMiddleDown || scrolled;
  }
  lastMouse_ = mousePos;
  return DecideMode(current, hasBegun, mousePresent, mouseIsUsed, now - lastRealTouch_);
}
