// Files that grow line by line, such as tables and training data. A worker writes, in the order in which
// lines came: no frame waits for the disk. What is left is written when this object goes.
#pragma once

#include <memory>
#include <string_view>

#include "base/Files.h"

class LineWriter {
 public:
  LineWriter();
  ~LineWriter();
  LineWriter(const LineWriter&) = delete;

  // Makes the file and its folder when they are missing.
  void Add(const Path& file, std::string_view line);

 private:
  struct State;
  std::shared_ptr<State> state_;
};
