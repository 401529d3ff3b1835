// Where this program finds what comes with it, and where it keeps its own.
#pragma once

#include <string_view>
#include <vector>

#include "base/Files.h"

// The content and the painted pictures: "resources" beside the program, or the folders of a build.
std::vector<Path> ResourceFolders();

// A folder of the user for that role, "player" or "server".
Path DefaultDataFolder(std::string_view role);
