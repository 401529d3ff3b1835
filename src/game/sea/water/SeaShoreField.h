// The surf: waves that roll to the beaches and foam along them. Each island has a small map of how far the
// water around it is from its shore, made in the background before the island comes into view.
#pragma once

#include <optional>
#include <vector>

#include "engine/Ref.h"
#include "engine/Routine.h"
#include "game/sea/AfterFrameOrder.h"
#include "render/Drawable.h"
#include "render/SpriteRenderer.h"

class SeaShoreField : public Drawable {
 public:
  static constexpr AfterFrameOrder kAfterFrameOrder = AfterFrameOrder::SeaVisuals;

  struct Field {
    int width = 0, height = 0;
    std::vector<uint8_t> distances;  // row by row: 0 at the shore and on land, 255 where no surf is any more
    std::vector<Rect> surf;          // the parts of the area that have surf, as shares of it
  };
  // Of an outline in an area of the same space.
  static Field Measure(const std::vector<Vec2>& outline, const Rect& area);

  // From the first scene on.
  static void Start(Program& program);

  void OnCreate() override;
  void OnAfterFrame() override;
  void Draw(WorldPainter& painter) const override;

 private:
  struct Island {
    Ref<SpriteRenderer> picture;
    std::optional<Later<Field>> measuring;
    std::vector<Rect> surf;
    TexturePtr distances;
  };
  void FindIslands();

  std::vector<Island> islands_;
};
