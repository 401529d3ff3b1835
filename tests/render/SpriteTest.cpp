#include "render/Sprite.h"

#include <SDL2/SDL_image.h>
#include <gtest/gtest.h>

#include "base/Log.h"
#include "engine/Program.h"

namespace {

// Writes a picture whose upper left pixel is red.
void Paint(const Path& file, int width, int height) {
  SDL_Surface* picture = SDL_CreateRGBSurfaceWithFormat(0, width, height, 32, SDL_PIXELFORMAT_RGBA32);
  *static_cast<uint32_t*>(picture->pixels) = 0xFF0000FF;
  IMG_SavePNG(picture, file.c_str());
  SDL_FreeSurface(picture);
}

struct SpriteTest : testing::Test {
  TemporaryFolder folder;
  Program program{{.resourceFolders = {folder.path()}}};
};

TEST_F(SpriteTest, ComesWithWhatStandsBesideThePicture) {
  Paint(folder.path() / "ships.png", 40, 20);
  WriteFile(folder.path() / "ships.json",
            R"({"pixelsPerUnit": 10, "pivot": [0.5, 0], "border": [1, 2, 3, 4],
    "cells": [{"name": "d0", "x": 0, "y": 0, "width": 20, "height": 10},
              {"name": "d1", "x": 20, "y": 10, "width": 20, "height": 10}]})");
  const SpritePtr first = Sprites::Load("ships#d0");
  ASSERT_TRUE(first);
  EXPECT_EQ(first, Sprites::Load("ships#d0"));
  EXPECT_EQ(first->area, (Rect{{0, 10}, {20, 20}}));  // the upper left quarter
  EXPECT_EQ(first->TextureArea(), (Rect{{0, 0.5f}, {0.5f, 1}}));
  EXPECT_EQ(first->Bounds(), (Rect{{-1, 0}, {1, 1}}));
  EXPECT_EQ(first->border.top, 4);
  EXPECT_EQ(Sprites::LoadCells("ships").size(), 2u);
  EXPECT_EQ(Sprites::Load("ships")->area.Size(), (Vec2{40, 20}));
  // Rows count from the bottom.
  EXPECT_EQ(first->texture->Pixels()[size_t{40} * 19 * 4], 0xFF);
}

TEST_F(SpriteTest, MissingPictureIsLoggedOnceAndFoundLater) {
  int warnings = 0;
  const LogListener listener(
      [&](LogLevel, std::string_view line) { warnings += line.find("Icons/gold") != line.npos; });
  EXPECT_FALSE(Sprites::Exists("Icons/gold"));
  EXPECT_EQ(warnings, 0);
  EXPECT_FALSE(Sprites::Load("Icons/gold"));
  EXPECT_TRUE(Sprites::LoadOrStandIn("Icons/gold"));
  EXPECT_EQ(warnings, 1);
  std::filesystem::create_directory(folder.path() / "Icons");
  Paint(folder.path() / "Icons/gold.png", 8, 8);
  EXPECT_TRUE(Sprites::Load("Icons/gold"));
}

TEST_F(SpriteTest, BrokenPictureShowsAsAGreyArea) {
  Paint(folder.path() / "torn.png", 30, 30);
  std::filesystem::resize_file(folder.path() / "torn.png", 40);
  const SpritePtr sprite = Sprites::Load("torn");
  ASSERT_TRUE(sprite);
  EXPECT_EQ(sprite->texture->Pixels()[0], 0x80);
}

}  // namespace
