// What players read about trophies, in their language.
#pragma once

#include <cstdint>
#include <string>

#include "common/content/TrophyDefinition.h"

struct TrophyText {
  static std::string Name(const TrophyDefinition& trophy);
  static std::string ShelfName(const TrophyShelfDefinition& shelf);
  // Of a trophy without levels.
  static std::string Description(const TrophyDefinition& trophy);
  // What level `levelIndex` + 1 does; empty for a level that there is not.
  static std::string Effect(const TrophyDefinition& trophy, int32_t levelIndex);
  // What it does at a level, 0 for one that is not won yet, and what it may still come to.
  static std::string Levels(const TrophyDefinition& trophy, int32_t level);
  // 12.5, and from a thousand on whole numbers with the separators of the language.
  static std::string FormatValue(float value);
  static std::string Requirement(const TrophyRequirement& requirement);
};
