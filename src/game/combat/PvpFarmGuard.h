// Keeps captains from feeding each other: rewards for sinking or hitting another captain end when they come
// too often. Sinkings count by the game's day, over restarts; hits count for a quarter of an hour.
#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <utility>
#include <vector>

#include "common/saving/WorldRecord.h"
#include "engine/Component.h"

class PvpFarmGuard : public Component {
 public:
  static constexpr double WindowSeconds = 900;
  static constexpr int32_t HitsPerWindow = 15;           // between two captains, in either direction
  static constexpr int32_t KillsPerPairPerDay = 2;       // of one captain on another
  static constexpr int32_t SinkingsPerVictimPerDay = 5;  // whoever does it

  // The server's, there from the first hit on.
  static PvpFarmGuard& Current();

  // Each counts what it is asked for, and says whether it may still be rewarded.
  bool CountHit(int32_t attacker, int32_t victim);
  bool CountKill(int32_t killer, int32_t victim);
  bool CountSinking(int32_t victim, int32_t killer);

  void OnCreate() override { today_.Load(*this); }

 private:
  struct Window {
    double start = 0;
    int32_t hits = 0;
  };
  struct Today {
    int32_t day = 0;
    // By killer and victim, or by the victim alone as a negative number; in order. Each sinking hands the
    // writer a copy, and with a day's 100,000 that of a map would take longer than a frame.
    std::vector<std::pair<int64_t, int32_t>> counts;

    int32_t& CountOf(int64_t key);
    static Today Read(const std::string& text);
    static std::string Write(const Today& today);
  };

  // One more for today; returns how many that makes.
  int32_t CountToday(int64_t key);

  std::map<std::pair<int32_t, int32_t>, Window> windows_;  // by the two accounts, the smaller first
  size_t roomFor_ = 4'000;
  WorldRecord<Today> today_{"pvp_bp_pairs.dat", {Today::Read, Today::Write}};
};
