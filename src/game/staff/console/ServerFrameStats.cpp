#include "game/staff/console/ServerFrameStats.h"

#include <algorithm>

#include "common/OnlineAccounts.h"
#include "engine/Clock.h"
#include "engine/FrameCost.h"
#include "engine/Scene.h"

namespace {

constexpr double kWindowSeconds = 10;
constexpr size_t kWindowsKept = 360;

}  // namespace

ServerFrameStats::Window ServerFrameStats::Last() {
  const auto* stats = Scene::Current().First<ServerFrameStats>();
  return stats && !stats->past_.empty() ? stats->past_.back() : Window();
}

std::vector<ServerFrameStats::Window> ServerFrameStats::Since(int64_t unixSeconds) {
  std::vector<Window> windows;
  if (const auto* stats = Scene::Current().First<ServerFrameStats>()) {
    std::ranges::copy_if(stats->past_, std::back_inserter(windows),
                         [&](const Window& window) { return window.t > unixSeconds; });
  }
  return windows;
}

void ServerFrameStats::OnFrame() {
  const Clock& clock = Clock::Current();
  const double now = clock.RealTime();
  const float frameMs = clock.UnscaledStep() * 1000;
  if (windowStart_ < 0) windowStart_ = now;
  ++frames_;
  sumMs_ += frameMs;
  sumWorkMs_ += FrameCost::OfLastFrame().whole;
  current_.max = std::max(current_.max, frameMs);
  if (frameMs > HitchMs) ++current_.hitches;
  if (now - windowStart_ < kWindowSeconds) return;

  current_.t = ToUnixSeconds(clock.UtcNow());
  current_.avg = static_cast<float>(sumMs_ / frames_);
  current_.work = static_cast<float>(sumWorkMs_ / frames_);
  current_.online = OnlineAccounts::OnlineAccountCount();
  past_.push_back(std::exchange(current_, {}));
  if (past_.size() > kWindowsKept) past_.pop_front();
  windowStart_ = now;
  frames_ = 0;
  sumMs_ = sumWorkMs_ = 0;
}
