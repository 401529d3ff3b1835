// Every player's ship has one such component and nothing else does: that is how the sea tells players' ships
// from all others. PlayerStatsOnline is it.
#pragma once

#include "net/NetworkComponent.h"

class CaptainsShip : public NetworkComponent {};
