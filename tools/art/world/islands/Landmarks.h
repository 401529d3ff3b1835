// The one thing to remember of an island: a lighthouse, a village, a ruin, a wreck. Built before plants grow,
// which then keep away.
#pragma once

#include "world/islands/Island.h"

void AddLandmark(Island& island, Landmark landmark, int seed);
