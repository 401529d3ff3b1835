// Puts the charted sea into a scene: the grid of maps, their stretches of sea, and all islands as colliders.
#pragma once

#include "engine/Scene.h"
#include "game/content/Catalogues.h"

void BuildSeaWorld(Scene& scene, const Catalogues& catalogues);
