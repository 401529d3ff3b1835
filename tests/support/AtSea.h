// A captain at sea on a host of this program: for pictures and tests of what one does there.
#pragma once

#include <string>

#include "engine/Input.h"
#include "engine/Scene.h"
#include "net/Network.h"

// The game as it begins, in Turkish unless the player has chosen another language.
void BeginGame();

// He has been shown the harbour.
void ComeToSea(std::string name);

// Lets time pass on a clock that is turned by hand.
void Sail(double seconds);
