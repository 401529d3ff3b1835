/*
 * Works out, once a frame, where the player points at the sea and whether that is a click, a hold
 * or a pinch. Current does the work for the first caller in a frame, and later callers get the
 * same answer. Fingers that came down on the water are remembered in touches_ from frame to frame;
 * while there are any they rule, otherwise the mouse does.
 */
#include "game/sea/SeaPointer.h"

#include <algorithm>

#include "engine/Clock.h"
#include "engine/Input.h"
#include "engine/ProgramLocal.h"
#include "game/platform/TouchKeyboard.h"
#include "render/Camera.h"
#include "ui/Interface.h"

namespace {

constexpr double kSecondFingerComes = 0.3;

const ProgramLocal<SeaPointer> current;

const Finger* Find(int id) {
  const std::vector<Finger>& fingers = Input::Current().fingers;
  const auto found = std::ranges::find(fingers, id, &Finger::id);
  return found == fingers.end() ? nullptr : &*found;
}

// Neither the interface nor the frame round a smaller sea.
bool IsOnSea(Vec2 pixel, int pointer) {
  const Camera* camera = Camera::Main();
  return !Interface::Current().IsPointerOver(pointer) && (!camera || camera->PixelView().Contains(pixel));
}

}  // namespace

const SeaPointer& SeaPointer::Current() {
  const int64_t frame = Clock::Current().FrameNumber();
  // The new number is stored before Follow runs, so it runs once for a frame.
  if (std::exchange(current->frame_, frame) != frame) current->Follow();
  return *current;
}

void SeaPointer::Follow() {
  // Must come first: FollowFingers uses what Find returns without a check, which holds because
  // touches without a finger are gone by then.
  std::erase_if(touches_, [](const Touch& touch) { return !Find(touch.finger); });
  for (const Finger& finger : Input::Current().fingers) {
    // Who touches the water while the keys are open only closes them.
    if (finger.wentDown && IsOnSea(finger.at, finger.id))
      touches_.push_back({finger.id, Clock::Current().RealTime(), TouchKeyboard::IsOpen()});
  }
  isClicked = isRightClick = isHeld = false;
  if (touches_.empty()) {
    pinch.reset();
    FollowMouse();
  } else {
    FollowFingers();
  }
}

void SeaPointer::FollowMouse() {
  const Input& input = Input::Current();
  at = input.mouse;
  isOverSea = IsOnSea(at, PointerEvent::kMouse);
  isRightClick = isOverSea && input.ButtonWentDown(1);
  isClicked = isRightClick || (isOverSea && input.ButtonWentDown(0));
  isHeld = input.IsButtonHeld(0);
}

void SeaPointer::FollowFingers() {
  if (touches_.size() > 1) {
    // Spent for as long as they stay down, so the one that is left after zooming does not click.
    for (Touch& touch : touches_) touch.isSpent = true;
    const float distance = Distance(Find(touches_[0].finger)->at, Find(touches_[1].finger)->at);
    // A pinch that has just begun has no change yet; from 120 to 130 pixels apart it is 10.
    pinch = Pinch{distance, pinch ? distance - pinch->distance : 0};
    return;
  }
  Touch& touch = touches_.front();
  const Finger& finger = *Find(touch.finger);
  at = finger.at;
  isOverSea = IsOnSea(at, finger.id);
  // Who has zoomed lifts the last finger first.
  if (pinch) return;
  isHeld = !finger.wentUp;
  const bool isLate = finger.wentUp || Clock::Current().RealTime() >= touch.since + kSecondFingerComes;
  // A touch from second 10 clicks in the first frame from 10.3 on, or earlier when it is lifted.
  // The exchange marks it spent at that moment, so it clicks once.
  isClicked = isLate && !std::exchange(touch.isSpent, isLate || touch.isSpent);
}
