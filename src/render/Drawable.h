// Base of everything that is seen in the world: sprites, meshes, texts, clouds of puffs, labels over
// ships. Drawing reads the scene and changes nothing in it.
#pragma once

#include <vector>

#include "engine/Component.h"
#include "render/DrawList.h"
#include "render/Placement.h"

class Camera;
class Object;

// What a drawable is given to draw with. All it adds is in pixels.
class WorldPainter {
 public:
  WorldPainter(DrawList& list, const Camera& camera);

  DrawList& list;
  const Rect view;  // in pixels; what lies outside it need not be drawn

  // ---- For the drawable whose turn it is
  DrawOrder order;
  // From its object's own space.
  Placement toPixels;
  // For points that have a place in the world of their own, such as smoke that a ship leaves behind.
  Vec2 WorldToPixels(Vec2 point) const { return isShifted_ ? ground_(point) : plain_(point); }
  // Fewer upwards for what lies on the flattened ground.
  Vec2 PixelsPerUnit() const {
    return {plain_.right.x, order.pass == DrawPass::Ground ? ground_.up.y : plain_.up.y};
  }
  bool Sees(Rect pixels) const { return pixels.Overlaps(view); }
  // Scratch space for corners.
  std::vector<DrawVertex> corners;

 private:
  friend class Picture;
  void TurnTo(const class Drawable& drawable);

  const Camera& camera_;
  Placement ground_, plain_;
  bool isShifted_ = false;
};

class Drawable : public Component {
 public:
  // What is greater is nearer to the viewer, the first that differs decides: layer, order, queue, then the
  // object's z, its place on the ground, and its age.
  int sortingLayer = 0;
  int sortingOrder = 0;
  int queue = 0;
  // Of all that it draws.
  float opacity = 1;

  // An upright rectangle around it, in the world. One that is anywhere looks for itself whether it is seen.
  virtual Rect Bounds() const { return {{-10'000, -10'000}, {10'000, 10'000}}; }
  virtual void Draw(WorldPainter& painter) const = 0;
};

// From an object's own space to the world.
Placement PlacementOf(const Object& object);
