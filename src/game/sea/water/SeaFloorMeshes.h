// Rocks, corals, weeds and wrecks on the floor of the sea, dim under the water. Nine models, each seen from
// four sides, painted once.
#pragma once

#include <array>

#include "game/sea/AfterFrameOrder.h"
#include "game/sea/water/SeaFloorCells.h"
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
  struct Patch {
    ModelPtr model;
    std::shared_ptr<bool> isPainted = std::make_shared<bool>(false);  // from all sides
    std::array<std::vector<Rect>, kSides> parts;  // of its pictures that are not empty, in texels
  };
  // From the model's axes to texels of a picture, with the height in z.
  static Transform PlaceOf(int side);
  static Texture::Area AreaOf(int model, int side);
  static std::vector<Rect> FindParts(const Model& model, int side);
  void Paint(const Patch& patch, int side) const;

  ModelCanvas canvas_;
  std::array<Patch, kModels> patches_;
  const Patch* due_ = nullptr;  // to be painted with the next picture
  SeaFloorCells cells_;
};
