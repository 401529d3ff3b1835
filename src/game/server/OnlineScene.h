// The scenes of the game and what stands in them before anybody comes.
#pragma once

#include "engine/Program.h"

constexpr std::string_view kSeaScene = "Sea";

// The templates that server and clients share, the sea, and the program's network manager.
void PrepareOnlineGame(Program& program);
