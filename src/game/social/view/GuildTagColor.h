// How a guild's tag looks over ships and islands: gold, red for enemies of the own guild, green for its
// friends.
#pragma once

#include <string>

struct Color;

Color GuildTagColor(const std::string& tag);
