// The steps of PlayV35 that are longer.
#pragma once

#include "game/loadtest/Scenario.h"

// How ships' routes answer two kinds of orders on six maps: past an island, and to a place beyond the map.
Routine SurveyRoutes(Scenario& scenario);
// The item's way through runs of the first bonus map, and how many of them a day has.
Routine TryBonusMapItem(Scenario& scenario);
Routine TryDailyRuns(Scenario& scenario);
