// One kind of NPC ship: what it withstands, how it fights and patrols, what it pays.
#pragma once

#include <cstdint>
#include <string>

#include "base/Json.h"

struct NpcTemplate {
  std::string templateName;  // of the object
  // The name that quests, trophies, rules and events use. Players see only the display name (NpcNames).
  std::string npcName;
  std::string displayName;
  int32_t npcType = 0;  // its place in the list, from 1
  std::string picture;

  int32_t maxHp = 1000;
  float sailBrokenHpRatio = 0.4f;
  float sailBrokenSpeedMultiplier = 0.5f;
  int64_t rewardGold = 5000;
  int64_t rewardPearl = 25;
  int32_t rewardXp = 100;
  bool useDamageShareReward = false;
  bool isBoardableThoughShared = false;  // others whose reward is shared are nobody's to take

  int32_t eventRewardSkinId = 0;
  bool giveRewardSkinOutsideEvents = false;
  bool isHuntBossWithTieredSkins = false;
  int32_t huntSkinTier1Id = 0;
  int32_t huntSkinTier2Threshold = 10;
  int32_t huntSkinTier2Id = 0;
  int32_t huntSkinTier3Threshold = 25;
  int32_t huntSkinTier3Id = 0;
  bool winterEventOnly = false;
  int32_t dropSkinId = 0;
  float dropSkinChance = 0;
  std::string dropAmmoId;
  int32_t dropAmmoAmount = 0;
  bool isEventCounterNpc = false;

  float attackRange = 12;
  float attackCooldown = 3;
  std::string ammoDefinition;  // how its shots look
  int32_t fallbackDamage = 100;
  float projectileDuration = 0.8f;
  int32_t minDamage = 150;
  int32_t maxDamage = 200;
  float detectionRange = 15;
  float checkInterval = 0.5f;
  bool hasKrakenAttack = false;
  bool isDragon = false;  // flies, and breathes its fire

  // A patrol's legs, and how far it stays from the edges of the map.
  float minDistance = 15;
  float maxDistance = 40;
  float waitAfterReach = 2;
  float edgePadding = 10;
};
JSON_RECORD(NpcTemplate, templateName, npcName, displayName, npcType, picture, maxHp, sailBrokenHpRatio,
            sailBrokenSpeedMultiplier, rewardGold, rewardPearl, rewardXp, useDamageShareReward,
            isBoardableThoughShared, eventRewardSkinId, giveRewardSkinOutsideEvents,
            isHuntBossWithTieredSkins, huntSkinTier1Id, huntSkinTier2Threshold, huntSkinTier2Id,
            huntSkinTier3Threshold, huntSkinTier3Id, winterEventOnly, dropSkinId, dropSkinChance, dropAmmoId,
            dropAmmoAmount, isEventCounterNpc, attackRange, attackCooldown, ammoDefinition, fallbackDamage,
            projectileDuration, minDamage, maxDamage, detectionRange, checkInterval, hasKrakenAttack,
            isDragon, minDistance, maxDistance, waitAfterReach, edgePadding)
