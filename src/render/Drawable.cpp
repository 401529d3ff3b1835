/*
 * Works out where a drawable lands in the picture and what it covers. PlacementOf chains an
 * object's placement through its parents up to the world. TurnTo joins that with the camera's
 * placement and sets order, toPixels and isShifted_ for one drawable; WorldToPixels and
 * PixelsPerUnit depend on them, so it has to run before that drawable's Draw.
 */
#include "render/Drawable.h"

#include <cmath>
#include <numbers>

#include "engine/Object.h"
#include "engine/Scene.h"
#include "render/Camera.h"

Placement PlacementOf(const Object& object) {
  const Vec2 scale = object.localScale();
  Placement own = {object.localPosition().Flat(), {scale.x, 0}, {0, scale.y}};
  if (object.localRotation() != 0) {
    const float angle = object.localRotation() * std::numbers::pi_v<float> / 180;
    const Vec2 right = {std::cos(angle), std::sin(angle)};
    own.right = right * scale.x;
    // Up is right turned by a quarter: at 90 degrees right is (0, 1) and up is (-1, 0).
    own.up = Vec2{-right.y, right.x} * scale.y;
  }
  return object.parent() ? PlacementOf(*object.parent()) * own : own;
}

namespace {

// Maps keep the places of their parts, and what hangs on a camera goes with the view.
bool StandsOnTheGround(const Object& root) {
  return root.name() != "MapsRoot" && !root.Get<Camera>();
}

}  // namespace

WorldPainter::WorldPainter(DrawList& drawList, const Camera& camera)
    : list(drawList),
      view(camera.PixelView()),
      camera_(camera),
      ground_(camera.GroundPlacement()),
      plain_(camera.UprightPlacement(camera.object().position().Flat())) {}

void WorldPainter::TurnTo(const Drawable& drawable) {
  static const int kGroundLayer = Scene::LayerByName("IsoGround"),
                   kIslandLayer = Scene::LayerByName("Island");
  const Object& object = drawable.object();
  const bool isGround = object.layer() == kGroundLayer || object.layer() == kIslandLayer;
  const Object* root = &object;
  float nearness = 0;
  for (const Object* at = &object; at; at = at->parent()) {
    // Adds up the z of the whole chain, negated: -1 under a parent at 3 gives a nearness of -2.
    nearness -= at->localPosition().z;
    root = at;
  }
  order = {isGround && camera_.groundHeight < 1 ? DrawPass::Ground : DrawPass::Upright,
           drawable.sortingLayer,
           drawable.sortingOrder,
           drawable.queue,
           nearness,
           drawable.id()};
  isShifted_ = isGround || StandsOnTheGround(*root);
  // Of two ships the one farther down the screen is nearer. A step in z still counts for more.
  if (!isGround && isShifted_) order.nearness -= root->localPosition().y * 1e-5f;
  if (isGround) {
    toPixels = ground_ * PlacementOf(object);
  } else {
    // All parts of one root share its foot, so they stay together when the ground is flattened.
    toPixels =
        (isShifted_ ? camera_.UprightPlacement(root->localPosition().Flat()) : plain_) * PlacementOf(object);
  }
}
