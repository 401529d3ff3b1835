// The charts of the sea as the designers draw them: maps, the outlines of islands, and where those lie.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "base/Json.h"
#include "base/Vector.h"

struct MapDefinition {
  int32_t mapNumber = 1;
  int32_t mapLayer = 1;
  std::string displayName = "1/1";
  bool isPvp = false;
  std::string biome;           // names the colours of sea and land
  std::optional<Vec2> corner;  // lower left, in the world; only for maps that lie off the grid of sea maps
};
JSON_RECORD(MapDefinition, mapNumber, mapLayer, displayName, isPvp, biome, corner)

// Counter-clockwise, within a circle of radius 1 round the origin.
struct IslandShape {
  std::string name;
  std::vector<Vec2> outline;
  std::vector<Vec2> towers;  // the twelve places of an island that can be conquered, in order along the shore
};
JSON_RECORD(IslandShape, name, outline, towers)

// Planks over the water, in units from the island's middle. Ships cannot pass them.
struct Pier {
  static constexpr float Width = 0.45f;
  Vec2 from, to;
  std::vector<Vec2> Outline() const;
};
JSON_RECORD(Pier, from, to)

struct IslandPlacement {
  int32_t islandId = 0;  // 1 to 18 for those that guilds conquer
  int32_t mapNumber = 1;
  int32_t mapLayer = 1;
  std::string shape;
  Vec2 at;         // the middle, from the map's lower left corner
  float turn = 0;  // degrees, counter-clockwise
  float radius = 5;
  std::string landmark;  // what the picture shows besides land
  std::vector<Pier> piers;

  // Points of the shape as they lie on this map, from the island's middle.
  std::vector<Vec2> Placed(std::vector<Vec2> ofShape) const;
  // Each island has its own: "Islands/4_1_94_86" lies at (94, 86) on map 4/1.
  std::string PicturePath() const;
};
JSON_RECORD(IslandPlacement, islandId, mapNumber, mapLayer, shape, at, turn, radius, landmark, piers)

struct MapLevelEntry {
  int32_t mapNumber = 1;
  int32_t requiredLevel = 1;
};
JSON_RECORD(MapLevelEntry, mapNumber, requiredLevel)
