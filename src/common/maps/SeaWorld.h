// Puts the charted sea into a scene: the grid of maps, their stretches of sea, and all islands as colliders.
#pragma once

#include "common/content/Catalogues.h"
#include "engine/Scene.h"

void BuildSeaWorld(Scene& scene, const Catalogues& catalogues);
