// Every island of the charts as it lies there: turned and sized before it is painted, so that its trees stand
// upright.
#include <memory>

#include "common/maps/MapCharts.h"
#include "world/WorldSubjects.h"
#include "world/islands/Landmarks.h"
#include "world/masonry/Mason.h"

namespace {

// Must stay above the 3 units over which ShallowsAt fades the water, or the frame would cut it
// off.
constexpr float kSeaAround = 3.4f;  // units

struct IslandRecipes {
  std::map<std::string, Biome> biomes;
  std::map<std::string, Relief> shapes;
};
JSON_RECORD(IslandRecipes, biomes, shapes)

std::vector<Vec2> InPixels(const IslandPlacement& island, const std::vector<Vec2>& ofShape) {
  std::vector<Vec2> points = island.Placed(ofShape);
  for (Vec2& point : points) point *= kPixelsPerUnit;
  return points;
}

// Takes the relief by value, as it turns the peaks from shares into pixels. The order matters:
// Level before AddGround, so that the mesh gets the lowered heights, and landmarks before plants,
// so that places they claim are known when plants are set.
void PaintIsland(const IslandPlacement& place, const IslandShape& shape, const Biome& biome, Relief relief,
                 const ArtFolder& folder) {
  for (Peak& peak : relief.peaks) {
    peak.at = InPixels(place, {peak.at}).front();
    peak.height *= place.radius * kPixelsPerUnit;
  }
  constexpr float kSmallestHome = 6.5f;  // nobody lives on an islet
  if (place.radius < kSmallestHome && relief.landmark == Landmark::Cabins) relief.landmark = Landmark::None;
  // Depends on the map and the place alone: map 2, layer 1, at (10, 20) gives 74 + 11 + 70 = 155.
  // An island that is moved may therefore change its look.
  const int seed = place.mapNumber * 37 + place.mapLayer * 11 + static_cast<int>(place.at.x + place.at.y * 3);
  Island island(Shore(InPixels(place, shape.outline), kSeaAround * kPixelsPerUnit), biome, relief, seed);

  const std::vector<Vec2> towers = place.islandId > 0 ? InPixels(place, shape.towers) : std::vector<Vec2>{};
  // The level ground reaches 8 past the foundation of 17 laid below.
  for (const Vec2 tower : towers) island.Level(tower, 25);
  island.AddGround();
  Mason mason(island.mesh(), {.stone = biome.stone, .mortar = biome.mortar});
  for (const Vec2 tower : towers) mason.Foundation(island.OnGround(tower), 17);
  // A harbour named by the placement wins over the landmark of the shape.
  AddLandmark(island, place.landmark == "harbour" ? Landmark::Harbour : relief.landmark, place.piers, seed);
  island.AddPlants();

  const Canvas picture = island.Paint();
  const Rect frame = island.shore().Frame();
  const Vec2 size{static_cast<float>(picture.width), static_cast<float>(picture.height)};
  // The pivot is the share of the picture at which the island's own zero lies: for a frame from
  // (-120, -90) and 250 by 200 in size it is (0.48, 0.45).
  folder.Save(place.PicturePath(), picture.ToPicture(),
              {.pixelsPerUnit = kPixelsPerUnit, .pivot = {-frame.min.x / size.x, -frame.min.y / size.y}});
}

}  // namespace

std::vector<std::function<void()>> IslandJobs(const ArtFolder& folder) {
  // Shared, because the jobs refer to biomes and shapes inside it and run after this function has
  // returned.
  const auto recipes =
      std::make_shared<const IslandRecipes>(folder.Recipe<IslandRecipes>("art/islands.json"));
  std::map<std::string, IslandShape> shapes;
  for (const IslandShape& shape : folder.Recipe<std::vector<IslandShape>>("world/island-shapes.json")) {
    shapes[shape.name] = shape;
  }
  std::map<std::pair<int, int>, std::string> biomes;
  for (const MapDefinition& map : folder.Recipe<std::vector<MapDefinition>>("world/maps.json")) {
    biomes[{map.mapNumber, map.mapLayer}] = map.biome;
  }

  // Named by their places: nothing may go on showing an island that has moved.
  folder.Clear("Islands");
  std::vector<std::function<void()>> jobs;
  for (const std::string file : {"world/islands.json", "world/scenery.json"}) {
    const auto places = folder.Recipe<std::vector<IslandPlacement>>(file);
    for (size_t i = 0; i < places.size(); ++i) {
      const IslandPlacement& place = places[i];
      // Names the file and entry, so that a wrong name in the recipes can be found.
      const std::string where = "content/" + file + ": [" + std::to_string(i) + "]";
      const Biome& biome = Named(recipes->biomes, biomes[{place.mapNumber, place.mapLayer}],
                                 where + ".mapNumber: its map's biome");
      const Relief& relief = Named(recipes->shapes, place.shape, where + ".shape");
      // The place and shape are copied, since their lists end with this function. The biome and
      // relief are references into the recipes, and keep holds those alive until the last job is
      // gone. The folder must outlive the jobs by the caller's care.
      jobs.push_back([=, &folder, &biome, &relief, shape = Named(shapes, place.shape, where + ".shape"),
                      keep = recipes] { PaintIsland(place, shape, biome, relief, folder); });
    }
  }
  return jobs;
}
