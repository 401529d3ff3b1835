// The numbered places of a text, "{0}" or "{1:N0}": where a finished text has its names and numbers.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

struct TextPlace {
  size_t start = 0, end = 0;  // from its "{" to behind its "}"
  std::string_view number;    // as written
};

// The first place at or behind `from`. Braces around anything else are plain text.
std::optional<TextPlace> NextPlace(std::string_view text, size_t from = 0);

// Puts the arguments into their places and leaves every other brace as it is. Nothing when a place has no
// argument.
std::optional<std::string> FillPlaces(std::string_view text, const std::vector<std::string>& arguments);
