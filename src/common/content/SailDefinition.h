/*
 * Holds one sail's names, icon and flat speed bonus, which CheckShips wants between 0 and 100.
 */
#pragma once

#include <string>

#include "base/Json.h"

struct SailDefinition {
  std::string sailId;
  std::string displayName;
  std::string displayNameEnglish;
  std::string nameKey;
  std::string icon;
  float flatSpeedBonus = 35;
};
JSON_RECORD(SailDefinition, sailId, displayName, displayNameEnglish, nameKey, icon, flatSpeedBonus)
