#include "engine/Scene.h"
#include "game/Feature.h"
#include "game/events/KrakenEvent.h"
#include "game/events/view/KrakenEventWindow.h"

namespace {

void AddToSea(Scene& sea) {
  sea.Add("KrakenEvent").Add<KrakenEvent>();
}

void AddToScreen(Scene& sea, UiRect&) {
  KrakenEventWindow::AddTo(sea);
}

}  // namespace

// Its sign comes and goes, and moves no other.
extern const Feature KrakenFeature = {.addToSea = AddToSea, .addToScreen = AddToScreen, .order = 1};
