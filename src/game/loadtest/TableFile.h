// A table for spreadsheets that grows line by line, each flushed. A worker does the writing: no frame waits
// for the disk.
#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "base/Files.h"

class TableFile {
 public:
  // Replaces what an earlier run left there.
  TableFile(Path file, std::string_view header);
  ~TableFile();
  TableFile(const TableFile&) = delete;

  void Add(std::string_view line);
  const Path& path() const;

 private:
  struct State;
  std::shared_ptr<State> state_;
};
