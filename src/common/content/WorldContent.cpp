#include <algorithm>
#include <array>

#include "common/content/ContentGroups.h"
#include "common/maps/MapRulesOnline.h"

namespace {

constexpr std::array<std::string_view, 7> kBiomes = {"lagoon", "ocean", "deep",   "cold",
                                                     "green",  "abyss", "evening"};
constexpr float kMapSize = 132;
constexpr float kOpenEdge = 8;        // ships come over the edges of a map
constexpr float kLargestIsland = 20;  // ships that end up on land must find water

}  // namespace

void ReadWorld(ContentLoader& loader, Catalogues& catalogues) {
  loader.Read(catalogues.maps);
  loader.Read(catalogues.islandShapes);
  loader.Read(catalogues.islands);
  loader.Read(catalogues.scenery);
  loader.Read(catalogues.mapLevels);
}

void CheckWorld(ContentLoader& loader, const Catalogues& catalogues) {
  const auto hasMap = [&](int32_t number, int32_t layer) {
    return std::ranges::any_of(*catalogues.maps, [&](const MapDefinition& map) {
      return map.mapNumber == number && map.mapLayer == layer;
    });
  };
  loader.EachRow(catalogues.maps, [&](const MapDefinition& map) {
    loader.Require(std::ranges::count(kBiomes, map.biome) == 1, "biome is unknown");
    loader.Require(catalogues.mapLevels.Has(map.mapNumber), "world/map-levels.json does not know the map");
  });
  loader.In(catalogues.maps.file, {});
  for (int32_t number = 1; number <= MapRulesOnline::SeaMapLast; ++number) {
    loader.Require(hasMap(number, 1) && hasMap(number, 2), Format("map {0} needs both its layers", number));
  }
  for (int32_t number = MapRulesOnline::BonusMapFirst; number <= MapRulesOnline::BonusMapLast; ++number)
    loader.Require(hasMap(number, 1), Format("map {0}/1 is missing", number));
  loader.Require(hasMap(0, 0), "map 0/0 is missing");

  loader.Each(catalogues.islandShapes, [&](const IslandShape& shape) {
    loader.Require(shape.outline.size() >= 3, "an outline has at least three points");
    loader.Require(std::ranges::all_of(shape.outline, [](Vec2 point) { return point.Length() < 1.01f; }),
                   "the outline leaves the circle of radius 1");
  });
  const auto checkPlace = [&](const IslandPlacement& island) {
    loader.Known(catalogues.islandShapes, island.shape);
    loader.Require(hasMap(island.mapNumber, island.mapLayer),
                   Format("there is no map {0}/{1}", island.mapNumber, island.mapLayer));
    loader.Within("radius", island.radius, 1, kLargestIsland);
    const IslandShape* shape = catalogues.islandShapes.Find(island.shape);
    if (!shape) return;
    const Rect open = Rect{{0, 0}, {kMapSize, kMapSize}}.Grown(-kOpenEdge);
    loader.Require(std::ranges::all_of(island.Placed(shape->outline),
                                       [&](Vec2 point) { return open.Contains(island.at + point); }),
                   "land is too close to the map's edge");
  };
  loader.EachRow(catalogues.scenery, checkPlace);
  loader.Each(catalogues.islands, [&](const IslandPlacement& island) {
    checkPlace(island);
    loader.Within("islandId", island.islandId, 1, 18);
    loader.Require(
        island.mapNumber == (island.islandId - 1) / 2 + 4 && island.mapLayer == 2 - island.islandId % 2,
        "the world map looks for this island elsewhere");
    const IslandShape* shape = catalogues.islandShapes.Find(island.shape);
    loader.Require(!shape || shape->towers.size() == 12, "its shape has no twelve towers");
  });
  loader.In(catalogues.islands.File(), {});
  loader.Require(catalogues.islands.Size() == 18, "there must be 18 islands");
}
