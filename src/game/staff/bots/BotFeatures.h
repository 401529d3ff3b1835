// What a captain's session looks like in thirteen numbers, for the model that tells bots from people. Their
// order is that of the model's weights and of every file and list that holds them.
#pragma once

#include <array>
#include <bit>
#include <string_view>

struct BotFeatures {
  static constexpr size_t Count = 13;
  using Values = std::array<float, Count>;
  static constexpr std::array<std::string_view, Count> Names = {
      "moveIntervalCv",   "moveIntervalRegularity", "movesPerMinute", "attacksPerMinute", "activeMinuteRatio",
      "longestIdleRatio", "destRepeatRatio",        "destSpreadNorm", "sessionHours",     "chatPerHour",
      "throttlePerHour",  "gridAlignRatio",         "routeCycleScore"};

  // Of the seconds between two orders to sail: how much they vary, and the share that is near their median.
  float moveIntervalCv = 0;
  float moveIntervalRegularity = 0;
  float movesPerMinute = 0;
  float attacksPerMinute = 0;
  // Shares of the session.
  float activeMinuteRatio = 0;
  float longestIdleRatio = 0;
  // Of the places that the captain sailed to: the share he had been to before, and how far they lie apart.
  float destRepeatRatio = 0;
  float destSpreadNorm = 0;
  float sessionHours = 0;
  float chatPerHour = 0;
  float throttlePerHour = 0;
  // The share of places on the grid that simple programs click on, and how closely a round is repeated.
  float gridAlignRatio = 0;
  float routeCycleScore = 0;

  Values ToArray() const { return std::bit_cast<Values>(*this); }
  static BotFeatures FromArray(const Values& values) { return std::bit_cast<BotFeatures>(values); }
};
