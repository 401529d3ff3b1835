// The foam round the hull of a ship under way, and behind it along the way that it has come, round every
// corner.
#pragma once

#include <vector>

#include "game/sea/AfterFrameOrder.h"
#include "render/Drawable.h"
#include "render/Sprite.h"

class Ship3DLiveView;
class ShipNetworkSync;
class ShipSpriteController;

class ShipWake : public Drawable {
 public:
  static constexpr AfterFrameOrder kAfterFrameOrder = AfterFrameOrder::SeaVisuals;

  static void AddTo(Object& ship);

  // In units, from the ship to where it set off.
  float Length() const;

  void OnCreate() override;
  void OnAfterFrame() override;
  Rect Bounds() const override;
  void Draw(WorldPainter& painter) const override;

 private:
  float HullLength() const;
  void DrawHullFoam(WorldPainter& painter) const;
  void DrawWay(WorldPainter& painter) const;

  SpritePtr foam_;
  std::vector<SpritePtr> hullFoam_;
  ShipNetworkSync* looks_ = nullptr;
  ShipSpriteController* picture_ = nullptr;
  Ship3DLiveView* live_ = nullptr;
  Vec2 size_;              // of the foam behind it
  std::vector<Vec2> way_;  // where the ship has been, the latest first
  float strength_ = 0;
};
