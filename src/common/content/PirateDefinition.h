#pragma once

#include <cstdint>
#include <string>

#include "base/Json.h"

struct PirateDefinition {
  std::string pirateId;
  std::string displayName;
  std::string displayNameEnglish;
  std::string nameKey;
  std::string icon;
  std::string description;
  int32_t boardingPower = 10;
};
JSON_RECORD(PirateDefinition, pirateId, displayName, displayNameEnglish, nameKey, icon, description,
            boardingPower)
