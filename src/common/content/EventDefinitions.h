// What the designers set for the live events. Operators switch events on and off while the server runs.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "base/Json.h"

// The ships that an event admiral calls when a hit brings it below a share of its hit points.
struct MinionRule {
  std::string admiralNpcName = "Admiral Nightmare";
  std::string minionPrefab;
  int32_t minCount = 6;
  int32_t maxCount = 7;
  float hpThreshold = 0.5f;
  float spawnRadius = 4;
  float targetRadius = 22;
  float leashRadius = 35;
};
JSON_RECORD(MinionRule, admiralNpcName, minionPrefab, minCount, maxCount, hpThreshold, spawnRadius,
            targetRadius, leashRadius)

// Whose ships sail on these maps while it is Halloween, and who comes when enough of them are sunk.
struct HalloweenBand {
  std::string shipPrefab;
  std::string admiralPrefab;
  int32_t mapNumberFrom = 1;
  int32_t mapNumberTo = 4;
  int32_t shipsPerMap = 20;
  int32_t requiredKills = 50;
  int32_t maxConcurrentAdmirals = 2;
};
JSON_RECORD(HalloweenBand, shipPrefab, admiralPrefab, mapNumberFrom, mapNumberTo, shipsPerMap, requiredKills,
            maxConcurrentAdmirals)

struct HalloweenEventDefinition {
  bool eventActive = true;
  std::string eventId;  // names what players' accounts keep of it; without one, each year has its own
  int32_t pumpkinIntervalHours = 3;
  int32_t pumpkinFirstHourUtc = 0;
  bool showPumpkinTimer = false;
  int32_t rewardSpecialSkinId = 0;
  std::vector<HalloweenBand> bands;
  std::vector<MinionRule> minionRules;
  std::string pumpkinPrefab;
  int32_t pumpkinMapNumberFrom = 1;
  int32_t pumpkinMapNumberTo = 8;
  int32_t pumpkinMapLayerFrom = 1;
  int32_t pumpkinMapLayerTo = 2;
  int32_t pumpkinMapCount = 3;  // at once, one on a map; below 1 for one on each
  bool announcePumpkin = true;
  int32_t skipMinutesBeforeDailyRestart = 10;
  std::string puzzleImage;
  std::string puzzleButtonIcon;
  bool announceClaim = true;
};
JSON_RECORD(HalloweenEventDefinition, eventActive, eventId, pumpkinIntervalHours, pumpkinFirstHourUtc,
            showPumpkinTimer, rewardSpecialSkinId, bands, minionRules, pumpkinPrefab, pumpkinMapNumberFrom,
            pumpkinMapNumberTo, pumpkinMapLayerFrom, pumpkinMapLayerTo, pumpkinMapCount, announcePumpkin,
            skipMinutesBeforeDailyRestart, puzzleImage, puzzleButtonIcon, announceClaim)

// So many sunk ships of a map bring its event admiral.
struct HuntEventDefinition {
  int32_t mapNumber = 0;
  int32_t mapLayer = 0;
  int32_t requiredKills = 200;
  std::string admiralPrefab;
  float spawnNearRadius = 5;
  bool showCounterUI = true;
  int32_t maxConcurrentAdmirals = 1;
};
JSON_RECORD(HuntEventDefinition, mapNumber, mapLayer, requiredKills, admiralPrefab, spawnNearRadius,
            showCounterUI, maxConcurrentAdmirals)

struct EventQuestRotation {
  std::vector<std::string> eventQuestPool;  // in the order of the days
  int32_t questsPerDay = 2;
  bool eventQuestsUseOwnSlots = false;
  int32_t maxActiveEventQuests = 2;
};
JSON_RECORD(EventQuestRotation, eventQuestPool, questsPerDay, eventQuestsUseOwnSlots, maxActiveEventQuests)

// Strong ships that come every few hours to maps drawn by lot.
struct RoamingShipEvent {
  std::string saveKey = "freedom";
  bool eventActive = true;
  std::string shipPrefab;
  int32_t shipCount = 3;
  int32_t intervalHours = 2;
  int32_t firstHourUtc = 0;
  bool spawnOnServerStart = true;
  int32_t skipMinutesBeforeDailyRestart = 10;
  int32_t mapNumberFrom = 1;
  int32_t mapNumberTo = 8;
  int32_t mapLayerFrom = 1;
  int32_t mapLayerTo = 2;
  std::vector<std::string> specificMaps;  // "3/1"; instead of the ranges
  bool relocateSurvivors = true;
  bool announce = true;
  int32_t announceMinutesBefore = 0;
  int32_t maxHpOverride = 0;
};
JSON_RECORD(RoamingShipEvent, saveKey, eventActive, shipPrefab, shipCount, intervalHours, firstHourUtc,
            spawnOnServerStart, skipMinutesBeforeDailyRestart, mapNumberFrom, mapNumberTo, mapLayerFrom,
            mapLayerTo, specificMaps, relocateSurvivors, announce, announceMinutesBefore, maxHpOverride)

// The hours in which pearl packs hold more pearls.
struct PearlEventConfig {
  int32_t startYear = 2026;
  int32_t startMonth = 1;
  int32_t startDay = 1;
  int32_t startHourUtc = 0;
  int32_t startMinuteUtc = 0;
  float durationHours = 1;
  int32_t pearlMultiplier = 3;
};
JSON_RECORD(PearlEventConfig, startYear, startMonth, startDay, startHourUtc, startMinuteUtc, durationHours,
            pearlMultiplier)
