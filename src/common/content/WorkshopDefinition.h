// A recipe that turns old cannons into a better one.
#pragma once

#include <cstdint>
#include <string>

#include "base/Json.h"

// With the defaults three cannons go in and one comes out, from level 4 on; materials and gold
// start at 0, so a recipe asks for them only when it sets them.
struct WorkshopRecipe {
  std::string id;
  std::string title;
  std::string titleEnglish;
  std::string inputCannon;
  std::string outputCannon;
  int32_t inputCount = 3;
  int32_t outputCount = 1;
  int32_t minimumLevel = 4;
  int32_t scrap = 0;
  int32_t wood = 0;
  int32_t cloth = 0;
  int64_t gold = 0;
};
JSON_RECORD(WorkshopRecipe, id, title, titleEnglish, inputCannon, outputCannon, inputCount, outputCount,
            minimumLevel, scrap, wood, cloth, gold)
