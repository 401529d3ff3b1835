// The one thing to remember of an island: a lighthouse, a village, a ruin, a wreck. Built before plants grow,
// which then keep away.
#pragma once

#include "common/maps/MapCharts.h"
#include "world/islands/Island.h"

void AddLandmark(Island& island, Landmark landmark, const std::vector<Pier>& piers, int seed);
