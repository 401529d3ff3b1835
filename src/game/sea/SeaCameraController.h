// The view of the sea: it follows the player's ship, or the one that staff watch, lets the player look around
// and come back, zooms, stays within the map, and shakes when something big happens. Stands on the main
// camera.
//
// Zoom is one value from 0 (farthest) to 1 (nearest); slider, wheel, buttons and fingers all change it.
#pragma once

#include <optional>
#include <utility>

#include "engine/Object.h"
#include "game/sea/AfterFrameOrder.h"
#include "render/Camera.h"

class UiSlider;

class SeaCameraController : public Component {
 public:
  static constexpr AfterFrameOrder kAfterFrameOrder = AfterFrameOrder::FollowCamera;
  static constexpr std::string_view ZoomPrefKey = "Camera_Zoom_Value";
  static constexpr std::string_view PanSpeedPrefKey = "Camera_Pan_Speed_Multiplier";

  float moveSpeed = 20;             // units a second
  float minZoom = 5, maxZoom = 25;  // half the visible height, nearest and farthest
  Ref<UiSlider> zoomSlider;
  float scrollZoomStep = 0.08f, scrollZoomSmooth = 12;
  float followSmooth = 8;
  // How far from the middle the followed ship may be, as a share of the way to the edge.
  float maxPlayerOffsetFraction = 0.7f;

  // Null before the play screen has one.
  static SeaCameraController* Instance();

  // Strength in units; a stronger shake that still runs goes on.
  static void Shake(float amp, float dur);
  // Of touch controls, each frame: up to length 1.
  static void SetExternalPanInput(Vec2 input);
  // The ship to follow instead of the player's own; null for that one.
  static void SetSpectateTarget(Object* ship);
  static Object* SpectateTarget();
  // The wheel then has another use.
  static bool ZoomModifierHeld();
  static float GetSavedPanSpeedMultiplier();

  void ReturnToLocalPlayerNow();
  void SetFollowPlayer(bool value) { followPlayer_ = value; }
  bool IsFollowingPlayer() const { return followPlayer_; }
  void SetVisionBonusPercent(float percent);
  void SetZoomFromSlider(float value);
  void NudgeZoom(float delta);
  float ZoomValue() const;

  void OnStart() override;
  void OnFrame() override;
  void OnAfterFrame() override;

 private:
  Camera& camera() const { return *Sibling<Camera>(); }
  Object* FollowTarget() const;
  void MoveTo(Vec2 place);
  void Pan();
  void Zoom();
  void ApplyZoomValue(float value, bool save);
  void ClampToMap();
  void FollowMapChange();
  void ApplyShake();

  bool followPlayer_ = true;
  bool zoomAnimating_ = false;
  float targetZoomValue_ = -1, lastZoomValue_ = -1;  // −1: none yet
  float baseMinZoom_ = -1, baseMaxZoom_ = -1;        // before any vision bonus
  Vec2 appliedShake_;
  std::optional<std::pair<int32_t, int32_t>> lastMap_;  // number and layer
  int recenterFrames_ = 0;
};
