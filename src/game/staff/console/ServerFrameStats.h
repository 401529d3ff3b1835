// How long the server's frames take, in windows of ten seconds. The last hour stays, for those who look at it
// later.
#pragma once

#include <cstdint>
#include <deque>

#include "base/Json.h"
#include "engine/Component.h"

class ServerFrameStats : public Component {
 public:
  static constexpr float HitchMs = 50;

  struct Window {
    int64_t t = 0;           // Unix seconds of its end
    float avg = 0, max = 0;  // milliseconds from one frame to the next
    float work = 0;          // and what the server did of them, on average
    int32_t hitches = 0;     // frames that took longer than HitchMs
    int32_t online = 0;      // captains, at its end
  };

  // Zeros before the first window has ended.
  static Window Last();
  static std::vector<Window> Since(int64_t unixSeconds);

  void OnFrame() override;

 private:
  double windowStart_ = -1;
  int32_t frames_ = 0;
  double sumMs_ = 0, sumWorkMs_ = 0;
  Window current_;
  std::deque<Window> past_;
};
JSON_RECORD(ServerFrameStats::Window, t, avg, max, work, hitches, online)
