// A captain's way from the first minute to level 12, played with the game's tables and formulas.
#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <set>
#include <stdexcept>
#include <string>

#include "base/Format.h"
#include "common/content/Catalogues.h"
#include "common/content/LevelRequirements.h"

// What nobody can play without. Whoever has taken it out reads where.
template <class Record>
const Record& Needed(const Record* record, std::string_view table, std::string_view what) {
  if (!record) throw std::runtime_error(Format("{0}.json: on their way captains need {1}", table, what));
  return *record;
}
template <class Record>
const Record& Needed(const Catalogue<Record>& table, std::string_view id) {
  return Needed(table.Find(id), table.File(), id);
}

// What a captain brings along to a level.
struct CareerStart {
  std::map<std::string, int32_t> guns;
  std::set<std::string> questsDone;
  std::map<std::string, double> items;
  int32_t decks = 0, shipSkin = 0;
  bool hasGunnerSupport = false;
  double gold = 0, pearls = 0, xp = 0;  // with the pearls that the castles cost
};

// A level as the captain meets it; arrays hold the values at its start and at its end.
struct LevelPlay {
  CareerStart start;
  double reachedAfterHours = 0, hours = 0;
  std::array<int32_t, 2> guns{};
  std::array<double, 2> volleyDamage{}, fightSeconds{};
  std::array<int32_t, 2> volleys{};
  const NpcTemplate* crew = nullptr;
  std::string ammoId;
  double hpLost = 0;                                                 // in the longest fight
  double hullLost = 0;                                               // in all fights of the level
  int32_t shipHp = 0;                                                // at the start
  double repairs = 0;                                                // part of the time
  double goldFromShips = 0, goldFromQuests = 0, pearls = 0, xp = 0;  // per hour
  double nextGunMinutes = 0, nextDeckHours = 0;                      // of all the gold of that time

  double Gold() const { return goldFromShips + goldFromQuests; }
};

struct Career {
  std::array<LevelPlay, kMaxLevel> levels;
  const LevelPlay& Level(int32_t level) const { return levels[level - 1]; }
};

Career PlayCareer(const Catalogues& catalogues);

// What a quest's ships and monsters teach, beside its reward.
double XpOfAskedEnemies(const Catalogues& catalogues, const QuestDefinition& quest);
// The crew that most ships of a map belong to.
const NpcTemplate& MainCrewOf(const Catalogues& catalogues, int32_t mapNumber);
const MonsterTemplate& MainMonsterOf(const Catalogues& catalogues, int32_t mapNumber);

// A bonus map from its first wave to the last.
struct BonusMapPlay {
  double seconds = 0, hpLost = 0, volleys = 0;
  double gold = 0, pearls = 0, xp = 0;  // of waves and ships
};
BonusMapPlay PlayBonusMap(const Catalogues& catalogues, const BonusMapDatabase::MapDef& map,
                          double volleyDamage, double reloadSeconds);
