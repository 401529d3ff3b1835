// Where two maps meet, their waters mix: towards its edge the sea takes on the colour of the next map, and
// both sides look the same there.
#pragma once

#include <optional>
#include <vector>

#include "engine/Ref.h"
#include "game/sea/AfterFrameOrder.h"
#include "render/Drawable.h"
#include "render/SpriteRenderer.h"

class OnlineSeaMap;

class SeaMapColors : public Drawable {
 public:
  static constexpr AfterFrameOrder kAfterFrameOrder = AfterFrameOrder::SeaVisuals;

  // From the first scene on.
  static void Start(Program& program);

  // Of a water's picture. None until it has been measured, in the background.
  static std::optional<Color> AverageColor(const TexturePtr& water);
  // Of the map that the player is on; that of the open sea until it has been measured.
  static Color WaterHere();
  // For a light on the water: the more alike their tints are, the whiter.
  static Color SeenOnWater(Color light);

  void OnAfterFrame() override;
  Rect Bounds() const override;
  void Draw(WorldPainter& painter) const override;

 private:
  struct Neighbor {
    Vec2 side;  // on which it lies
    Ref<SpriteRenderer> sea;
  };
  void FindNeighbors(const OnlineSeaMap& map);

  Ref<OnlineSeaMap> map_;
  std::vector<Neighbor> neighbors_;  // of another colour
};
