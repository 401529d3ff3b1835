// How long a ship reloads after a volley of mixed cannons.
#pragma once

#include <algorithm>
#include <span>
#include <utility>

#include "common/content/CannonDefinition.h"

using CannonGroup = std::pair<const CannonDefinition*, int32_t>;  // a kind and how many of it fire

// A castle takes seconds off a reload, but never more than 60 % of it.
inline float CastleReload(float reloadSeconds, float minusSeconds) {
  return minusSeconds > 0 ? std::max(0.4f * reloadSeconds, reloadSeconds - minusSeconds) : reloadSeconds;
}

// The mean of the kinds' reloads, weighted by what each adds to the damage; 7 seconds without any cannon.
// `ammo` may be null.
float VolleyReload(std::span<const CannonGroup> cannons, const AmmoDefinition* ammo,
                   float castleMinusSeconds);
