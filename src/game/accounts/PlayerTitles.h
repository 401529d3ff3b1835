// The titles that a captain can earn and show under the ship's name.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

class Object;

// What titles are given for. Whatever has not been loaded yet counts as not done.
struct CaptainDeeds {
  int32_t level = 0, eliteLevel = 0, battleRank = 0;
  int64_t npcDamage = 0;
  int32_t trophies = 0, quests = 0;
  bool leadsFleet = false;
  int32_t bestSeasonPlace = 0;  // 0 for none
  bool isKrakenFounder = false;
};

struct PlayerTitles {
  struct Def {
    std::string_view id, tr, en, reqTr, reqEn;
    bool (*earned)(const CaptainDeeds& deeds);
  };
  static std::span<const Def> All();
  // Null for an unknown id.
  static const Def* Find(std::string_view id);
  // The name in the player's language; empty for an unknown id.
  static std::string Display(std::string_view id);

  static bool ServerIsEarned(const Object* ship, std::string_view id);
  // In the order of All().
  static std::vector<std::string> ServerEarned(const Object* ship);
  static CaptainDeeds DeedsOf(const Object& ship);
  static int32_t BestSeasonPlace(const Object& ship);
};
