// Which NPC ships sail where, and what brings an admiral.
#pragma once

#include <cstdint>
#include <string>

#include "base/Json.h"

struct NpcSpawnEntry {
  std::string npcPrefab;  // an NpcTemplate
  int32_t count = 5;
  int32_t mapNumber = 1;
  int32_t mapLayer = 1;
};
JSON_RECORD(NpcSpawnEntry, npcPrefab, count, mapNumber, mapLayer)

struct AdmiralSpawnRule {
  std::string triggerNpcName;  // an npcName; empty switches the trigger off
  int32_t requiredKills = 3;
  int32_t minMap = 0;  // below 1 kills count on every map
  int32_t maxMap = 0;
  std::string admiralPrefab;
  float spawnNearRadius = 2;
  int32_t spawnEveryMinutes = 0;  // above 0 it also comes by the clock, to timedMap
  int32_t timedMap = 0;
  int32_t timedWarnMinutes = 5;
};
JSON_RECORD(AdmiralSpawnRule, triggerNpcName, requiredKills, minMap, maxMap, admiralPrefab, spawnNearRadius,
            spawnEveryMinutes, timedMap, timedWarnMinutes)
