// Where goods of one kind go, and what still fits there. The modules of a ship say it of what they keep, for
// a captain at sea and for an account ashore, and Delivery asks them.
#pragma once

#include <algorithm>
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

#include "base/Caller.h"
#include "common/content/Goods.h"

struct Shelf {
  int64_t room = 0;
  // Saves it, and leaves the line in the trail.
  std::function<void(int64_t amount, Caller caller)> add;
  // What a buyer reads in place of the market's own words: why there is no room, and that he has it now.
  std::string refusal = {}, success = {};

  static int64_t RoomBelow(int64_t most, int64_t held) {
    return held >= most ? 0 : most - std::max<int64_t>(held, 0);
  }
  // Ashore: what SavedStock keeps under that prefix.
  static Shelf OfSavedStock(int32_t accountId, const Goods& goods, std::string_view prefix, int64_t most);
  static void RecordAshore(int32_t accountId, const Goods& goods, int64_t amount, int64_t after,
                           Caller caller);
};
