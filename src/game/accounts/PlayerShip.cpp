#include "game/accounts/PlayerShip.h"

#include "game/accounts/PlayerAfkLogoutWatcher.h"
#include "game/accounts/PlayerIdentityOnline.h"
#include "game/accounts/PlayerOfflineKeeper.h"
#include "game/accounts/PlayerShipProfileOnline.h"
#include "game/server/PlayerSessionSaveOnline.h"
#include "net/NetworkIdentity.h"

void RegisterPlayerShip(Scene& scene) {
  scene.RegisterTemplate(std::string(kPlayerShipTemplate), [](Object& ship) {
    ship.Add<NetworkIdentity>();
    ship.Add<PlayerIdentityOnline>();
    ship.Add<PlayerShipProfileOnline>();
    ship.Add<PlayerSessionSaveOnline>();
    ship.Add<PlayerOfflineKeeper>();
    ship.Add<PlayerAfkLogoutWatcher>();
  });
}
