// Several servers and clients of one tester side by side: in a program that was configured with
// -DCORVANE_NETWORK_QA=ON, what belongs to captains and to the world lies in a folder of the run, which the
// switch -crvQaRun names, and nothing is told to the website.
#pragma once

#include "base/Files.h"

class LocalNetworkQa {
 public:
#ifdef CORVANE_NETWORK_QA
  static constexpr bool Enabled = true;
#else
  static constexpr bool Enabled = false;
#endif

  // Throws std::runtime_error when the run has no name, or one that could lead out of the folder.
  static Path RunDirectory();
  static Path SaveDirectory() {
    return RunDirectory() / "players";
  }
  // For what the world keeps; empty in a program that keeps nothing.
  static Path WorldDirectory();
};
