// One look of a player's ship, and what it adds to the ship that wears it.
#pragma once

#include <cstdint>
#include <string>

#include "base/Color.h"
#include "base/Json.h"

enum class ShipSkinCategory : int32_t {
  Elite,    // worn from an elite level on
  Special,  // won or bought
  Admin     // staff only
};
ENUM_NAMES(ShipSkinCategory, Elite, Special, Admin)

struct ShipSkinDefinition {
  int32_t skinId = 0;
  std::string skinName;  // Turkish; ShipSkinNames knows the words it is made of in the other languages
  ShipSkinCategory skinCategory = ShipSkinCategory::Elite;
  Color glowColor{0, 0, 0, 0};
  float glowIntensity = 1;
  Color glowAccent{0, 0, 0, 0};
  int32_t requiredEliteLevel = 1;
  std::string buttonIcon;
  std::string previewIcon;
  std::string model3D;  // the Ship3DSpriteSet with the ship's headings
  Vec2 visualOffset;
  int32_t bonusHp = 0;
  float bonusNpcDamagePercent = 0;
  float bonusPlayerDamagePercent = 0;
  float bonusDamageReductionPercent = 0;
  float bonusChestRewardPercent = 0;
  float bonusBpPercent = 0;
  bool hasSparkleEffect = false;
  Color sparkleColor{1, 0.9f, 0.4f, 1};
};
JSON_RECORD(ShipSkinDefinition, skinId, skinName, skinCategory, glowColor, glowIntensity, glowAccent,
            requiredEliteLevel, buttonIcon, previewIcon, model3D, visualOffset, bonusHp,
            bonusNpcDamagePercent, bonusPlayerDamagePercent, bonusDamageReductionPercent,
            bonusChestRewardPercent, bonusBpPercent, hasSparkleEffect, sparkleColor)
