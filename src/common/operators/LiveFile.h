// A text file that operators may write at any moment while the server runs. A worker looks at it every 3 s,
// because no frame waits for a disk; only the first look is waited for, before anybody is at sea.
//
// It may be broken when the server starts the next time. So its last good text stays beside it, in
// "market.json.good", and counts until the file itself does. With the file goes its copy.
#pragma once

#include <functional>
#include <optional>
#include <string>

#include "base/Files.h"
#include "engine/Routine.h"

struct LiveFile {
  Path path;
  // Hears what the file says, nothing when there is none: at the start, and after each change. May throw.
  std::function<void(const std::optional<std::string>& text)> take;
  // Hears why the file cannot be read, once and not with each look, or what `take` threw; and whether what it
  // said before still counts, because a server may start with a broken file that has no copy.
  std::function<void(const std::string& fault, bool isOldKept)> refuse;
  bool hasCopy = true;  // false for a file in a folder that is not ours

  static Routine Follow(Component& server, LiveFile file);
};
