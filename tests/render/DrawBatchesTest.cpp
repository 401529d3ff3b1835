#include "render/DrawBatches.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

struct DrawBatchesTest : testing::Test {
  TexturePtr frame = std::make_shared<Texture>(1, 1), glyphs = std::make_shared<Texture>(1, 1);
  DrawList list;

  void Add(std::string_view name, const TexturePtr& texture, Rect area, std::optional<Rect> clip = {}) {
    list.Begin({.number = list.items().size()}, texture, {}, clip, name);
    list.AddQuads(std::vector<DrawVertex>{
        {area.min}, {{area.max.x, area.min.y}}, {area.max}, {{area.min.x, area.max.y}}});
  }
  // The first of each call, with the number of quads in it.
  std::vector<std::pair<std::string, uint32_t>> Calls() {
    DrawBatches batches;
    batches.Make(list);
    std::vector<std::pair<std::string, uint32_t>> calls;
    for (const auto& batch : batches.batches())
      calls.emplace_back(list.Label(*batch.look), batch.indexCount / 6);
    return calls;
  }
};

using testing::ElementsAre;
using testing::Pair;

TEST_F(DrawBatchesTest, ButtonsSideBySideShareTheirCalls) {
  for (int i = 0; i < 20; ++i) {
    const Vec2 corner = {static_cast<float>(i * 50), 0};
    Add("button", frame, Rect::FromSize(corner, {40, 20}));
    Add("text", glyphs, Rect::FromSize(corner, {30, 10}));
  }
  EXPECT_THAT(Calls(), ElementsAre(Pair("button", 20), Pair("text", 20)));
}

TEST_F(DrawBatchesTest, WhatLiesOverAnotherStaysOverIt) {
  Add("window", frame, {{0, 0}, {100, 100}});
  Add("text", glyphs, {{10, 10}, {50, 20}});
  Add("window over it", frame, {{40, 0}, {140, 100}});
  Add("its text", glyphs, {{60, 10}, {90, 20}});
  EXPECT_THAT(Calls(), ElementsAre(Pair("window", 1), Pair("text", 1), Pair("window over it", 1),
                                   Pair("its text", 1)));
}

TEST_F(DrawBatchesTest, ClippedThingsKeepTheirClip) {
  Add("row", frame, {{0, 0}, {10, 10}}, Rect{{0, 0}, {10, 5}});
  Add("other row", frame, {{20, 0}, {30, 10}});
  EXPECT_EQ(Calls().size(), 2u);
}

}  // namespace
