// Lines of the log that people outside cause. Who wants to could fill it with them, so of each kind of line
// an address gets three a minute and all together sixty; what is left out is one line a minute.
#pragma once

#include <fmt/core.h>

#include <string>
#include <string_view>
#include <unordered_map>

class ModestLog {
 public:
  // `whom` the lines are about, for the line that tells of those left out.
  explicit ModestLog(std::string_view whom) : whom_(whom) {}

  // The text with its gaps says of what kind a line is.
  bool Admits(fmt::string_view kind, const std::string& address);
  void Tick();

 private:
  using Counts = std::unordered_map<std::string, int>;
  struct Kind {
    int lines = 0;
    Counts byAddress;
  };

  std::string_view whom_;
  std::unordered_map<std::string_view, Kind> kinds_;
  Counts leftOut_;
  double minuteEnds_ = 0;
};
