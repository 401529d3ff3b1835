// The swell as one sees it: broad waves that roll over the water's picture, bright towards the sun and dark
// behind their crests. Ships ride on the same waves (SeaWaveField).
#pragma once

#include "game/sea/AfterFrameOrder.h"
#include "render/Drawable.h"

class Program;

class SeaSurface3D : public Drawable {
 public:
  static constexpr AfterFrameOrder kAfterFrameOrder = AfterFrameOrder::SeaVisuals;

  // From the first scene on.
  static void Start(Program& program);

  void OnAfterFrame() override;
  Rect Bounds() const override { return seen_; }
  void Draw(WorldPainter& painter) const override;

 private:
  Rect seen_;          // in whole steps, so that the waves do not tremble while the view moves
  float spacing_ = 0;  // 0 while there is no sea
  uint32_t columns_ = 0, rows_ = 0;
};
