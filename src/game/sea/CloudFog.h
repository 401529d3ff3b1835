// Clouds over whatever the captain cannot see: clear round the own ship, closing where other ships fade. The
// player may switch them off.
#pragma once

#include "game/sea/AfterFrameOrder.h"
#include "render/Drawable.h"

class OnlineSeaMap;
class Program;

class CloudFog : public Drawable {
 public:
  static constexpr AfterFrameOrder kAfterFrameOrder = AfterFrameOrder::SeaVisuals;

  // From the first scene on.
  static void Start(Program& program);

  void OnAfterFrame() override;
  Rect Bounds() const override;
  void Draw(WorldPainter& painter) const override;

 private:
  Ref<Object> ship_;
  Vec2 center_;      // follows the ship
  float clear_ = 0;  // to this distance; 0 without a ship
  Ref<OnlineSeaMap> map_;
  TexturePtr clouds_;  // of the map's own mist
};
