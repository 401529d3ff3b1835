// Light around a ship that one looks at closely, as ships in a glowing design wear it at sea: a haze behind
// it, and before it a halo, rising sparks and, in a second colour, wisps that circle it.
#pragma once

#include "render/Sprite.h"
#include "ui/UiGraphic.h"

class ShipPreviewGlow : public UiGraphic {
 public:
  struct Light {
    Color color;         // without alpha: gold
    float strength = 1;  // 1 to 3
    Color accent;        // without alpha: no wisps
  };

  bool isBehind = false;  // shows the haze, else the rest
  Light light;
  float size = 1;  // of the ship, as a share of the element's lower side

  void OnCreate() override;
  void Draw(const UiPainter& painter) const override;

 private:
  struct Layer {
    float perSecond;
    float life[2], size[2];  // seconds; lengths of the ship
    Color color, other;
    float peak;          // of its life, at which it is brightest
    Vec2 box{}, rise{};  // lengths of the ship; a second, from least to most
    float orbit = 0;     // how far out it circles
  };
  void Draw(const UiPainter& painter, const Layer& layer, int32_t seed) const;

  SpritePtr picture_;
};
