// Paints a mesh as the game's camera sees it: from the south, 40 degrees above the sea, without perspective,
// under one sun and one sky. Ships, islands and smoke all come from here, which is why they look like one
// hand.
//
//   Canvas picture = Exposure(mesh, view).Develop(mesh);
//
// An exposure holds all that costs time and does not depend on colours. Meshes of the same shape share it:
// the hundred ships in ten hulls are exposed ten times and developed a hundred times.
#pragma once

#include <functional>

#include "world/render/Canvas.h"
#include "world/render/Mesh.h"

// How a length away from the viewer and one upwards appear on the screen.
constexpr float kGroundShare = 0.6427876f, kUprightShare = 0.7660444f;
constexpr Vec3 kToCamera = {0, -kUprightShare, kGroundShare};
// How far a model that looks along x must turn to show this heading on the screen, counter-clockwise from the
// right.
inline float TurnOnGround(float heading) {
  return Angle(Sin(heading) / kGroundShare, Cos(heading));
}

struct View {
  int width = 128, height = 128;
  int samples = 4;         // across and down, in each pixel
  Vec2 origin = {64, 84};  // where the model's origin stands, in pixels from the upper left corner
  float scale = 1;         // pixels for a unit of the model
  // Pictures that lie on the sea are squashed by the camera of the game, so they are painted unsquashed.
  bool lying = false;
  bool clipAtWater = true;  // nothing below z = 0 shows

  // Lines inside the picture, where a thing stands more than `inkStep` in front of another.
  float ink = 0.62f, inkStep = 2.2f;
  Color lineColour = Color::Hex(0x1B1626);
  float line = 0.85f, lineWidth = 0.9f;  // the outline, in pixels

  float sharpness = 0.35f;

  float shadow = 0.34f, contact = 0.45f;  // on the water: cast, and close around the body
  // In place of the outline where a body lower than `foamHeight` meets the water.
  float foam = 0.85f, foamWidth = 1.3f, foamHeight = 1.3f;
  // What lies on the sea below it all, by a point of the model's ground. None: transparent.
  std::function<Color(Vec2)> ground{};

  // For things in the air: no water, no shadow on it.
  View& WithoutWater();
};

struct LightQuality {
  int skyMaps = 24, skyResolution = 128;
  int sunResolution = 640;
  int block = 2;  // light is measured once for so many samples across and down
};

// What reaches the points of a mesh, for models that the game lights itself: shares from 0 to 1.
struct Daylight {
  float sun = 0, sky = 0;
};
std::vector<Daylight> DaylightOn(const Mesh& mesh, LightQuality quality = {});

class Exposure {
 public:
  Exposure(const Mesh& mesh, const View& view, LightQuality quality = {});
  Canvas Develop(const Mesh& mesh) const;

 private:
  struct Hit {
    int pixel, triangle;
    float b, c;      // the shares of the triangle's second and third corner
    float sun, ink;  // 0 to 1
    Rgb sky;         // what the open part of the sky gives
  };
  struct Edge {
    float line = 0, foam = 0, shade = 0;
  };

  Color Finished(Color body, Edge edge, int x, int y) const;

  View view_;
  std::vector<Hit> hits_;    // by pixel
  std::vector<Edge> edges_;  // one for each pixel
};
