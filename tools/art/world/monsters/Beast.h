// Parts of animals. A beast looks along x and lies in the water at z = 0; what is below shows dim.
#pragma once

#include "base/Json.h"
#include "world/models/LiveModel.h"
#include "world/render/Grain.h"
#include "world/render/Mesh.h"

struct Hide {
  Color back, shade, belly;
  Color mark;  // stripes, seams, fins: whatever tells this beast from others
};
JSON_RECORD(Hide, back, shade, belly, mark)

class Beast {
 public:
  explicit Beast(const Hide& hide);

  Mesh mesh;
  const Hide& hide;
  int skin, plain, mark, belly, bone, dark;  // materials

  // A body along a line, for t from 0 to 1. Its skin gets t as u, and v runs around it, 0 on top.
  template <class Path, class Girth>
  void Body(int material, int rings, const Path& path, const Girth& girth) {
    mesh.Grid(rings, 16, material, Facing::Back, [&](float t, float around) {
      const Vec3 along = Normalized(path(t + 0.01f) - path(t - 0.01f)),
                 side = Normalized(Cross(along, {0, 0, 1}));
      const Vec3 up = Cross(side, along);
      const Vec2 half = girth(t);  // across and up
      return GridPoint(
          path(t) + up * (half.y * Cos(around * 2 * kPi)) + side * (half.x * Sin(around * 2 * kPi)), t,
          around);
    });
  }
  // A thin blade on the line from `front` to `back` that narrows or widens to `chord` at its tip.
  void Fin(Vec3 front, Vec3 back, Vec3 tip, float chord, int material);
  void Spike(Vec3 root, Vec3 tip, float radius, int material) {
    mesh.Tube(root, tip, radius, 0.1f, material, 6, Mesh::Ends::Open);
  }
  // One on each side of the head, looking ahead and outwards.
  void Eyes(Vec3 between, float apart, float size, Color white = Color::Hex(0xFDF6E0));
  void Leg(Vec3 hip, Vec3 knee, Vec3 foot, float thickness, int material);
  // Rows of teeth along a jaw that is `width` wide and reaches `length` ahead of `root`.
  void Teeth(Vec3 root, float length, float width, int count, float size);

  // Skins with patterns of their own: `paint` gets the spot and changes the colour of the plain skin.
  int Patterned(std::function<void(const Spot&, Surface&)> paint);
};

using BeastMaker = Mesh (*)(const Hide&);

Mesh Turtle(const Hide& hide);
Mesh LavaTortoise(const Hide& hide);
Mesh Crab(const Hide& hide);
Mesh Isopod(const Hide& hide);
Mesh Pike(const Hide& hide);
Mesh Shark(const Hide& hide);
Mesh Orca(const Hide& hide);
Mesh Dolphin(const Hide& hide);
Mesh Eel(const Hide& hide);
Mesh Anglerfish(const Hide& hide);
Mesh Sawray(const Hide& hide);
Mesh Crocodile(const Hide& hide);
Mesh Salamander(const Hide& hide);
Mesh Kraken(const Hide& hide);
Mesh PumpkinShip(const Hide& hide);
Mesh Dragon(const Hide& hide);
Rig DragonRig();

// How the others move, always as "Swim". They say which part of the beast each point belongs to.
//
// With a spine of several pieces, bent from side to side as fish do, or up and down as whales do.
enum class Stroke { Sideways, Upwards };
Rig AddSpine(Mesh& beast, Stroke stroke);
// With what stands out from a body of this length and width: flippers, or legs.
Rig AddPaddles(Mesh& beast, Vec2 body, float swing);
Rig KrakenRig(Mesh& beast);
