#include "common/maps/MapGridLayout.h"

#include <gtest/gtest.h>

#include "base/Log.h"
#include "common/maps/HarborZone.h"
#include "common/maps/IsoGridBridge.h"
#include "common/maps/MapRulesOnline.h"
#include "common/maps/OnlineMapBounds.h"
#include "common/maps/OnlineSeaMap.h"
#include "common/maps/WorldBlocker.h"
#include "engine/Program.h"
#include "engine/Scene.h"

namespace {

class MapGrid : public testing::Test {
 protected:
  OnlineSeaMap& AddMap(int32_t number, int32_t layer, Vec2 at = {}) {
    OnlineSeaMap* map = nullptr;
    program.scene.Build("Map", [&](Object& object) {
      object.SetPosition(at);
      map = &object.Add<OnlineSeaMap>();
      map->mapNumber = number;
      map->mapLayer = layer;
    });
    return *map;
  }
  MapGridLayout& AddGrid() { return program.scene.Add("Grid").Add<MapGridLayout>(); }

  Program program{{}};
  Program::Use use{program};
};

TEST_F(MapGrid, PlacesSeaMapsSideBySide) {
  const MapGridLayout& grid = AddGrid();
  EXPECT_EQ(grid.GetMapBounds(1, 1), (Rect{{0, 0}, {132, 132}}));
  EXPECT_EQ(grid.GetMapBounds(2, 2), (Rect{{396, 0}, {528, 132}}));
  EXPECT_EQ(grid.GetMapBounds(12, 2), (Rect{{396, 660}, {528, 792}}));
  EXPECT_EQ(grid.GetMapBounds(13, 3), grid.GetMapBounds(12, 2));
  EXPECT_EQ(grid.GetMapBounds(0, 1), Rect());

  using MapId = MapGridLayout::MapId;
  const struct {
    int32_t number, layer, right, up;
    std::optional<MapId> neighbor;
  } cases[] = {{1, 1, 1, 0, MapId{1, 2}}, {1, 2, 1, 0, MapId{2, 1}}, {2, 2, 1, 0, {}},
               {1, 1, 0, 1, MapId{3, 1}}, {1, 1, 0, -1, {}},         {4, 1, -1, 0, MapId{3, 2}},
               {11, 1, 0, 1, {}},         {0, 0, 1, 0, {}},          {22, 1, 0, 1, {}}};
  for (const auto& test : cases) {
    EXPECT_EQ(grid.Neighbor(test.number, test.layer, test.right, test.up), test.neighbor)
        << test.number << "/" << test.layer;
  }
}

TEST_F(MapGrid, FindsMapsBesideTheGridInTheScene) {
  AddMap(22, 1, {1000, 500});
  const MapGridLayout& grid = AddGrid();
  EXPECT_EQ(grid.GetMapBounds(22, 417).Center(), (Vec2{1000, 500})) << "all runs share one sea";
  const LogRecorder log;
  EXPECT_EQ(grid.GetMapBounds(0, 0), (Rect{{-25, -25}, {25, 25}}));
  EXPECT_TRUE(log.Has("Av haritası (0/0) sahnede bulunamadı"));
}

TEST_F(MapGrid, ShowsOnlyTheSeaOfTheLocalPlayer) {
  OnlineSeaMap &first = AddMap(1, 1), &second = AddMap(3, 2);
  MapGridLayout& grid = AddGrid();
  grid.OnLocalPlayerMapChanged(3, 2);
  EXPECT_EQ(OnlineSeaMap::Instance(), &second);
  EXPECT_FALSE(first.object().IsActive());
  EXPECT_EQ(second.MapBounds().min, grid.GetMapOrigin(3, 2));
  const LogRecorder log;
  grid.OnLocalPlayerMapChanged(5, 1);
  EXPECT_TRUE(log.Has("Harita bulunamadı: 5/1"));
  EXPECT_TRUE(second.object().IsActive());
}

TEST_F(MapGrid, NamesCoordinates) {
  OnlineSeaMap& map = AddMap(1, 1);
  AddGrid();
  program.RunFrame();
  const std::pair<Vec2, const char*> places[] = {{{0, 134.2f}, "1/AA"},
                                                 {{132, 0}, "60/CI"},
                                                 {{-5, 500}, "1/AA"},
                                                 {{56, 66}, "26/BF"},
                                                 {{2.3f, 131.9f}, "2/AB"}};
  for (const auto& [place, name] : places) EXPECT_EQ(map.GetCoordText(place), name);
  EXPECT_EQ(OnlineSeaMap::RowToIndex("ci"), 60);
  EXPECT_EQ(OnlineSeaMap::RowToIndex("A"), 0);
  EXPECT_EQ(OnlineSeaMap::RowToIndex("a{"), 25);
  EXPECT_EQ(OnlineSeaMap::IndexToRow(27), "BB");
  EXPECT_FLOAT_EQ(map.GetWorldXForColumn(26), 55);
  EXPECT_FLOAT_EQ(map.GetWorldYForRowIndex(31), 66);
}

TEST_F(MapGrid, ShowsTheCoordinatesOfThePlayersSea) {
  EXPECT_EQ(OnlineMapBounds::GetCoordinateText({}), "--/--");
  AddMap(1, 1);
  AddGrid();
  program.RunFrame();
  EXPECT_EQ(OnlineMapBounds::GetCoordinateText({14, 66}), "07/BF");
}

TEST_F(MapGrid, SnapsToTiles) {
  Object& tiles = program.scene.Build("Tiles", [](Object& object) {
    object.Add<IsoTileGrid>().cellSize = {2, 1};
    object.Add<IsoGridBridge>().obstacleMask = MaskOf(1);
  });
  IsoGridBridge& bridge = *IsoGridBridge::Instance();
  EXPECT_EQ(bridge.SnapWorldToTileCenter({0.1f, 0.4f}), (Vec2{0, 0.5f}));
  EXPECT_EQ(bridge.SnapWorldToTileCenter({0.9f, 0.9f}), (Vec2{1, 1}));
  EXPECT_EQ(bridge.WorldToCell({1, 1}), (Vec2i{1, 0}));
  EXPECT_EQ(bridge.WorldToCell({-1, 1}), (Vec2i{0, 1}));

  EXPECT_FALSE(bridge.IsBlocked({1, 0}));
  tiles.SetLayer(1);
  tiles.Add<CircleCollider>(1, Vec2{1, 1});
  EXPECT_FALSE(bridge.IsBlocked({1, 0})) << "remembered";
  bridge.InvalidateCache();
  EXPECT_TRUE(bridge.IsBlocked({1, 0}));
}

TEST_F(MapGrid, KeepsTheHarbourSafe) {
  EXPECT_FALSE(HarborZone::Contains(1, 1, {56, 66})) << "there is no world yet";
  AddGrid();
  EXPECT_TRUE(HarborZone::Contains(1, 1, {62, 66}));
  EXPECT_FALSE(HarborZone::Contains(1, 1, {62.01f, 66}));
  EXPECT_FALSE(HarborZone::Contains(1, 2, {56, 66}));
}

TEST_F(MapGrid, FindsWaterBesideLand) {
  program.scene.Build("Island", [](Object& island) {
    island.SetLayer(Scene::LayerByName("Island"));
    island.Add<CircleCollider>(4);
  });
  EXPECT_EQ(WorldBlocker::GetNearestClearWater({6, 0}, 1), (Vec2{6, 0}));
  EXPECT_EQ(WorldBlocker::GetNearestClearWater({3, 0}, 1), (Vec2{5.5f, 0}));
  EXPECT_EQ(WorldBlocker::GetNearestWater({3, 0}), (Vec2{4.5f, 0}));
  EXPECT_TRUE(WorldBlocker::IsPickupSpotBlocked({0, -6.5f}, 1.5f)) << "land above it";

  const Rect box{{-5, -5}, {5, 5}};
  EXPECT_FALSE(WorldBlocker::TryFindPickupSpot(box, 0, 1, 0));
  EXPECT_FALSE(WorldBlocker::TryFindPickupSpot(box, 0, 1, 50, [](Vec2) { return false; }));
  const Vec2 spot = WorldBlocker::FindPickupSpot(box, 0, 0.5f, 5);
  EXPECT_FALSE(WorldBlocker::IsPickupSpotBlocked(spot, 0.5f));
}

TEST(MapRules, KnowTheKindsOfMaps) {
  EXPECT_TRUE(MapRulesOnline::IsPvpMap(0, 0));
  EXPECT_FALSE(MapRulesOnline::IsPvpMap(21, 5));
  EXPECT_FALSE(MapRulesOnline::IsPvpMap(2, 2));
  EXPECT_EQ(MapRulesOnline::GetMapTypeText(13, 1), "PVP");
  EXPECT_FALSE(MapRulesOnline::IsSpecialMap(0, 1));
  EXPECT_TRUE(MapRulesOnline::IsSpecialMap(23, 400));
}

}  // namespace
