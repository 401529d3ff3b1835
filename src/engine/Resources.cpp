/*
 * Looks a path up in the folders in their given order, so a file in an earlier folder hides its
 * namesakes in later ones.
 */
#include "engine/Resources.h"

#include "base/TextFile.h"

std::optional<Path> Resources::Find(std::string_view path) const {
  for (const Path& folder : folders_) {
    Path file = folder / path;
    if (std::filesystem::is_regular_file(file)) return file;
  }
  return std::nullopt;
}

std::optional<std::string> Resources::Read(std::string_view path) const {
  const auto file = Find(path);
  return file ? ReadText(*file) : std::nullopt;
}
