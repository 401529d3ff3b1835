/*
 * Turns the run name from the command line into a folder below the system's temporary directory,
 * and refuses a missing or malformed name before a path is built from it.
 */
#include "common/saving/LocalNetworkQa.h"

#include "base/Text.h"
#include "engine/CommandLine.h"
#include "engine/Program.h"

namespace {

bool IsRunName(std::string_view name) {
  if (name.empty() || Utf16Length(name) > 64) return false;
  for (size_t position = 0; position < name.size();) {
    const char32_t character = NextCharacter(name, position);
    if (character != '-' && !IsLetterOrDigit(character)) return false;
  }
  return true;
}

}  // namespace

Path LocalNetworkQa::RunDirectory() {
  const auto run = Program::Current().commandLine.ExactValue("-crvQaRun");
  if (!run || !IsRunName(*run))
    throw std::runtime_error("Invalid -crvQaRun (letters, digits and hyphens only)");
  return std::filesystem::temp_directory_path() / "Corvane-NetworkQA" / *run;
}

// An empty data folder is returned as it is, so a program that keeps nothing needs no run name
// here.
Path LocalNetworkQa::WorldDirectory() {
  const Path& folder = Program::Current().dataFolder;
  return Enabled && !folder.empty() ? RunDirectory() : folder;
}
