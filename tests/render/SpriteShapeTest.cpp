#include "render/SpriteShape.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

// 40 by 20 pixels with a border of 10 left and right.
Sprite Plate() {
  Sprite plate = *Sprite::Whole(std::make_shared<Texture>(40, 20));
  plate.border = {10, 0, 10, 0};
  return plate;
}

// The left edges of the quads, and the part of the texture there.
std::vector<std::pair<float, float>> LeftEdges(const Sprite& sprite, const SpriteShape& shape) {
  std::vector<DrawVertex> corners;
  AddSprite(corners, sprite, shape, {});
  std::vector<std::pair<float, float>> edges;
  for (size_t i = 0; i < corners.size(); i += 4) edges.emplace_back(corners[i].at.x, corners[i].texture.x);
  return edges;
}

using testing::ElementsAre;
using testing::Pair;

TEST(SpriteShape, BordersKeepTheirSizeUntilTheyNoLongerFit) {
  SpriteShape shape{.mode = SpriteMode::Sliced, .area = {{0, 0}, {100, 20}}};
  EXPECT_THAT(LeftEdges(Plate(), shape), ElementsAre(Pair(0, 0), Pair(10, 0.25f), Pair(90, 0.75f)));
  shape.hollow = true;
  EXPECT_THAT(LeftEdges(Plate(), shape), ElementsAre(Pair(0, 0), Pair(90, 0.75f)));
  shape.area.max.x = 10;
  EXPECT_THAT(LeftEdges(Plate(), shape), ElementsAre(Pair(0, 0), Pair(5, 0.75f)));
}

TEST(SpriteShape, TilesAreCutAtTheEdgeAndLeftOutWhereNobodySeesThem) {
  SpriteShape shape{.mode = SpriteMode::Tiled, .area = {{0, 0}, {100, 20}}};
  EXPECT_THAT(LeftEdges(Plate(), shape), ElementsAre(Pair(0, 0), Pair(40, 0), Pair(80, 0)));
  shape.seen = {{50, 0}, {70, 20}};
  EXPECT_THAT(LeftEdges(Plate(), shape), ElementsAre(Pair(40, 0)));
  shape.mirroredX = true;  // counted from the right: 20 to 60
  EXPECT_THAT(LeftEdges(Plate(), shape), ElementsAre(Pair(60, 1), Pair(20, 1)));
}

TEST(SpriteShape, FillsFromTheLeft) {
  std::vector<DrawVertex> corners;
  AddSprite(corners, Plate(), {.mode = SpriteMode::Filled, .area = {{0, 0}, {100, 20}}, .filled = 0.3f}, {});
  EXPECT_EQ(corners[2].at, (Vec2{30, 20}));
  EXPECT_EQ(corners[2].texture, (Vec2{0.3f, 1}));
}

}  // namespace
