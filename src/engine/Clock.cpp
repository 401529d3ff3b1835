#include "engine/Clock.h"

#include <algorithm>

namespace {

UtcTime::duration InTicks(double seconds) {
  return std::chrono::round<UtcTime::duration>(std::chrono::duration<double>(seconds));
}

}  // namespace

Clock::Clock() : start_(std::chrono::steady_clock::now()) {}

double Clock::RealTime() const {
  return byHand_ ? real_ : std::chrono::duration<double>(std::chrono::steady_clock::now() - start_).count();
}

double Clock::NetworkTime() const {
  // A corrected offset may stop the time for a moment, but never turns it back.
  latestNetworkTime_ = std::max(latestNetworkTime_, RealTime() + networkOffset_);
  return latestNetworkTime_;
}

void Clock::BeginNetworkTime(double offset) {
  networkOffset_ = offset;
  latestNetworkTime_ = RealTime() + offset;
}

UtcTime Clock::UtcNow() const {
  if (utcAhead_) return UtcTime() + InTicks(NetworkTime() + *utcAhead_);
  if (byHand_) return utc_;
  return even_ ? even_->At(EvenClock::MachinesUptime()) : SystemUtcNow();
}

void Clock::BeginFrame() {
  if (even_) even_->Follow(EvenClock::MachinesUptime(), SystemUtcNow());
  const double now = RealTime();
  unscaledStep_ = now - unscaledTime_;
  unscaledTime_ = now;
  frameStep_ = std::min(unscaledStep_, kLongestStep);
  gameTime_ += frameStep_;
  ++frameNumber_;
}

void Clock::TurnByHand(UtcTime now) {
  real_ = unscaledTime_;
  byHand_ = true;
  utc_ = now;
}

void Clock::Advance(double seconds) {
  real_ += seconds;
  utc_ += InTicks(seconds);
}
