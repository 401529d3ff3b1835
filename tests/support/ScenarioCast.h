// Which bots a scenario of the load-test server needs, and a way to play it with them: on a clock that runs
// ahead, on data folders of their own.
#pragma once

#include "support/BotWorld.h"

struct ScenarioCast {
  std::string_view name;
  std::vector<Words> servers;  // one after the other, on the same data
  std::vector<Words> bots;     // what each does
  std::chrono::seconds most = 300s;
  std::vector<int> numbers = {};  // of bots that come one after the other, each when the last has gone
  int framesPerSecond = 20;

  static const std::vector<ScenarioCast>& All();
  static const ScenarioCast& Find(std::string_view name);  // throws when there is none

  // Returns the rows of all files, the server's first. The pictures and films that bots make of their screens
  // go to the folder; without one they make none.
  std::string Play(const Path& pictures = {}) const;
};
