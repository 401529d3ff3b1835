#include "game/events/PearlEventNetworkOnline.h"

#include <algorithm>
#include <cmath>

#include "engine/Clock.h"
#include "engine/Scene.h"
#include "game/events/PearlEventManager.h"

double PearlEventNetworkOnline::SecondsRemaining() {
  const auto* event = Scene::Current().First<PearlEventNetworkOnline>();
  return event ? std::max(0.0, event->endsAt_ - Clock::Current().NetworkTime()) : 0;
}

void PearlEventNetworkOnline::OnServerStart() {
  constexpr double kCheckSeconds = 5;
  Every(0, kCheckSeconds, [this] { ServerRefreshState(); });
}

// Only when the event begins or ends, or somebody has set the server's clock.
void PearlEventNetworkOnline::ServerRefreshState() {
  const double left = PearlEventManager::SecondsRemaining();
  const double end = left > 0 ? Clock::Current().NetworkTime() + left : 0;
  if (std::fabs(end - endsAt_) > 1) endsAt_ = end;
}
