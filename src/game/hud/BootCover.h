// Covers the screen with the game's name and a turning compass until the first real screen is there, and
// fades.
#pragma once

#include "common/windows/TitleCard.h"

class Program;

class BootCover : public Component {
 public:
  // Before the first scene.
  static void Boot(Program& program);

  void OnCreate() override;
  void OnFrame() override;

 private:
  static bool IsReady();

  TitleCard card_;
  double start_ = 0;
  double readySince_ = -1, fadeStart_ = -1;  // −1: not yet
};
