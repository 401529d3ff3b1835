// Models that the game draws while it runs, as glTF files. A coarse mesh gives the shape, the detailed one
// its colours as a picture, and each corner knows how much sun and sky reach it from every side: the game
// turns the model, and its shadows follow.
//
// Axes of the files are y up, z ahead and x to port; lengths are those of the mesh.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "Art.h"
#include "world/render/Mesh.h"

// How a corner is lit while the model turns by `yaw` on the sea: the sun's share is a short series,
// sun[0] + sun[1] cos yaw + sun[2] sin yaw + sun[3] cos 2 yaw + sun[4] sin 2 yaw.
struct LightAllRound {
  float sky = 0;
  float sun[5] = {};
};
// `build` gives the model as it stands when it is turned by a yaw, and already turned.
std::vector<LightAllRound> LightFromAllSides(const std::function<Mesh(float yaw)>& build);

struct Pose {
  Vec3 axis = {0, 0, 1};
  float angle = 0;
  float side = 1;  // −1: mirrored, port for starboard
};
// A part of the mesh (Spot::part, from 1 on) that moves on its own, about a point.
struct MovingPart {
  Vec3 pivot;
  int carrier = 0;  // an earlier part that takes it along; 0 is the body
};
struct Motion {
  std::string name;
  std::vector<float> moments;  // in seconds
  // Of each part, one for each moment. None: the motion leaves it alone.
  std::vector<std::vector<Pose>> poses;
};
struct Socket {
  std::string name;
  Vec3 place;
  int part = 0;
};
// All that a model needs to move.
struct Rig {
  std::vector<MovingPart> parts;
  std::vector<Motion> motions;
  std::vector<Socket> sockets;
};

struct LiveModel {
  const Mesh& shape;
  const Mesh& detailed;  // the same grids in the same order
  const std::vector<LightAllRound>& light;
  Rig rig;
  // The body's outline on the sea, counter-clockwise; none for what swims.
  std::vector<Vec2> waterline;
  float size = 1;  // of the file's lengths, against the mesh's

  // "Models3D/skin_1" gives skin_1.glb and skin_1.png.
  void Save(const ArtFolder& folder, const std::string& path) const;

 private:
  std::vector<bool> MirroredParts() const;
};
