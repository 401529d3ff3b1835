// The bonus maps: one player's own waters, where waves of NPC ships come until all are sunk.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "base/Json.h"
#include "common/maps/MapRulesOnline.h"

// Holds the maps and the settings they share. A map is known by three things that must not be
// mixed up: its place in `maps`, its mapNumber and its item ids. The IndexOf methods turn the
// latter two into the place, which Get takes.
struct BonusMapDatabase {
  struct WaveNpc {
    std::string npcPrefab;  // an NpcTemplate
    int32_t count = 1;
  };
  struct WaveReward {
    int64_t pearls = 0;
    int64_t gold = 0;
    int32_t powder = 0;
    int32_t shield = 0;
    int32_t corsairHarpoon = 0;
    int32_t xp = 0;
  };
  // A wave either lists its ships in `npcs` or leaves that empty and gives a number to draw. Once
  // `npcs` has an entry, randomNpcCount no longer matters.
  struct Wave {
    std::vector<WaveNpc> npcs;
    int32_t randomNpcCount = 3;  // drawn from the map's defaultNpcs when `npcs` is empty
    WaveReward reward;
  };

  enum class PrizeType : int32_t { HullHp, Damage, SpecialSkin };
  // What `value` means depends on `type`, so a change of type needs a new value as well.
  struct Prize {
    PrizeType type = PrizeType::HullHp;
    float chancePercent = 50;
    float value = 0;  // hit points, or percent of damage
    int32_t days = 10;
    int32_t skinId = 0;
  };

  // The defaults describe the green map. A further map needs its own number and item ids: if it
  // shares one with an earlier map, a search by that one finds only the earlier.
  struct MapDef {
    std::string id = "green";
    std::string displayName = "Yeşil Harita";
    std::string displayNameEnglish = "Green Map";
    int32_t mapNumber = 21;
    std::string pieceItemId = "bonus_piece_green";
    std::string mapItemId = "bonus_map_green";
    int32_t piecesRequired = 15;
    std::string mapIcon;
    std::string pieceIcon;
    std::string hullIcon;
    std::vector<std::string> defaultNpcs;
    std::vector<Wave> waves;
    std::vector<Prize> prizes;
  };

  // Add new maps at the end: moving or removing one would hand its progress to another map.
  std::vector<MapDef> maps;  // players' progress is kept by the place in this list
  float spawnRadiusMin = 7;
  float spawnRadiusMax = 13;
  float firstWaveDelay = 4;
  float betweenWavesDelay = 5;
  float npcChaseSpeed = 2;
  float npcAttackRange = 8;
  float returnAfterCompleteSeconds = 8;
  int32_t dailyRunLimit = 3;  // 0 has no limit
  std::string damageIcon;

  int32_t Count() const { return static_cast<int32_t>(maps.size()); }
  // Null for any place outside the list, including the −1 of a failed search, so a result of
  // IndexOf can be passed straight in. The pointer leads into `maps` and does not outlive a change
  // to that list.
  const MapDef* Get(int32_t index) const { return index >= 0 && index < Count() ? &maps[index] : nullptr; }
  // −1 when no map has it.
  int32_t IndexOfMapItem(std::string_view itemId) const;
  int32_t IndexOfPieceItem(std::string_view itemId) const;
  int32_t IndexOfMapNumber(int32_t mapNumber) const;
  // Asks the map rules and not this list, so a number may count as a bonus map while
  // IndexOfMapNumber finds no entry for it.
  static bool IsBonusMapNumber(int32_t mapNumber) { return MapRulesOnline::IsBonusMap(mapNumber); }
};

ENUM_NAMES(BonusMapDatabase::PrizeType, HullHp, Damage, SpecialSkin)
JSON_RECORD(BonusMapDatabase::WaveNpc, npcPrefab, count)
JSON_RECORD(BonusMapDatabase::WaveReward, pearls, gold, powder, shield, corsairHarpoon, xp)
JSON_RECORD(BonusMapDatabase::Wave, npcs, randomNpcCount, reward)
JSON_RECORD(BonusMapDatabase::Prize, type, chancePercent, value, days, skinId)
JSON_RECORD(BonusMapDatabase::MapDef, id, displayName, displayNameEnglish, mapNumber, pieceItemId, mapItemId,
            piecesRequired, mapIcon, pieceIcon, hullIcon, defaultNpcs, waves, prizes)
JSON_RECORD(BonusMapDatabase, maps, spawnRadiusMin, spawnRadiusMax, firstWaveDelay, betweenWavesDelay,
            npcChaseSpeed, npcAttackRange, returnAfterCompleteSeconds, dailyRunLimit, damageIcon)
