// A table for spreadsheets that grows line by line, in the background.
#pragma once

#include "engine/LineWriter.h"

class TableFile {
 public:
  // Replaces what an earlier run left there.
  TableFile(Path file, std::string_view header) : file_(std::move(file)) {
    std::filesystem::remove(file_);
    Add(header);
  }

  void Add(std::string_view line) { lines_.Add(file_, line); }
  const Path& path() const { return file_; }

 private:
  const Path file_;
  LineWriter lines_;
};
