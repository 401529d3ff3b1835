// The game as every program begins it, and the sea.
#pragma once

#include "engine/Program.h"

constexpr std::string_view kSeaScene = "Sea";

// Whatever the game gives a program before its first scene: content, templates, scenes, services and the
// network manager. Every role calls it, and every test that plays the game.
void PrepareOnlineGame(Program& program);

// What server and clients both have on the sea from the start. A client without it cannot join.
void AddSharedThings(Scene& sea);
