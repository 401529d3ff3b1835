// What the graphics device paints before it draws a picture: models, each into a part of a canvas. From then
// on that part is a picture like any other, for as long as the model looks the same.
#pragma once

#include <memory>
#include <vector>

#include "base/Color.h"
#include "render/Model.h"

// Its pixels are known to the device only. In memory it is a texture of one pixel; places on it are shares,
// as on every texture.
struct ModelCanvas {
  int width = 0, height = 0;
  TexturePtr texture = std::make_shared<Texture>(1, 1);
};

struct ModelShot {
  ModelPtr model;
  std::vector<Transform> joints;
  // From the model to the world as it is seen: x right, y away from the viewer, z up from the sea; in pixels.
  Transform place;
  ModelCanvas canvas;
  Texture::Area area;
  Vec2 foot;             // where the world's origin is seen, in pixels from the area's lower left corner
  float elevation = 40;  // of the viewer, in degrees
  float unit = 1;        // pixels for a length of 1 in the model
  // The sea foams around the body, takes its shadow, and hides what is below or shows it dim in this colour.
  Color depth = {0, 0, 0, 0};
  std::shared_ptr<bool> isPainted;  // becomes true once the canvas shows it
};

// Those of the latest picture. Whoever draws adds to them.
class ModelShots {
 public:
  static std::vector<ModelShot>& Current();
};
