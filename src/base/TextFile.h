// Files that people may have edited.
#pragma once

#include "base/Files.h"

// As ReadFile, without the byte-order mark that some editors put in front.
std::optional<std::string> ReadText(const Path& file);

// The line up to its comment, trimmed. A # begins one in the first place and behind a blank or a tab, because
// addresses hold others.
std::string_view WithoutComment(std::string_view line);
