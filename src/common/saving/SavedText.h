// How accounts keep maps and counters in one text: "first_hunt=3,0;long_way=12;". And how the world's files
// are read, line by line.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

struct SavedText {
  // What has no name or no "=" is left out.
  static std::vector<std::pair<std::string, std::string>> Pairs(std::string_view text);
  template <class Map>
  static std::string OfPairs(const Map& map) {
    std::string text;
    for (const auto& [name, value] : map) {
      text += name + '=';
      if constexpr (std::is_arithmetic_v<std::remove_cvref_t<decltype(value)>>)
        text += std::to_string(value);
      else
        text += value;
      text += ';';
    }
    return text;
  }

  // As many as asked for, with `missing` behind what is there. What is no number is 0.
  static std::vector<int32_t> Counts(std::string_view text, size_t size, int32_t missing = 0);
  static std::string OfCounts(const std::vector<int32_t>& counts);

  // ---- For a RecordFormat: throws at what was cut off or overwritten
  // The fields of each line. Blank lines are passed over. Older files may have had fewer columns.
  static std::vector<std::vector<std::string_view>> Table(std::string_view text, char separator,
                                                          size_t columns, size_t fewest = 0);
  // Of lines with a name and a value.
  static std::string_view ValueOf(const std::vector<std::vector<std::string_view>>& lines,
                                  std::string_view name);
  static int64_t Whole(std::string_view text);
  static int32_t Int(std::string_view text);
};
