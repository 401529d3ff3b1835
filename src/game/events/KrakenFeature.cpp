#include "engine/Scene.h"
#include "game/Feature.h"
#include "game/events/KrakenEvent.h"
#include "game/events/view/KrakenEventWindow.h"

// Its sign comes and goes, and moves no other.
extern const Feature KrakenFeature = {
    .addToSea = [](Scene& sea) { sea.Add("KrakenEvent").Add<KrakenEvent>(); },
    .addToScreen = [](Scene& sea, UiRect&) { KrakenEventWindow::AddTo(sea); },
    .order = 1};
