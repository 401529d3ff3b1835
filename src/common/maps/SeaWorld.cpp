#include "common/maps/SeaWorld.h"

#include "common/content/Catalogues.h"
#include "common/maps/IsoGridBridge.h"
#include "common/maps/MapGridLayout.h"
#include "common/maps/OnlineSeaMap.h"
#include "common/maps/WorldBlocker.h"
#include "engine/Object.h"
#include "engine/Program.h"
#include "engine/Scene.h"
#include "render/SpriteRenderer.h"

namespace {

constexpr int kIslandOrder = 5;  // the sea has 0, ships 20

// Under the islands, and flattened like them by the player's view.
void ShowSea(Object& object, const std::string& biome, Vec2 size) {
  object.SetLayer(Scene::LayerByName("IsoGround"));
  auto& sea = object.Add<SpriteRenderer>(Sprites::LoadOrStandIn("Sea/" + biome + "_water"));
  sea.mode = SpriteMode::Tiled;
  sea.size = size;
  if (const SpritePtr light = Sprites::Load("Sea/" + biome + "_light")) sea.overlay = light->texture;
}

void BuildSeaMap(Object& maps, const MapDefinition& definition) {
  maps.Build("Map " + definition.displayName, [&](Object& object) {
    auto& map = object.Add<OnlineSeaMap>();
    map.mapNumber = definition.mapNumber;
    map.mapLayer = definition.mapLayer;
    const Vec2 size = map.MapBounds().Size();
    if (definition.corner) object.SetPosition(*definition.corner + size * 0.5f);
    if (Program::Current().showsInterface) ShowSea(object, definition.biome, size);
  });
}

void BuildIsland(Object& islands, const IslandPlacement& island, const IslandShape& shape,
                 const MapGridLayout& grid) {
  const std::string name = island.islandId > 0 ? "Island " + std::to_string(island.islandId) : island.shape;
  islands.Build(name, [&](Object& object) {
    object.SetLayer(Scene::LayerByName("Island"));
    object.SetPosition(grid.GetMapBounds(island.mapNumber, island.mapLayer).min + island.at);
    object.Add<PolygonCollider>(island.Placed(shape.outline));
    for (const Pier& pier : island.piers) object.Add<PolygonCollider>(pier.Outline());
    if (!Program::Current().showsInterface) return;
    object.Add<SpriteRenderer>(Sprites::LoadOrStandIn(island.PicturePath()), kIslandOrder);
  });
}

}  // namespace

void BuildSeaWorld(Scene& scene, const Catalogues& catalogues) {
  Object& maps = scene.Add("MapsRoot");
  for (const MapDefinition& map : *catalogues.maps) BuildSeaMap(maps, map);
  MapGridLayout& grid = scene.Add("MapGridLayout").Add<MapGridLayout>();
  scene.Build("IsoGrid", [](Object& tiles) {
    tiles.Add<IsoTileGrid>();
    tiles.Add<IsoGridBridge>().obstacleMask = WorldBlocker::BlockedMask();
  });

  // Not below their maps: a host shows one map but sails ships on all.
  Object& islands = scene.Add("Islands");
  const auto build = [&](const IslandPlacement& island) {
    BuildIsland(islands, island, *catalogues.islandShapes.Find(island.shape), grid);
  };
  for (const IslandPlacement& island : catalogues.islands) build(island);
  for (const IslandPlacement& island : *catalogues.scenery) build(island);
}
