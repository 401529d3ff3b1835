// Builds of stone and wood: towers, houses, piers. One pixel of an island is one unit here, 24 to the unit of
// the world.
#pragma once

#include "base/Json.h"
#include "world/render/Mesh.h"

struct Stonework {
  Color stone = Color::Hex(0xCDBB98), mortar = Color::Hex(0x8D7A66);
  Color roof = Color::Hex(0x2F6F9A), flag = Color::Hex(0xB5382F);
};
JSON_RECORD(Stonework, stone, mortar, roof, flag)

enum class Condition { Whole, Ruined };

class Mason {
 public:
  // `seed` makes each ruin fall in its own way.
  Mason(Mesh& mesh, const Stonework& colours, Condition condition = Condition::Whole, int seed = 1);

  // One, two or three storeys for tier 0, 1, 2.
  void Tower(Vec3 foot, int tier);
  void Lighthouse(Vec3 foot, float height);
  struct House {
    float width, depth = 13, height = 10, turn = 0;
  };
  void Build(Vec3 foot, House house);
  void Pier(Vec3 from, Vec3 to, float width);
  void Crate(Vec3 foot, float size, float turn);
  // Walls around a court with pillars. `size` is half their length.
  void Fort(Vec3 foot, float size);
  // What a tower can be built on.
  void Foundation(Vec3 foot, float radius);

 private:
  void Plinth(Vec3 foot, float radius);
  void Storey(Vec3 foot, float radius, float low, float high);
  void Battlements(Vec3 foot, float radius, float height, int count);
  void Cone(Vec3 foot, float radius, float low, float high);
  void Gun(Vec3 at, float angle, float length);
  void Port(Vec3 foot, float radius, float height, float angle, bool armed);
  void Flag(Vec3 foot, float height, float width, float drop);
  void Rubble(Vec3 foot, float radius);
  void Wall(Vec3 from, Vec3 to, float height);
  float WallTop(float angle, float height) const;

  Mesh& mesh_;
  Condition condition_;
  int seed_;
  int stone_, wood_, roof_, dark_, gold_, light_, iron_, plaster_, flag_;
};
