/*
 * Fills a scene with the map objects, then the grid, then the islands. The order matters: an
 * island's place is given relative to its map, so BuildIsland needs the grid to turn it into a
 * place in the world. Scenery goes through the same step as the other islands.
 */
#include "game/maps/SeaWorld.h"

#include "engine/Physics.h"
#include "game/maps/MapGridLayout.h"
#include "game/maps/OnlineSeaMap.h"

namespace {

void BuildSeaMap(Object& maps, const MapDefinition& definition) {
  maps.Build("Map " + definition.displayName, [&](Object& object) {
    auto& map = object.Add<OnlineSeaMap>();
    map.mapNumber = definition.mapNumber;
    map.mapLayer = definition.mapLayer;
    // Half the size is added to get from the corner to the centre: corner (100, 50) with a size of
    // 40 by 20 gives (120, 60).
    if (definition.corner) object.SetPosition(*definition.corner + map.MapBounds().Size() * 0.5f);
  });
}

void BuildIsland(Object& islands, const IslandPlacement& island, const IslandShape& shape,
                 const MapGridLayout& grid) {
  const std::string name = island.islandId > 0 ? "Island " + std::to_string(island.islandId) : island.shape;
  islands.Build(name, [&](Object& object) {
    object.SetLayer(Scene::LayerByName("Island"));
    // The island's own place counts from the lowest corner of its map: min (200, 0) and at (30,
    // 12) give (230, 12).
    object.SetPosition(grid.GetMapBounds(island.mapNumber, island.mapLayer).min + island.at);
    object.Add<PolygonCollider>(island.Placed(shape.outline));
  });
}

}  // namespace

void BuildSeaWorld(Scene& scene, const Catalogues& catalogues) {
  Object& maps = scene.Add("Maps");
  for (const MapDefinition& map : *catalogues.maps) BuildSeaMap(maps, map);
  MapGridLayout& grid = scene.Add("MapGridLayout").Add<MapGridLayout>();

  // Not below their maps: a host shows one map but sails ships on all.
  Object& islands = scene.Add("Islands");
  const auto build = [&](const IslandPlacement& island) {
    BuildIsland(islands, island, *catalogues.islandShapes.Find(island.shape), grid);
  };
  for (const IslandPlacement& island : catalogues.islands) build(island);
  for (const IslandPlacement& island : *catalogues.scenery) build(island);
}
