#include "common/content/QuestCoordinates.h"

#include <algorithm>

#include "base/Numbers.h"
#include "base/Text.h"

namespace {

// Digits only: no sign, no white space.
std::optional<int32_t> ParseDigits(std::string_view text) {
  if (!std::ranges::all_of(text, [](char c) { return c >= '0' && c <= '9'; })) return std::nullopt;
  return ParseInt(text);
}

// AA to ZZ, in either case.
std::optional<int32_t> ParseRow(std::string_view text) {
  const std::string row = ToUpper(text);
  if (row.size() != 2 || !std::ranges::all_of(row, [](char c) { return c >= 'A' && c <= 'Z'; }))
    return std::nullopt;
  return (row[0] - 'A') * 26 + (row[1] - 'A');
}

}  // namespace

std::optional<QuestCoordinates::Address> QuestCoordinates::TryParse(std::string_view text) {
  constexpr size_t kLongest = 64;
  if (Utf16Length(text) > kLongest) return std::nullopt;
  const auto parts = Split(Trim(text), ':');
  if (parts.size() != 2) return std::nullopt;
  const auto map = Split(parts[0], '/');
  const std::string_view cell = Trim(parts[1]);
  const size_t gap = cell.find_first_of(" \t");
  if (map.size() != 2 || gap == std::string_view::npos) return std::nullopt;

  const auto mapNumber = ParseDigits(map[0]), mapLayer = ParseDigits(map[1]);
  const auto row = ParseRow(cell.substr(0, gap)), column = ParseDigits(Trim(cell.substr(gap)));
  if (!mapNumber || !mapLayer || !row || !column || *column < 1) return std::nullopt;
  return Address{*mapNumber, *mapLayer, *row, *column};
}

bool QuestCoordinates::IsOnMap(std::string_view text, int32_t mapNumber, int32_t mapLayer) {
  const auto address = TryParse(text);
  return address && address->MapNumber == mapNumber && address->MapLayer == mapLayer;
}
