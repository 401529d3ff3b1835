#include "game/accounts/PlayerShip.h"

#include "common/maps/MapLocationOnline.h"
#include "common/maps/ShipMovement.h"
#include "common/maps/ShipNetworkSync.h"
#include "engine/Scene.h"
#include "game/Feature.h"
#include "net/NetworkIdentity.h"

void RegisterPlayerShip(Scene& scene) {
  scene.RegisterTemplate(std::string(kPlayerShipTemplate), [](Object& ship) {
    ship.Add<NetworkIdentity>();
    ship.Add<MapLocationOnline>();
    ship.Add<ShipNetworkSync>();
    ship.Add<ShipMovement>();
    for (const Feature* feature : AllFeatures()) {
      if (feature->addToShip) feature->addToShip(ship);
    }
  });
}
