#include "game/staff/bots/BotBehaviorProfile.h"

#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

#include "base/Numbers.h"

namespace {

constexpr size_t kMovesKept = 512, kMostCells = 4096;
constexpr double kPause = 600;  // seconds; a longer gap is no part of a rhythm
constexpr double kWidestSpread = 40;
constexpr size_t kShortestRoute = 2, kLongestRoute = 24;
constexpr double kOffRoute = 8;  // who passes this far from where he was sails no round

uint64_t CellOf(Vec2 place) {
  const auto part = [](float value) { return static_cast<uint32_t>(ToWhole(std::floor(value))); };
  return uint64_t{part(place.x)} << 32 | part(place.y);
}

bool IsOnGrid(float value) {
  constexpr float kGrid = 0.365f, kTolerance = 0.004f;
  const float steps = value / kGrid;
  return std::fabs(steps - std::nearbyint(steps)) < kTolerance;
}

}  // namespace

void BotBehaviorProfile::Touch(double now) {
  longestIdle_ = std::max(longestIdle_, now - lastEventTime_);
  lastEventTime_ = std::max(lastEventTime_, now);
  const auto minute = static_cast<int64_t>(now / 60);
  if (std::exchange(lastMinute_, minute) != minute) ++activeMinutes_;
}

void BotBehaviorProfile::ReportMove(double now, Vec2 destination) {
  Touch(now);
  moves_.push_back({now, destination});
  if (moves_.size() > kMovesKept) moves_.pop_front();
  ++moveCount_;

  const uint64_t cell = CellOf(destination);
  if (visitedCells_.contains(cell)) {
    ++destRepeats_;
  } else if (visitedCells_.size() < kMostCells) {
    visitedCells_.insert(cell);
  }
  const double x = destination.x, y = destination.y;
  sumX_ += x;
  sumY_ += y;
  sumXX_ += x * x;
  sumYY_ += y * y;
  if (IsOnGrid(destination.x) && IsOnGrid(destination.y)) ++gridAligned_;
}

void BotBehaviorProfile::ReportAttack(double now) {
  Touch(now);
  ++attackCount_;
}

void BotBehaviorProfile::ReportChat(double now) {
  Touch(now);
  ++chatCount_;
}

BotFeatures BotBehaviorProfile::Extract(double now) const {
  const double seconds = SessionSeconds(now), minutes = seconds / 60, hours = seconds / 3600;
  const double countedMinutes = std::max(1.0, minutes), countedHours = std::max(0.02, hours);
  BotFeatures features;
  ExtractRhythm(features);
  ExtractPlaces(features);
  features.movesPerMinute = static_cast<float>(moveCount_ / countedMinutes);
  features.attacksPerMinute = static_cast<float>(attackCount_ / countedMinutes);
  features.activeMinuteRatio = static_cast<float>(std::min(1.0, activeMinutes_ / std::floor(countedMinutes)));
  features.longestIdleRatio =
      static_cast<float>(std::min(1.0, std::max(longestIdle_, now - lastEventTime_) / seconds));
  features.sessionHours = static_cast<float>(hours);
  features.chatPerHour = static_cast<float>(chatCount_ / countedHours);
  features.throttlePerHour = static_cast<float>(throttleTrips_ / countedHours);
  return features;
}

void BotBehaviorProfile::ExtractRhythm(BotFeatures& features) const {
  std::vector<double> gaps;
  for (size_t i = 1; i < moves_.size(); ++i) {
    const double gap = moves_[i].time - moves_[i - 1].time;
    if (gap > 0 && gap < kPause) gaps.push_back(gap);
  }
  if (gaps.size() < 4) return;

  const auto count = static_cast<double>(gaps.size());
  double sum = 0, squares = 0;
  for (const double gap : gaps) sum += gap;
  const double mean = sum / count;
  for (const double gap : gaps) squares += (gap - mean) * (gap - mean);
  const auto middle = gaps.begin() + static_cast<ptrdiff_t>(gaps.size() / 2);
  std::ranges::nth_element(gaps, middle);
  const double median = *middle;
  const auto near =
      std::ranges::count_if(gaps, [median](double gap) { return std::fabs(gap - median) <= 0.1 * median; });

  constexpr double kNoTime = 0.0001;
  if (mean > kNoTime) features.moveIntervalCv = static_cast<float>(std::sqrt(squares / count) / mean);
  if (median > kNoTime)
    features.moveIntervalRegularity = static_cast<float>(static_cast<double>(near) / count);
}

void BotBehaviorProfile::ExtractPlaces(BotFeatures& features) const {
  if (moveCount_ == 0) return;
  const auto variance = [count = moveCount_](double sum, double squares) {
    return std::max(0.0, squares / count - (sum / count) * (sum / count));
  };
  features.destSpreadNorm = static_cast<float>(
      std::min(1.0, std::sqrt(variance(sumX_, sumXX_) + variance(sumY_, sumYY_)) / kWidestSpread));
  features.destRepeatRatio = static_cast<float>(destRepeats_) / static_cast<float>(moveCount_);
  features.gridAlignRatio = static_cast<float>(gridAligned_) / static_cast<float>(moveCount_);
  features.routeCycleScore = ComputeRouteCycle();
}

// 1 for somebody who sails the same round again and again, 0 for one who never comes back to his track.
float BotBehaviorProfile::ComputeRouteCycle() const {
  if (moves_.size() < 12) return 0;
  double nearest = 1;
  for (size_t round = kShortestRoute; round <= std::min(kLongestRoute, moves_.size() / 2); ++round) {
    double apart = 0;
    for (size_t i = round; i < moves_.size(); ++i) {
      const Vec2 from = moves_[i - round].destination, to = moves_[i].destination;
      const double x = double{to.x} - from.x, y = double{to.y} - from.y;
      apart += std::sqrt(x * x + y * y);
    }
    nearest = std::min(nearest, apart / static_cast<double>(moves_.size() - round) / kOffRoute);
  }
  return static_cast<float>(1 - nearest);
}
