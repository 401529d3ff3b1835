#include "engine/Scene.h"
#include "game/Feature.h"
#include "game/social/GuildManagerOnline.h"
#include "game/social/PlayerGuildOnline.h"
#include "game/social/view/GuildHelpButtonUI.h"
#include "game/social/view/GuildPanelUI.h"

namespace {

void AddToShip(Object& ship) {
  ship.Add<PlayerGuildOnline>();
  ship.Add<PlayerGuildBooksOnline>();
}

void AddToSea(Scene& sea) {
  sea.Add("Guilds").Add<GuildManagerOnline>();
}

void AddToScreen(Scene& sea, UiRect&) {
  GuildPanelUI::AddTo(sea);
  GuildHelpButtonUI::AddTo(sea);
}

}  // namespace

extern const Feature GuildFeature = {
    .addToShip = AddToShip, .addToSea = AddToSea, .addToScreen = AddToScreen};
