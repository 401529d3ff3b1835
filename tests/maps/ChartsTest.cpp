// What the charts promise to every captain, asked of each map.
#include <gtest/gtest.h>

#include "base/Format.h"
#include "common/content/Catalogues.h"
#include "common/content/Databases.h"
#include "common/content/QuestCoordinates.h"
#include "common/content/QuestDefinition.h"
#include "common/maps/HarborZone.h"
#include "common/maps/MapGridLayout.h"
#include "common/maps/OnlineSeaMap.h"
#include "common/maps/SeaWorld.h"
#include "common/maps/WorldBlocker.h"
#include "common/maps/navigation/SeaNavGrids.h"
#include "common/maps/navigation/ShipRoute.h"
#include "engine/Program.h"
#include "engine/Scene.h"

namespace {

struct Outline {
  std::string name;
  std::vector<Vec2> points;  // no more than half a unit apart
  std::vector<float> along;  // how far along the shore each lies
  float length = 0, area = 0;

  Outline(const std::string& islandName, const std::vector<Vec2>& corners) : name(islandName) {
    for (size_t i = 0; i < corners.size(); ++i) {
      const Vec2 a = corners[i], way = corners[(i + 1) % corners.size()] - a;
      area += Cross(a, a + way) / 2;
      const int steps = 1 + static_cast<int>(way.Length() * 2);
      for (int step = 0; step < steps; ++step) {
        points.push_back(a + way * (static_cast<float>(step) / static_cast<float>(steps)));
        along.push_back(length + way.Length() * static_cast<float>(step) / static_cast<float>(steps));
      }
      length += way.Length();
    }
  }

  float WayAlongShore(size_t a, size_t b) const {
    const float way = std::abs(along[a] - along[b]);
    return std::min(way, length - way);
  }
};

class Charts : public testing::Test {
 protected:
  Program program{{.resourceFolders = {Path(CORVANE_SOURCE_DIR) / "content"}, .showsInterface = false}};
  Program::Use use{program};
  void SetUp() override { BuildSeaWorld(program.scene, Content()); }

  static Rect BoundsOf(const MapDefinition& map) {
    return MapGridLayout::Instance()->GetMapBounds(map.mapNumber, map.mapLayer);
  }

  template <class Visit>
  static void ForEachIsland(const MapDefinition& map, Visit visit) {
    const auto check = [&](const IslandPlacement& island) {
      if (island.mapNumber == map.mapNumber && island.mapLayer == map.mapLayer) {
        visit(island, *Content().islandShapes.Find(island.shape));
      }
    };
    for (const IslandPlacement& island : Content().islands) check(island);
    for (const IslandPlacement& island : *Content().scenery) check(island);
  }
};

TEST_F(Charts, AllRunsOfABonusMapShareOne) {
  EXPECT_EQ(MapDatabaseOnline::GetMap(22, 17)->displayName, "22/1");
  EXPECT_EQ(MapDatabaseOnline::GetMap(1, 2)->displayName, "1/2");
  EXPECT_EQ(MapDatabaseOnline::GetMap(13, 1), nullptr);
}

TEST_F(Charts, WaterIsOpenWhereShipsAppear) {
  for (const MapDefinition& map : *Content().maps) {
    EXPECT_FALSE(WorldBlocker::IsBlockedRadius(BoundsOf(map).Center(), 10)) << map.displayName;
  }
  EXPECT_FALSE(WorldBlocker::IsBlockedRadius(HarborZone::TryGetPoint().value(), 9));
}

TEST_F(Charts, WaterIsOpenWhereQuestsSendShips) {
  for (const QuestDefinition& quest : Content().quests) {
    for (const QuestGoal& goal : quest.goals) {
      if (goal.goalType != QuestGoalType::ReachCoord) continue;
      const auto to = *QuestCoordinates::TryParse(goal.targetName);
      OnlineSeaMap& sea = *MapGridLayout::Instance()->GetMap(to.MapNumber, to.MapLayer);
      sea.PositionSelf();
      const Vec2 corner = {sea.GetWorldXForColumn(to.Column), sea.GetWorldYForRowIndex(to.Row)};
      EXPECT_FALSE(WorldBlocker::IsBlockedRadius(corner + Vec2{1, -1}, 2)) << quest.questId;
    }
  }
}

TEST_F(Charts, EveryShipReachesEveryWater) {
  for (const MapDefinition& map : *Content().maps) {
    const SeaNavGrid& grid = *SeaNavGrids::Current().Get(BoundsOf(map), ShipRouteSettings().PlannedRadius(),
                                                         WorldBlocker::BlockedMask());
    const int32_t middle = grid.PickSafeNode(BoundsOf(map).Center(), {});
    int lost = 0;
    for (int32_t point = 0; point < grid.Width() * grid.Height(); ++point) {
      lost += grid.NodeOk(point, SeaNavGrid::ClearanceSafe) && !grid.SameComponentAt(point, middle, 2);
    }
    EXPECT_EQ(lost, 0) << map.displayName;
  }
}

TEST_F(Charts, ChannelsAndBaysAreFourUnitsWide) {
  for (const MapDefinition& map : *Content().maps) {
    std::vector<Outline> islands;
    float land = 0;
    ForEachIsland(map, [&](const IslandPlacement& island, const IslandShape& shape) {
      auto corners = island.Placed(shape.outline);
      for (Vec2& corner : corners) corner += island.at;
      islands.emplace_back(Format("{0} at {1}/{2}", island.shape, island.at.x, island.at.y), corners);
      EXPECT_GT(islands.back().area, 0) << shape.name << " turns clockwise";
      land += islands.back().area;
    });
    EXPECT_LT(land, 0.12f * BoundsOf(map).Width() * BoundsOf(map).Height()) << map.displayName;

    for (size_t i = 0; i < islands.size(); ++i) {
      for (size_t j = 0; j <= i; ++j) {
        float narrowest = 4;
        for (size_t a = 0; a < islands[i].points.size(); ++a) {
          for (size_t b = 0; b < islands[j].points.size(); ++b) {
            const Vec2 from = islands[i].points[a], to = islands[j].points[b];
            const float width = Distance(from, to);
            if (width >= narrowest) continue;
            // On one island only an inlet that goes in deeper than it is wide counts.
            if (i == j && islands[i].WayAlongShore(a, b) <= 3 * width) continue;
            if (WorldBlocker::IsWater(BoundsOf(map).min + (from + to) * 0.5f)) narrowest = width;
          }
        }
        EXPECT_EQ(narrowest, 4) << map.displayName << ": " << islands[i].name << ", " << islands[j].name;
      }
    }
  }
}

TEST_F(Charts, TowersStandApartOnTheShore) {
  for (const IslandPlacement& island : Content().islands) {
    const Rect bounds = MapGridLayout::Instance()->GetMapBounds(island.mapNumber, island.mapLayer);
    const auto towers = island.Placed(Content().islandShapes.Find(island.shape)->towers);
    for (size_t i = 0; i < towers.size(); ++i) {
      const Vec2 tower = bounds.min + island.at + towers[i];
      EXPECT_TRUE(WorldBlocker::IsBlocked(tower)) << island.islandId;
      EXPECT_LT(Distance(WorldBlocker::GetNearestWater(tower), tower), 1.6f) << island.islandId;
      for (size_t j = 0; j < i; ++j) EXPECT_GE(Distance(towers[i], towers[j]), 3) << island.islandId;
    }
  }
}

}  // namespace
