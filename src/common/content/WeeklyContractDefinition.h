// Contracts of a week or a month, counted for everybody who has their level.
#pragma once

#include <cstdint>
#include <string>

#include "base/Json.h"

struct WeeklyContract {
  std::string id;
  std::string title;
  std::string titleEnglish;
  std::string eventKey;  // a progress key, compared exactly
  int32_t count = 1;
  int32_t minimumLevel = 1;
  int64_t gold = 0;
  int64_t pearl = 0;
  bool monthly = false;
};
JSON_RECORD(WeeklyContract, id, title, titleEnglish, eventKey, count, minimumLevel, gold, pearl, monthly)
