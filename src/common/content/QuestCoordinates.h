// Places on the sea maps as texts name them: "3/1:AB 12" is map 3, layer 1, row AB, column 12.
#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

struct QuestCoordinates {
  struct Address {
    int32_t MapNumber = 0;
    int32_t MapLayer = 0;
    int32_t Row = 0;  // AA is 0, BA is 26
    int32_t Column = 0;
  };
  static std::optional<Address> TryParse(std::string_view text);
  static bool IsOnMap(std::string_view text, int32_t mapNumber, int32_t mapLayer);
};
