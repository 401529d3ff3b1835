#include "engine/Program.h"
#include "engine/Scene.h"
#include "game/Feature.h"
#include "game/events/EventNpcManager.h"
#include "game/events/PearlEventNetworkOnline.h"
#include "game/events/RoamingShipEventManager.h"
#include "net/NetworkIdentity.h"

namespace {

constexpr std::string_view kEvents = "Events";

void AddToProgram(Program& program) {
  program.scene.RegisterTemplate(std::string(kEvents), [](Object& events) {
    events.Add<NetworkIdentity>();
    events.Add<EventNpcManager>();
    events.Add<PearlEventNetworkOnline>();
  });
}

void AddToSea(Scene& sea) {
  sea.Instantiate(kEvents);
  RoamingShipEventManager::AddAllTo(sea);
}

}  // namespace

extern const Feature EventsFeature = {.addToProgram = AddToProgram, .addToSea = AddToSea};
