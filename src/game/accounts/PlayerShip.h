// The template of a player's ship: what sails, and everything that the features add to it, on every side.
#pragma once

#include "engine/Scene.h"

constexpr std::string_view kPlayerShipTemplate = "PlayerShip";

void RegisterPlayerShip(Scene& scene);
