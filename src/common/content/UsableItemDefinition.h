// One kind of item that a captain carries and uses.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "base/Color.h"
#include "base/Json.h"

struct UsableItemDefinition {
  std::string itemId;
  std::string displayName;
  std::string displayNameEnglish;
  std::string nameKey;
  std::string icon;
  std::vector<std::string> iconFrames;
  float iconFrameRate = 8;
  float speedMultiplier = 1.25f;
  float durationSeconds = 10;
  float cooldownSeconds = 20;
  bool isToggleBuffItem = false;
  bool isPowderBuff = false;
  bool isShieldBuff = false;
  bool isTortugaLight = false;
  bool isRangeScoutItem = false;
  bool isHealItem = false;
  int32_t healAmount = 25000;
  float healCooldown = 60;
  bool isTeleportTalisman = false;
  int32_t talismanTargetMapNumber = 0;
  int32_t talismanTargetMapLayer = 0;

  // Thrown at a target: slows it at once and hurts it on arrival.
  bool isProjectileItem = false;
  float slowMultiplier = 0.5f;
  float slowDuration = 5;
  float maxRange = 5;  // in units of CombatRange; 0 has no limit
  int32_t damage = 0;
  float projectileFlyDuration = 1.5f;
  std::vector<std::string> projectileFrames;
  float projectileAnimFps = 12;
  std::vector<std::string> hitEffectFrames;
  float hitEffectAnimFps = 12;
  std::string smokeTrailSprite;
  Color smokeTrailColor{1, 1, 1, 0.6f};
  float smokeTrailStartWidth = 0.15f;
  float smokeTrailEndWidth = 0.55f;
  float smokeTrailTime = 0;
  float smokeTrailMinVertexDistance = 0.03f;
  std::string tipGlowSprite;
  Color tipGlowColor{1, 0.85f, 0.5f, 0.9f};
  float tipGlowScale = 1.6f;
  std::string customFireSound;

  const std::string& GetMainIcon() const {
    return icon.empty() && !iconFrames.empty() ? iconFrames[0] : icon;
  }
};
JSON_RECORD(UsableItemDefinition, itemId, displayName, displayNameEnglish, nameKey, icon, iconFrames,
            iconFrameRate, speedMultiplier, durationSeconds, cooldownSeconds, isToggleBuffItem, isPowderBuff,
            isShieldBuff, isTortugaLight, isRangeScoutItem, isHealItem, healAmount, healCooldown,
            isTeleportTalisman, talismanTargetMapNumber, talismanTargetMapLayer, isProjectileItem,
            slowMultiplier, slowDuration, maxRange, damage, projectileFlyDuration, projectileFrames,
            projectileAnimFps, hitEffectFrames, hitEffectAnimFps, smokeTrailSprite, smokeTrailColor,
            smokeTrailStartWidth, smokeTrailEndWidth, smokeTrailTime, smokeTrailMinVertexDistance,
            tipGlowSprite, tipGlowColor, tipGlowScale, customFireSound)

// What happens when a captain uses one.
enum class ItemUse {
  None,  // nothing by itself: a key opens a chest
  BonusMap,
  MapPiece,
  StealthLight,
  Heal,
  Talisman,
  Scout,
  Switch,  // powder and shield are on until it is used again, or none is left
  Throw,
  Speed
};
struct BonusMapDatabase;
ItemUse UseOf(const UsableItemDefinition& item, const BonusMapDatabase& maps);
// In the running program.
ItemUse UseOf(const UsableItemDefinition& item);
