// What a captain at sea owns, by name; money and goods by that of the trail: "gold", "item:powder". A new
// feature adds what one can own of it.
#pragma once

#include <cstdint>
#include <map>
#include <string>

class Object;

using Possessions = std::map<std::string, int64_t>;  // none of them 0

Possessions PossessionsOf(const Object& ship);
// What somebody has got since he owned `before`; below 0 what is gone.
Possessions Difference(Possessions now, const Possessions& before);
std::string TextOf(const Possessions& all);
