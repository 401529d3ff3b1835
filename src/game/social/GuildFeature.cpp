#include "engine/Scene.h"
#include "game/Feature.h"
#include "game/social/GuildManagerOnline.h"
#include "game/social/PlayerGuildOnline.h"

namespace {

void AddToShip(Object& ship) {
  ship.Add<PlayerGuildOnline>();
  ship.Add<PlayerGuildBooksOnline>();
}

void AddToSea(Scene& sea) {
  sea.Add("Guilds").Add<GuildManagerOnline>();
}

}  // namespace

extern const Feature GuildFeature = {.addToShip = AddToShip, .addToSea = AddToSea};
