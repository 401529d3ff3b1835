#include "engine/Scene.h"
#include "game/Feature.h"
#include "game/social/GuildManagerOnline.h"
#include "game/social/PlayerGuildOnline.h"
#include "game/social/view/GuildHelpButtonUI.h"
#include "game/social/view/GuildPanelUI.h"

extern const Feature GuildFeature = {
    .addToShip =
        [](Object& ship) {
          ship.Add<PlayerGuildOnline>();
          ship.Add<PlayerGuildBooksOnline>();
        },
    .addToSea = [](Scene& sea) { sea.Add("Guilds").Add<GuildManagerOnline>(); },
    .addToScreen =
        [](Scene& sea, UiRect&) {
          GuildPanelUI::AddTo(sea);
          GuildHelpButtonUI::AddTo(sea);
        }};
