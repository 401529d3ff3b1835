// Stones, corals and shells scattered over the floor of the sea. They belong to the water's plain styles; the
// realistic one has models there.
#pragma once

#include <map>
#include <vector>

#include "game/sea/AfterFrameOrder.h"
#include "game/sea/water/SeaFloorCells.h"
#include "render/Drawable.h"
#include "render/Sprite.h"

class Program;

class SeaFloorDecor : public Drawable {
 public:
  static constexpr AfterFrameOrder kAfterFrameOrder = AfterFrameOrder::SeaVisuals;

  // From the first scene on.
  static void Start(Program& program);

  void OnCreate() override;
  void OnAfterFrame() override;
  Rect Bounds() const override;
  void Draw(WorldPainter& painter) const override;

 private:
  struct Piece {
    size_t kind;
    Vec2 place;
    float turn, size;  // in degrees, and against the picture
    Color color;
  };
  std::vector<Piece> Build(int32_t x, int32_t y) const;
  size_t PickKind(float chance) const;

  std::vector<SpritePtr> pictures_;  // one of each kind
  std::map<std::pair<int32_t, int32_t>, std::vector<Piece>> cells_;
  SeaFloorCells floor_;
  bool isShown_ = false;
};
