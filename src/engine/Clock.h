// The program's clocks. All count seconds as doubles; a test turns them by hand.
//
//   GameTime       sum of the frame steps, each at most 0.3 s      effects, waits
//   UnscaledTime   real, but still during a frame                   the interface
//   RealTime       since the program's start, read at the call      deadlines
//   NetworkTime    the server's, on every side; never saved         cool-downs that both sides see
//   UtcNow         the wall clock, on connected clients the server's   expiries, days
#pragma once

#include <cstdint>
#include <optional>

#include "base/Time.h"
#include "engine/EvenClock.h"

class Clock {
 public:
  // The longest step that game time makes in one frame, however late the frame is.
  static constexpr double kLongestStep = 0.3;

  Clock();
  static Clock& Current();

  double GameTime() const { return gameTime_; }
  float FrameStep() const { return static_cast<float>(frameStep_); }
  double UnscaledTime() const { return unscaledTime_; }
  float UnscaledStep() const { return static_cast<float>(unscaledStep_); }
  double RealTime() const;
  double NetworkTime() const;
  UtcTime UtcNow() const;
  // The current program's UtcNow, in whole seconds since 1970, as accounts and records keep their dates.
  static int64_t UnixNow() { return ToUnixSeconds(Current().UtcNow()); }
  int64_t FrameNumber() const { return frameNumber_; }

  // Time of day for players and files of this machine.
  TimeZone localZone = TimeZone::Machine();

  // For the frame loop.
  void BeginFrame();
  // For the network: what to add to the real time to get the server's.
  void SetNetworkOffset(double seconds) { networkOffset_ = seconds; }
  // The same for a new connection, whose server may have started later than the last one.
  void BeginNetworkTime(double offset);
  double NetworkOffset() const { return networkOffset_; }
  // What to add to the network time to get the server's UTC, in seconds. Without it the machine's counts.
  void FollowServersUtc(std::optional<double> ahead) { utcAhead_ = ahead; }

  // For a server, whose days and prices must not jump with the machine's clock.
  void GoEvenly() { even_.emplace(EvenClock::MachinesUptime(), SystemUtcNow()); }
  // How far ahead the machine's clock is while the server does not follow it; else 0.
  UtcTime::duration MachineAhead() const { return even_ ? even_->MachineAhead() : UtcTime::duration(); }

  // For tests: time stands still but for Advance.
  void TurnByHand(UtcTime now);
  bool IsTurnedByHand() const { return byHand_; }
  void Advance(double seconds);
  void SetUtc(UtcTime now) { utc_ = now; }

 private:
  bool byHand_ = false;
  std::chrono::steady_clock::time_point start_;
  double real_ = 0;
  UtcTime utc_;
  double gameTime_ = 0, frameStep_ = 0, unscaledTime_ = 0, unscaledStep_ = 0;
  double networkOffset_ = 0;
  mutable double latestNetworkTime_ = 0;
  std::optional<double> utcAhead_;
  std::optional<EvenClock> even_;
  int64_t frameNumber_ = 0;
};
