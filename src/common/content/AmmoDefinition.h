// One kind of ammunition, as the designers describe it.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "base/Color.h"
#include "base/Json.h"

enum class BombShellStyle : int32_t {
  None,
  Bloody,
  BurningIce,
  Confetti,
  Heartbreaker,
  Pumpkin,
  Shrapnel,
  Skull,
  Snowball,
  Soccer,
  Ice
};
ENUM_NAMES(BombShellStyle, None, Bloody, BurningIce, Confetti, Heartbreaker, Pumpkin, Shrapnel, Skull,
           Snowball, Soccer, Ice)

struct AmmoDefinition {
  static constexpr Color kIronGrey{0.58f, 0.58f, 0.62f, 1};

  std::string ammoId;
  std::string displayName;
  std::string displayNameEnglish;
  std::string nameKey;
  int32_t damagePerCannon = 20;
  float npcDamageMultiplier = 1;
  // Elite points and experience of each firing cannon, on top of the cannon's own.
  float elitePointMultiplier = 0;
  float experienceMultiplier = 0;
  bool isHollowAmmo = false;

  // How it flies and lands. The first look that is set wins: firework, bomb, ice, fire trail, ball, frames,
  // icon.
  std::string icon;
  std::vector<std::string> projectileFrames;
  float projectileAnimFps = 12;
  float projectileScale = 1;
  bool render3DCannonball = false;
  Color cannonballTint = kIronGrey;
  bool fireworkShell = false;
  bool iceShell = false;
  bool dragonFire = false;
  BombShellStyle bombShell = BombShellStyle::None;
  bool overrideArcHeight = false;
  float arcHeightOverride = 0.15f;
  bool useFixedVariantPerShot = false;
  std::string customFireSound;
  std::vector<float> firePitchSteps;
  std::string customImpactSound;
  std::vector<std::string> hitEffectFrames;
  float hitEffectFps = 24;
  float hitEffectScale = 1;
};
JSON_RECORD(AmmoDefinition, ammoId, displayName, displayNameEnglish, nameKey, damagePerCannon,
            npcDamageMultiplier, elitePointMultiplier, experienceMultiplier, isHollowAmmo, icon,
            projectileFrames, projectileAnimFps, projectileScale, render3DCannonball, cannonballTint,
            fireworkShell, iceShell, dragonFire, bombShell, overrideArcHeight, arcHeightOverride,
            useFixedVariantPerShot, customFireSound, firePitchSteps, customImpactSound, hitEffectFrames,
            hitEffectFps, hitEffectScale)
