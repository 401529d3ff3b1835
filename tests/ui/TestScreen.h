#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/Clock.h"
#include "engine/Input.h"
#include "engine/Program.h"
#include "engine/Scene.h"
#include "ui/UiCanvas.h"

// A client of 1920 × 1080 pixels without a graphics device, and a hand on its mouse and keys.
class Screen : public testing::Test {
 protected:
  explicit Screen(const Path& dataFolder = {})
      : program({.dataFolder = dataFolder,
                 .resourceFolders = {CORVANE_SOURCE_DIR "/build/art", CORVANE_SOURCE_DIR "/content"}}) {
    program.clock.TurnByHand(FromUnixSeconds(1'766'000'000));
  }

  void Frame(double step = 1.0 / 60) {
    program.clock.Advance(step);
    program.RunFrame();
    input.EndFrame();
  }
  void Frames(int count, double step = 1.0 / 60) {
    for (int i = 0; i < count; ++i) Frame(step);
  }
  void MoveTo(Vec2 pixel) {
    input.mouse = pixel;
    Frame();
  }
  void Press(Vec2 pixel) {
    input.mouse = pixel;
    input.PressButton(0);
    Frame();
  }
  void Release() {
    input.ReleaseButton(0);
    Frame();
  }
  void Click(Vec2 pixel) {
    Press(pixel);
    Release();
  }
  void Click(const UiRect& rect) { Click(rect.ScreenArea().Center()); }
  void Key(std::string_view key) {
    input.PressKey(key);
    Frame();
    input.ReleaseKey(key);
  }

  Program program;
  Scene& scene = program.scene;
  Input& input = Input::Current();
  UiCanvas& canvas = UiCanvas::AddOverScreen(scene, "Hud");
};
