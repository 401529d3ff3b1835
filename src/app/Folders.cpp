#include "app/Folders.h"

#include <cstdlib>
#include <stdexcept>

std::vector<Path> ResourceFolders() {
  const Path program = std::filesystem::read_symlink("/proc/self/exe").parent_path();
  if (const Path installed = program / "resources"; std::filesystem::exists(installed)) return {installed};
  // build/<preset>/corvane
  const Path project = program.parent_path().parent_path();
  return {project / "content", project / "build" / "art"};
}

Path DefaultDataFolder(std::string_view role) {
  const auto folder = [](const char* variable) {
    const char* value = std::getenv(variable);
    return value && *value ? Path(value) : Path();
  };
  if (const Path data = folder("XDG_DATA_HOME"); !data.empty()) return data / "corvane" / role;
  const Path home = folder("HOME");
  if (home.empty())
    throw std::runtime_error("no HOME is set: say where to keep the data with -data <folder>");
  return home / ".local" / "share" / "corvane" / role;
}
