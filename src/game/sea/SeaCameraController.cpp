/*
 * Moves and zooms the camera over the sea. OnFrame takes off the last shake, then pans, zooms,
 * follows the ship and clamps; OnAfterFrame recenters after a change of map and puts the new shake
 * on last. followPlayer_ decides who leads: panning clears it, returning to the ship or watching
 * one sets it. What the static calls set is kept in view, outside the controller, so they work
 * without one. All zooming ends in ApplyZoomValue.
 */
#include "game/sea/SeaCameraController.h"

#include <algorithm>

#include "base/Numbers.h"
#include "common/maps/MapGridLayout.h"
#include "common/maps/MapLocationOnline.h"
#include "common/windows/InputBlocker.h"
#include "engine/Clock.h"
#include "engine/Input.h"
#include "engine/Preferences.h"
#include "engine/Program.h"
#include "engine/ProgramLocal.h"
#include "engine/Scene.h"
#include "game/platform/SettingsControlsUI.h"
#include "game/sea/IsoView.h"
#include "game/sea/water/MapEdgeWall.h"
#include "net/Network.h"
#include "ui/Interface.h"
#include "ui/UiSlider.h"

namespace {

constexpr float kZoomArrived = 0.002f;
constexpr float kNarrowestMap = 10;
constexpr int kFramesToRecenter = 30;
// With mist behind the edge, so much of the half view stays inside the map; else all of it.
constexpr float kInsideOfWall = 0.1f;

// The early start and zero length mean that no shake is running at first.
struct View {
  float shakeAmp = 0, shakeDur = 0;
  double shakeStart = -10;
  Vec2 externalPanInput;
  Ref<Object> spectateTarget;
};
const ProgramLocal<View> view;

Clock& Time() {
  return Clock::Current();
}
Preferences& Saved() {
  return Program::Current().preferences;
}

// The player's key, or the arrow that points there.
float Pull(std::string_view action, std::string_view arrow) {
  // The arrow only helps out: it does not count when the settings report it as taken, nor while
  // the player types.
  const bool pulls =
      SettingsControlsUI::IsHeld(action) ||
      (Input::Current().IsHeld(arrow) && !SettingsControlsUI::IsTaken(arrow) && !InputBlocker::IsTyping());
  return pulls ? 1 : 0;
}

// Up to length 1, in directions of the screen.
Vec2 PanInput() {
  const Vec2 keys = {Pull("MoveRight", "Right") - Pull("MoveLeft", "Left"),
                     Pull("MoveUp", "Up") - Pull("MoveDown", "Down")};
  // Right and up together give about 0.71 each, so diagonals are no faster. A touch input below
  // length 1 keeps its length and pans more slowly.
  const Vec2 input = keys.Normalized() + view->externalPanInput;
  return input.SquaredLength() > 1 ? input.Normalized() : input;
}

// The middle when there is no room.
float ClampInto(float value, float low, float high) {
  // A view larger than the map turns the limits around, and std::clamp is undefined for those.
  return low > high ? (low + high) / 2 : std::clamp(value, low, high);
}

// Narrows a range to the band around the ship, unless they do not meet.
void Narrow(float& low, float& high, float ship, float reach) {
  // For a range of 0 to 100, a ship at 10 and a reach of 15, this leaves 0 to 25. A ship too far
  // outside the range leaves it unchanged.
  const float newLow = std::max(low, ship - reach), newHigh = std::min(high, ship + reach);
  if (newLow > newHigh) return;
  low = newLow;
  high = newHigh;
}

}  // namespace

SeaCameraController* SeaCameraController::Instance() {
  return Scene::Current().First<SeaCameraController>();
}

void SeaCameraController::Shake(float amp, float dur) {
  View& now = *view;
  const double time = Time().UnscaledTime();
  const auto remaining = static_cast<float>(std::max(0.0, now.shakeStart + now.shakeDur - time));
  // The old shake counts with the part of its time that is left: strength 2 halfway through counts
  // as 1, so a new shake of 0.8 is dropped and one of 1.5 takes over.
  if (remaining > 0 && now.shakeAmp * remaining / std::max(now.shakeDur, 0.01f) > amp) return;
  now.shakeAmp = amp;
  now.shakeDur = std::max(dur, 0.05f);
  now.shakeStart = time;
}

void SeaCameraController::SetExternalPanInput(Vec2 input) {
  // Stays until the next call, so the caller has to send zero when the touch ends.
  view->externalPanInput = input;
}
void SeaCameraController::SetSpectateTarget(Object* ship) {
  view->spectateTarget = ship;
}
Object* SeaCameraController::SpectateTarget() {
  return view->spectateTarget.Get();
}

bool SeaCameraController::ZoomModifierHeld() {
  const Input& input = Input::Current();
  return input.IsHeld("LeftControl") || input.IsHeld("RightControl");
}

float SeaCameraController::GetSavedPanSpeedMultiplier() {
  return Saved().GetFloat(PanSpeedPrefKey, 1);
}

// ---- Each frame

void SeaCameraController::OnStart() {
  const float value = ZoomValue();
  SetZoomFromSlider(value);
  if (!zoomSlider) return;
  zoomSlider->least = 0;
  zoomSlider->most = 1;
  // Silently, so that filling in the slider does not count as a change by the player.
  zoomSlider->SetSilently(value);
  zoomSlider->onChange.Subscribe(*this, [this](float changed) { SetZoomFromSlider(changed); });
}

void SeaCameraController::OnFrame() {
  // All else works on the place without the shake.
  MoveTo(object().position().Flat() - std::exchange(appliedShake_, {}));
  Pan();
  Zoom();
  if (SettingsControlsUI::WentDown("CenterShip")) ReturnToLocalPlayerNow();
  // After Pan, so a watched ship cannot be left by panning.
  if (SpectateTarget()) followPlayer_ = true;
  if (const Object* ship = FollowTarget(); ship && followPlayer_) {
    const Vec2 place = object().position().Flat();
    // Each frame covers a share of the remaining way, about 0.13 at 60 frames a second. The clamp
    // keeps a long frame from overshooting the ship.
    MoveTo(place + (ship->position().Flat() - place) * Clamp01(followSmooth * Time().FrameStep()));
  }
  ClampToMap();
}

void SeaCameraController::OnAfterFrame() {
  FollowMapChange();
  // While this counts down the view sits right on the ship instead of gliding after it, and
  // panning has no lasting effect.
  if (recenterFrames_ > 0) {
    --recenterFrames_;
    ReturnToLocalPlayerNow();
  } else {
    ClampToMap();
  }
  // After the clamp, which would otherwise cut the shake off at the edge of the map.
  ApplyShake();
}

// ---- Where

Object* SeaCameraController::FollowTarget() const {
  if (Object* watched = SpectateTarget()) return watched;
  const NetworkIdentity* player = Network::Current().localPlayer();
  return player ? &player->object() : nullptr;
}

void SeaCameraController::MoveTo(Vec2 place) {
  object().SetPosition({place, object().position().z});
}

void SeaCameraController::ReturnToLocalPlayerNow() {
  followPlayer_ = true;
  // While a ship is watched, this goes to that ship and not to the player's own.
  if (const Object* ship = FollowTarget()) MoveTo(ship->position().Flat());
  ClampToMap();
}

void SeaCameraController::Pan() {
  const Vec2 input = PanInput();
  // Inputs shorter than 0.1 are ignored, so a slight touch does not stop the following.
  if (input.SquaredLength() <= 0.01f) return;
  followPlayer_ = false;
  // Only the direction is taken from the conversion; the length stays that of the input, so the
  // speed over the ground is the same in all directions.
  const Vec2 ground = IsoView::ScreenToWorldVec(input).Normalized() * input.Length();
  MoveTo(object().position().Flat() +
         ground * (moveSpeed * GetSavedPanSpeedMultiplier() * Time().FrameStep()));
}

void SeaCameraController::ClampToMap() {
  const Rect bounds = MapGridLayout::BoundsAround(FollowTarget());
  if (bounds.Width() < kNarrowestMap) return;
  // The flattened view shows more ground upwards.
  const Vec2 half = {camera().size * camera().AspectRatio(),
                     camera().size / (IsoView::Active() ? IsoView::K : 1)};
  const Vec2 inside = half * (MapEdgeWall::IsVisible() ? kInsideOfWall : 1);
  Vec2 low = bounds.min + inside, high = bounds.max - inside;
  if (const Object* ship = FollowTarget(); ship && followPlayer_) {
    // With a half width of 20 and the usual 0.7, the ship stays within 14 units of the middle.
    // This holds only while following; a free view is bound by the map alone.
    const float reach = std::clamp(maxPlayerOffsetFraction, 0.1f, 1.0f);
    Narrow(low.x, high.x, ship->position().x, half.x * reach);
    Narrow(low.y, high.y, ship->position().y, half.y * reach);
  }
  const Vec3 place = object().position();
  MoveTo({ClampInto(place.x, low.x, high.x), ClampInto(place.y, low.y, high.y)});
}

void SeaCameraController::FollowMapChange() {
  // A watched ship is left out, so its map neither recenters the view nor replaces the remembered
  // one.
  const Object* ship = SpectateTarget() ? nullptr : FollowTarget();
  const auto* location = ship ? ship->Get<MapLocationOnline>() : nullptr;
  if (!location) return;
  const std::pair<int32_t, int32_t> map = {location->mapNumber, location->mapLayer};
  // The first known map is only remembered.
  if (lastMap_ && *lastMap_ != map) recenterFrames_ = kFramesToRecenter;
  lastMap_ = map;
}

void SeaCameraController::ApplyShake() {
  const double now = Time().UnscaledTime();
  // Runs from 1 to 0 and is squared below, so halfway through a quarter of the strength is left.
  const float t = 1 - static_cast<float>(now - view->shakeStart) / std::max(view->shakeDur, 0.05f);
  if (t <= 0) return;
  // The remainder keeps the number small; a large float would be too coarse for smooth steps
  // through the noise.
  const auto n = static_cast<float>(std::fmod(now, 1000.0) * 38);
  // Kept so that the next OnFrame can take off exactly this much.
  appliedShake_ = (Vec2{Noise(n, 0.3f), Noise(0.7f, n)} - Vec2{0.5f, 0.5f}) * (t * t * 2 * view->shakeAmp);
  MoveTo(object().position().Flat() + appliedShake_);
}

// ---- Zoom

float SeaCameraController::ZoomValue() const {
  return lastZoomValue_ >= 0 ? lastZoomValue_ : Clamp01(Saved().GetFloat(ZoomPrefKey, 0.5f));
}

void SeaCameraController::SetZoomFromSlider(float value) {
  // Ends a running wheel zoom, which would otherwise pull the value back to its old target.
  zoomAnimating_ = false;
  targetZoomValue_ = Clamp01(value);
  ApplyZoomValue(targetZoomValue_, true);
}

void SeaCameraController::NudgeZoom(float delta) {
  // Adds to the target of a running zoom, so quick steps add up: three of 0.08 from 0.5 lead to
  // 0.74.
  const float start = zoomAnimating_ ? targetZoomValue_ : ZoomValue();
  zoomAnimating_ = true;
  targetZoomValue_ = Clamp01(start + delta);
}

void SeaCameraController::Zoom() {
  const float wheel = Input::Current().wheel;
  if (std::abs(wheel) > 0.01f && !ZoomModifierHeld() && !Interface::Current().IsPointerOver()) {
    NudgeZoom(wheel * scrollZoomStep);
  }
  if (!zoomAnimating_) return;
  float value = lastZoomValue_ >= 0 ? lastZoomValue_ : targetZoomValue_;
  value += (targetZoomValue_ - value) * Approach(scrollZoomSmooth, static_cast<float>(Time().UnscaledStep()));
  const bool hasArrived = std::abs(targetZoomValue_ - value) < kZoomArrived;
  // Approaching by shares would creep on for long, so the last bit is a jump. Only then is the
  // value saved, not in each frame on the way.
  if (hasArrived) value = targetZoomValue_;
  zoomAnimating_ = !hasArrived;
  ApplyZoomValue(value, hasArrived);
  if (zoomSlider) zoomSlider->SetSilently(value);
}

void SeaCameraController::ApplyZoomValue(float value, bool save) {
  lastZoomValue_ = Clamp01(value);
  // 0 gives maxZoom and 1 gives minZoom: with 5 and 25, a value of 0.5 makes a size of 15.
  camera().size = std::clamp(maxZoom + lastZoomValue_ * (minZoom - maxZoom), minZoom, maxZoom);
  if (save) Saved().SetFloat(ZoomPrefKey, lastZoomValue_);
  // A larger view needs more room to the edge, so the place has to be checked again.
  ClampToMap();
}

void SeaCameraController::SetVisionBonusPercent(float percent) {
  // The first call keeps the plain limits, and each bonus is reckoned from them, so repeated calls
  // do not pile up. 20 percent turns 5 and 25 into 6 and 30.
  if (baseMinZoom_ < 0) {
    baseMinZoom_ = minZoom;
    baseMaxZoom_ = maxZoom;
  }
  const float factor = 1 + std::max(percent, 0.0f) / 100;
  const float nearest = baseMinZoom_ * factor, farthest = baseMaxZoom_ * factor;
  const auto isSame = [](float a, float b) {
    return std::abs(a - b) < 1e-6f * std::max(std::abs(a), std::abs(b));
  };
  // Going on with equal limits would break off a running zoom and save for nothing.
  if (isSame(nearest, minZoom) && isSame(farthest, maxZoom)) return;
  minZoom = nearest;
  maxZoom = farthest;
  SetZoomFromSlider(zoomSlider ? zoomSlider->value() : ZoomValue());
}
