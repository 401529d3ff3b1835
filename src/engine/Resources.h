// The files that come with the program, by the path the game knows them by: "Flags/flags.json". Never
// written.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/Files.h"

class Resources {
 public:
  explicit Resources(std::vector<Path> folders) : folders_(std::move(folders)) {}

  std::optional<Path> Find(std::string_view path) const;
  std::optional<std::string> Read(std::string_view path) const;
  const std::vector<Path>& folders() const { return folders_; }

 private:
  std::vector<Path> folders_;
};
