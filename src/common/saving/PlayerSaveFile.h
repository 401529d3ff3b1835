// The file in which PlayerSaveUtility keeps an account: a header, a line "category <tab> value" for each
// entry, and an end line with their number.
#pragma once

#include <string>
#include <string_view>

#include "base/Files.h"
#include "base/OrderedMap.h"

struct PlayerSaveFile {
  using Values = OrderedMap<std::string, std::string>;

  Values values;
  std::string damage;  // why it is not to be trusted; empty for a good file
  bool hasHeader = false;

  static PlayerSaveFile Parse(std::string_view text);
  static PlayerSaveFile Read(const Path& file);
  static std::string TextOf(const Values& values, size_t expectedSize);
  // As a category stands there.
  static std::string WithoutLineSigns(std::string_view category);
};
