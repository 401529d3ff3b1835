/*
 * Puts a file's last good text beside it under the same name plus ".good", reads it back and
 * removes it.
 */
#include "common/operators/LastGood.h"

#include "base/Log.h"

namespace {

Path CopyOf(const Path& file) {
  return file.string() + ".good";
}

}  // namespace

void LastGood::Keep(const Path& file, std::string_view text, WriteRights rights) {
  const Path copy = CopyOf(file), fresh = copy.string() + ".tmp";
  try {
    // The text is written whole to ".good.tmp" and then renamed, so a write that fails halfway
    // leaves the former copy intact.
    WriteFile(fresh, text, rights);
    std::filesystem::rename(fresh, copy);
  } catch (const std::exception& error) {
    LogWarning(
        "[LastGood] no copy of {} is kept, and should it be broken at the next start, nothing takes its "
        "place: {}",
        file.string(), error.what());
  }
}

std::optional<std::string> LastGood::Read(const Path& file) {
  return ReadFile(CopyOf(file));
}

void LastGood::Forget(const Path& file) {
  std::error_code ignored;
  std::filesystem::remove(CopyOf(file), ignored);
}
