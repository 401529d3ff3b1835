// Where the local player's map ends: beyond it the water goes on, under mist that closes with the distance.
// Land and sea of the neighbouring maps show through it faintly. Lives on "[MapEdgeWall]" for as long as the
// program.
#pragma once

#include <array>

#include "engine/Component.h"
#include "engine/ComponentType.h"
#include "game/sea/AfterFrameOrder.h"
#include "render/MeshRenderer.h"
#include "render/SpriteRenderer.h"

class MapEdgeWall : public Component {
 public:
  static constexpr AfterFrameOrder kAfterFrameOrder = AfterFrameOrder::SeaVisuals;

  // From the first scene on.
  static void Start(Program& program);
  // The camera may then look past the edge.
  static bool IsVisible();
  // Whether a sprite is water beyond the edge, and no map's own sea.
  static bool IsClone(const SpriteRenderer& sea);
  // A tile of the mist over the local player's map; null where there is none.
  static TexturePtr MistHere();

  void OnCreate() override;
  void OnAfterFrame() override;

 private:
  void Show(bool shown);
  void LayOut(const Rect& map, SpriteRenderer& sea);

  MeshRenderer* mist_ = nullptr;
  std::array<SpriteRenderer*, 4> strips_{};  // above, below, left, right
  Rect lastBounds_;
  Ref<SpriteRenderer> sea_;
};
