// The template of a player's ship: everything that a captain's object carries, on every side.
#pragma once

#include "engine/Scene.h"

constexpr std::string_view kPlayerShipTemplate = "PlayerShip";

void RegisterPlayerShip(Scene& scene);
