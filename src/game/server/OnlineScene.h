// The scenes of the game and what stands in them before anybody comes.
#pragma once

#include "engine/Program.h"

constexpr std::string_view kSeaScene = "Sea";

// What server and clients both have on the sea from the start. A client without it cannot join.
void AddSharedThings(Scene& sea);

// The templates that server and clients share, the sea, and the program's network manager.
void PrepareOnlineGame(Program& program);
