#include "engine/Program.h"
#include "engine/Scene.h"
#include "game/Feature.h"
#include "game/events/EventNpcManager.h"
#include "game/events/HalloweenEventManager.h"
#include "game/events/PearlEventNetworkOnline.h"
#include "game/events/PlayerEventPuzzleOnline.h"
#include "game/events/RoamingShipEventManager.h"
#include "game/events/ServerEventSwitches.h"
#include "game/events/view/EventPuzzlePanelUI.h"
#include "net/NetworkIdentity.h"

namespace {

constexpr std::string_view kEvents = "Events";

void AddToProgram(Program& program) {
  ServerEventSwitches::Boot();
  program.scene.RegisterTemplate(std::string(kEvents), [](Object& events) {
    events.Add<NetworkIdentity>();
    events.Add<EventNpcManager>();
    events.Add<HalloweenEventManager>();
    events.Add<PearlEventNetworkOnline>();
  });
}

void AddToShip(Object& ship) {
  ship.Add<PlayerEventPuzzleOnline>();
}

void AddToSea(Scene& sea) {
  sea.Instantiate(kEvents);
  RoamingShipEventManager::AddAllTo(sea);
}

void AddToScreen(Scene& sea, UiRect&) {
  EventPuzzlePanelUI::AddTo(sea);
}

}  // namespace

extern const Feature EventsFeature = {
    .addToProgram = AddToProgram, .addToShip = AddToShip, .addToSea = AddToSea, .addToScreen = AddToScreen};
