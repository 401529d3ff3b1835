// What a captain is told of the hunt for the Kraken. Maps are "3/1", times in Unix seconds, 0 for none.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "base/Json.h"

struct KrakenBoard {
  struct Row {
    std::string name;
    int64_t damage = 0;
    int32_t accountId = 0;  // always 0: nobody learns the others'
  };

  bool active = false, enabled = false, alive = false;
  int32_t hpPercent = 0;
  std::string aliveMap;
  bool live = false;
  int64_t lastResultUnix = 0;
  std::string lastResultMap;
  int64_t nextSpawnUnix = 0;
  std::string nextSpawnMap, startDay, endDay, times, maps;
  int32_t maxHp = 0, respawnMinutes = 0;
  bool alwaysOn = false;
  std::vector<Row> rows;
  int32_t myRank = 0;
  int64_t myDamage = 0;
  bool totals = true;  // the rows count the whole event
};
JSON_RECORD(KrakenBoard::Row, name, damage, accountId)
JSON_RECORD(KrakenBoard, active, enabled, alive, hpPercent, aliveMap, live, lastResultUnix, lastResultMap,
            nextSpawnUnix, nextSpawnMap, startDay, endDay, times, maps, maxHp, respawnMinutes, alwaysOn, rows,
            myRank, myDamage, totals)
