// Turns the isometric view on while there is a camera and a sea, and keeps the map's ground on the ground
// layer. Lives on "[IsoView]" for as long as the program.
#pragma once

#include "engine/Component.h"
#include "engine/ComponentType.h"
#include "game/sea/AfterFrameOrder.h"
#include "render/Camera.h"

class IsoViewDriver : public Component {
 public:
  static constexpr AfterFrameOrder kAfterFrameOrder = AfterFrameOrder::IsometricView;

  // From the first scene on.
  static void Start(Program& program);

  void OnCreate() override;
  void OnAfterFrame() override;
  void OnDisable() override { Deactivate(); }

 private:
  void Deactivate();
  void MarkMapGround();

  Ref<Camera> camera_;
  double nextGroundScan_ = 0;
};
