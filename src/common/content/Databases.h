// Look-ups in the running program's catalogues. Ids compare exactly; an unknown or empty one gives null.
// Whoever walks a whole catalogue, or changes it, takes it from Content().
#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

struct AmmoDefinition;
struct BattleRankDefinition;
struct CannonDefinition;
struct CoinPackageDefinition;
struct GlitterDefinition;
struct HarpoonDefinition;
struct MapDefinition;
struct PirateDefinition;
struct PremiumDefinition;
struct QuestDefinition;
struct SailDefinition;
struct StarterPackDefinition;
struct TrophyDefinition;
struct TrophyShelfDefinition;
struct UsableItemDefinition;

struct AmmoDatabase {
  static const AmmoDefinition* GetAmmo(std::string_view ammoId);
};
struct CannonDatabase {
  static const CannonDefinition* GetCannon(std::string_view cannonId);
};
struct HarpoonDatabase {
  static const HarpoonDefinition* Get(std::string_view harpoonId);
};
struct SailDatabase {
  static const SailDefinition* GetSail(std::string_view sailId);
};
struct PirateDatabase {
  static const PirateDefinition* GetPirate(std::string_view pirateId);
};
struct ItemDatabase {
  static const UsableItemDefinition* GetItem(std::string_view itemId);
};
struct GlitterDatabase {
  static const GlitterDefinition* Get(std::string_view glitterId);
};
struct StarterPackDatabase {
  static const StarterPackDefinition* GetPack(std::string_view packId);
};
struct PremiumDatabase {
  static const PremiumDefinition* Get(std::string_view premiumId);
};
struct CoinPackageDatabase {
  static const CoinPackageDefinition* GetPackage(std::string_view packId);
};

struct MapDatabaseOnline {
  // All runs of a bonus map have one entry.
  static const MapDefinition* GetMap(int32_t mapNumber, int32_t mapLayer);
};

struct QuestDatabase {
  static const QuestDefinition* GetQuest(std::string_view questId);
  static std::vector<const QuestDefinition*> GetQuestsForLevel(int32_t level);
};

struct TrophyDatabase {
  static const TrophyShelfDefinition* GetShelf(std::string_view shelfId);
  static const TrophyDefinition* GetTrophy(std::string_view trophyId);
  static std::vector<const TrophyDefinition*> GetTrophiesForShelf(std::string_view shelfId);
};

struct BattleRankDatabase {
  static const BattleRankDefinition* GetRankById(int32_t rankId);
  // The highest rank that these points reach, and the next one above them.
  static const BattleRankDefinition* GetRankByPoint(int64_t battlePoint);
  static const BattleRankDefinition* GetNextRank(int64_t battlePoint);
  // What a captain with these points sails for: the next rank's points, or those of the highest one.
  static int64_t GetGoal(int64_t battlePoint);
};
