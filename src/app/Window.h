// The program's window: what it shows and hears of the player. It connects the picture, the input and the
// clipboard of the program to the machine, for as long as it lives.
//
//   Window window(program, {.title = "Corvane"});
//   program.Run();
#pragma once

#include <memory>
#include <string>

#include "engine/Program.h"

class Window {
 public:
  struct Setup {
    std::string title = "Corvane";
    int width = 1280, height = 720;
    bool isFullScreen = false;
    // A picture without a window, for photos of the interface on machines without a screen.
    bool isHidden = false;
    // Draws a picture only when one is captured, so that time can run as fast as the rules do.
    bool paintsOnlyPhotos = false;
  };

  // Throws std::runtime_error when the machine has no screen or no OpenGL 3.1.
  Window(Program& program, const Setup& setup);
  ~Window();
  Window(const Window&) = delete;

  // Calls to the graphics driver that the latest picture took.
  int DrawCalls() const;

 private:
  struct Machine;
  std::unique_ptr<Machine> machine_;
};
