// Puts the charted sea into a scene: the grid of maps, their stretches of sea, and all islands as colliders.
#pragma once

class Scene;
struct Catalogues;

void BuildSeaWorld(Scene& scene, const Catalogues& catalogues);
