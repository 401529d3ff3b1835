// One kind of harpoon. Sea monsters take damage from nothing else.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "base/Json.h"

struct HarpoonDefinition {
  std::string harpoonId;
  std::string displayName;
  std::string displayNameEnglish;
  std::string nameKey;
  int32_t damage = 50;
  float range = 15;
  float cooldownSeconds = 3;
  std::string icon;
  std::vector<std::string> projectileFrames;
  float projectileAnimFps = 12;
  float projectileFlyDuration = 0.8f;
  int64_t buyPrice = 5000;
  int32_t stackSize = 50;
};
JSON_RECORD(HarpoonDefinition, harpoonId, displayName, displayNameEnglish, nameKey, damage, range,
            cooldownSeconds, icon, projectileFrames, projectileAnimFps, projectileFlyDuration, buyPrice,
            stackSize)
