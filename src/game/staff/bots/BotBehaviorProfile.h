// How one captain plays in this session, as his own orders tell it. Every report takes the same short time,
// and the memory is bounded, however long he stays. Times are seconds of Clock::RealTime().
#pragma once

#include <algorithm>
#include <cstdint>
#include <deque>
#include <string>
#include <unordered_set>

#include "base/Vector.h"
#include "game/staff/bots/BotFeatures.h"

class BotBehaviorProfile {
 public:
  BotBehaviorProfile(int32_t account, std::string name, double now)
      : accountId(account), playerName(std::move(name)), sessionStart_(now), lastEventTime_(now) {}

  const int32_t accountId;
  std::string playerName;

  void ReportMove(double now, Vec2 destination);
  void ReportAttack(double now);
  void ReportChat(double now);
  void ReportItem(double now) { Touch(now); }
  // An order that came too soon after others was refused: no sign of life, but a sign of a program.
  void ReportThrottle() { ++throttleTrips_; }

  int32_t MoveCount() const { return moveCount_; }
  int32_t AttackCount() const { return attackCount_; }
  int32_t ThrottleTrips() const { return throttleTrips_; }
  double SessionSeconds(double now) const { return std::max(1.0, now - sessionStart_); }

  BotFeatures Extract(double now) const;

 private:
  struct Move {
    double time;
    Vec2 destination;
  };

  void Touch(double now);
  void ExtractRhythm(BotFeatures& features) const;
  void ExtractPlaces(BotFeatures& features) const;
  float ComputeRouteCycle() const;

  const double sessionStart_;
  double lastEventTime_, longestIdle_ = 0;
  int64_t lastMinute_ = -1;
  int32_t activeMinutes_ = 0;
  int32_t attackCount_ = 0, chatCount_ = 0, throttleTrips_ = 0;

  // Orders to sail: the latest ones, and what is counted over all of them.
  std::deque<Move> moves_;
  int32_t moveCount_ = 0, destRepeats_ = 0, gridAligned_ = 0;
  std::unordered_set<uint64_t> visitedCells_;  // of 1 x 1 units
  double sumX_ = 0, sumY_ = 0, sumXX_ = 0, sumYY_ = 0;
};
