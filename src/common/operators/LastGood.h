// What operators write while the server runs may be broken when it starts the next time. So beside such a
// file lies its last good text, "market.json.good", which counts for as long as the file itself cannot.
//
// All of it waits for the disk: for a worker, or for the start of the program.
#pragma once

#include "base/Files.h"

struct LastGood {
  static void Keep(const Path& file, std::string_view text, WriteRights rights = WriteRights::Usual);
  static std::optional<std::string> Read(const Path& file);
  // With the file, its copy goes as well.
  static void Forget(const Path& file);
};
