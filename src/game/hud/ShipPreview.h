// A ship to look at from all sides: it turns by itself while the player does not drag it, and the wheel
// brings it closer. Looks without a model show their pictures.
#pragma once

#include <optional>
#include <string>

#include "game/hud/ShipPreviewGlow.h"
#include "render/ModelShot.h"
#include "ui/PointerEvent.h"
#include "ui/UiImage.h"

class ShipPreview : public Component, public HandlesDrag, public HandlesWheel {
 public:
  // Fills its parent. `look` is a ship's sheet of headings, as a design names it.
  static ShipPreview& AddTo(UiRect& stage, std::string look);
  void Show(std::string look);
  void SetGlow(const ShipPreviewGlow::Light& light);
  // Says how to turn it, for a label beside it.
  static std::string Hint();
  float degreesPerSecond = 22;  // by itself
  bool staysAsTurned = false;   // by the player, to see that side for long

  void OnCreate() override;
  void OnFrame() override;
  void OnDragBegin(const PointerEvent& event) override;
  void OnDrag(const PointerEvent& event) override;
  void OnWheel(const PointerEvent& event) override;
  std::string Describe() const override { return look_; }

 private:
  bool TurnsByItself() const;
  void Paint();

  std::string look_;
  Ref<UiImage> picture_;
  std::vector<Ref<ShipPreviewGlow>> glow_;
  ModelCanvas canvas_;               // as large as the stage
  SpritePtr live_;                   // all of it
  std::shared_ptr<bool> isPainted_;  // the canvas shows the look
  ModelPtr model_;
  float yaw_ = 320, pitch_ = 0, zoom_ = 1;  // in degrees, counter-clockwise from the right
  Vec2 last_;                               // of the pointer
  std::optional<double> draggedAt_;
};
