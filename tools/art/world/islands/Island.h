// An island in the making: ground from its shore and relief, then what stands on it, then plants.
#pragma once

#include "base/Json.h"
#include "world/islands/Shore.h"
#include "world/render/Render.h"

enum class Plants { Palms, Leafy, Mangroves, Pines, Burnt, Glowing, Bare };
ENUM_NAMES(Plants, Palms, Leafy, Mangroves, Pines, Burnt, Glowing, Bare)

// The colours and growth of a region.
struct Biome {
  Color sand, wetSand, grass, darkGrass, rock, darkRock, leaf, brightLeaf, shallows, deeperShallows;
  Color stone = Color::Hex(0xCDBB98), mortar = Color::Hex(0x8D7A66),
        roof = Color::Hex(0xC25A3C);              // of buildings
  float beach = 20, cliff = 16, upperCliff = 14;  // width and heights
  Plants plants = Plants::Leafy;
  float growth = 1;       // how much of the land they cover
  bool inhabited = true;  // else all that was built is in ruins
};
JSON_RECORD(Biome, sand, wetSand, grass, darkGrass, rock, darkRock, leaf, brightLeaf, shallows,
            deeperShallows, stone, mortar, roof, beach, cliff, upperCliff, plants, growth, inhabited)

// A mountain: its place and height as shares of the island's radius.
struct Peak {
  Vec2 at;
  float height = 0.5f;
  bool crater = false;
};
JSON_RECORD(Peak, at, height, crater)

enum class Landmark { None, Lighthouse, Harbour, Village, Cabins, Fort, Wreck };
ENUM_NAMES(Landmark, None, Lighthouse, Harbour, Village, Cabins, Fort, Wreck)

// What a shape adds to the region it lies in.
struct Relief {
  float beach = 1, cliffs = 1, growth = 1;  // multiply the biome's
  std::vector<Peak> peaks;
  Landmark landmark = Landmark::None;
};
JSON_RECORD(Relief, beach, cliffs, growth, peaks, landmark)

class Island {
 public:
  // Peaks are given in pixels here.
  Island(Shore shore, const Biome& biome, const Relief& relief, int seed);
  Island(const Island&) = delete;

  // A round place that stays flat, low and free of plants, to build on.
  void Level(Vec2 at, float radius) { levelled_.push_back({at, radius}); }
  void KeepFree(Vec2 at, float radius) { free_.push_back({at, radius}); }

  void AddGround();
  void AddPlants();
  Canvas Paint();

  float Height(Vec2 at) const;
  Vec3 OnGround(Vec2 at) const { return {at, Height(at)}; }
  bool IsFree(Vec2 at, float radius = 0) const;
  const Shore& shore() const { return shore_; }
  const Biome& biome() const { return biome_; }
  Mesh& mesh() { return mesh_; }

 private:
  struct Clearing {
    Vec2 at;
    float radius;
  };
  struct GroundColours {
    Rgb sand, wetSand, grass, darkGrass, rock, darkRock;
  };

  float Wander(Vec2 at, float frequency,
               int channel) const;  // slow noise from -1 to 1, its own for each island
  float BeachWidth(Vec2 at) const;
  Surface GroundAt(const Spot& spot, const GroundColours& colours) const;
  void AddLava(const Spot& spot, Rgb ash, Surface& surface) const;
  Color ShallowsAt(Vec2 at) const;

  void AddPlantMaterials();
  void AddPlantAt(Vec2 at, int seed);
  void AddPalm(Vec3 foot, float height, int seed);
  void AddLeafyTree(Vec3 foot, float radius, int seed);
  void AddPine(Vec3 foot, float height, int seed);
  void AddBareTree(Vec3 foot, float height, int seed);
  void AddBoulder(Vec3 foot, float radius, int seed) {
    mesh_.Lump(foot, radius, rock_, seed, {.roughness = 0.3f, .flatness = 0.72f});
  }

  const Shore shore_;
  const Biome& biome_;
  Relief relief_;
  const int seed_;
  std::vector<Clearing> levelled_, free_;
  Mesh mesh_;
  int trunk_ = 0, leaves_ = 0, fronds_ = 0, rock_ = 0;
};
