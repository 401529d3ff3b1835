// Every player's ship has one component with this and nothing else does: that is how the sea tells players'
// ships from all others. PlayerStatsOnline is it.
#pragma once

class CaptainsShip {
 protected:
  ~CaptainsShip() = default;
};
