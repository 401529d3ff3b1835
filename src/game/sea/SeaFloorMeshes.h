// Rocks, corals, weeds and wrecks on the floor of the sea, dim under the water. Nine models, each seen from
// four sides, painted once.
#pragma once

#include <array>

#include "game/sea/AfterFrameOrder.h"
#include "game/sea/SeaFloorCells.h"
#include "render/Drawable.h"
#include "render/ModelShot.h"

class Program;

class SeaFloorMeshes : public Drawable {
 public:
  static constexpr AfterFrameOrder kAfterFrameOrder = AfterFrameOrder::SeaVisuals;

  // From the first scene on.
  static void Start(Program& program);

  void OnCreate() override;
  void OnAfterFrame() override;
  Rect Bounds() const override;
  void Draw(WorldPainter& painter) const override;

 private:
  static constexpr int kModels = 9, kSides = 4;
  struct View {
    ModelPtr model;
    std::shared_ptr<bool> isPainted = std::make_shared<bool>(false);
  };
  static Texture::Area AreaOf(int view);

  ModelCanvas canvas_;
  std::array<View, kModels * kSides> views_;
  int due_ = -1;  // to be painted with the next picture
  SeaFloorCells cells_;
};
