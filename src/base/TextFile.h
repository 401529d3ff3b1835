// Files that people may have edited.
#pragma once

#include "base/Files.h"

// As ReadFile, without the byte-order mark that some editors put in front.
std::optional<std::string> ReadText(const Path& file);
