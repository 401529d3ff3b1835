// What the game gives each program before its first scene: the one place that lists it all.
#pragma once

#include "engine/Program.h"

// Templates, scenes and services. Every role calls it, and every test that plays the whole game.
void PrepareGame(Program& program);
