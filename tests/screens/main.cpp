// Plays the game as a new player would and keeps a picture of each screen: screens <folder> [width height]
#include <cstdio>
#include <thread>

#include "app/StartUp.h"
#include "app/Window.h"
#include "base/Numbers.h"
#include "game/accounts/SimpleLoginUI.h"
#include "render/Picture.h"

namespace {

// Counts real time, so a slower machine runs fewer frames in the same seconds. The pause between
// frames keeps the loop from taking a whole processor core.
void RunFor(Program& program, double seconds) {
  for (const double end = program.clock.RealTime() + seconds; program.clock.RealTime() < end;) {
    program.RunFrame();
    std::this_thread::sleep_for(10ms);
  }
}

}  // namespace

int main(int count, char** words) {
  if (count < 2) {
    std::puts("screens <folder> [width height]");
    return 2;
  }
  const Path folder = words[1], source = CORVANE_SOURCE_DIR;
  // A size counts only when both numbers are given: "screens out 800" still makes 1280x720. What
  // is no number falls back to its own default.
  const int width = count > 3 ? ParseInt(words[2]).value_or(1280) : 1280, height = count > 3 ? ParseInt(words[3]).value_or(720) : 720;
  std::filesystem::create_directories(folder);
  Program program({.resourceFolders = {source / "content", source / "build/art"}});
  Window window(program, {.width = width, .height = height, .isHidden = true});
  PrepareGame(program);
  const auto keep = [&](const char* name) {
    const Path file = folder / fmt::format("{}-{}x{}.png", name, width, height);
    WriteFile(file, EncodePng(*Picture::Current().Capture()));
    std::puts(file.c_str());
  };

  program.scene.Load("Login");
  RunFor(program, 2);
  keep("login");
  // Needs the login scene loaded above. The four seconds that follow let the host start and the
  // sea appear before the picture is taken.
  program.scene.First<SimpleLoginUI>()->StartHostLocalTest();
  RunFor(program, 4);
  keep("sea");
}
