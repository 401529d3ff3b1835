// A server with the game's own tables, and a captain.
#pragma once

#include <gtest/gtest.h>

#include "common/content/Catalogues.h"
#include "common/maps/SeaWorld.h"
#include "common/saving/PlayerModule.h"
#include "engine/Clock.h"
#include "engine/Program.h"
#include "engine/Scene.h"
#include "game/accounts/PlayerIdentityOnline.h"
#include "game/accounts/PlayerShip.h"
#include "game/accounts/PlayerShipProfileOnline.h"
#include "net/MemoryTransport.h"
#include "net/Network.h"

class OwnServer : public testing::Test {
 protected:
  template <class Part>
  Part& Of() {
    return *ship->Get<Part>();
  }

  TemporaryFolder folder;
  Program program{{.dataFolder = folder.path(),
                   .resourceFolders = {CORVANE_SOURCE_DIR "/content"},
                   .showsInterface = false}};
  const Program::Use use{program};
  MemoryNetwork wires;
  Object* ship = nullptr;
};

class OwnSea : public OwnServer {
 protected:
  OwnSea() {
    program.clock.TurnByHand(FromUnixSeconds(1'766'000'000));
    Network::Current().StartServer(wires.Listen());
    BuildSeaWorld(program.scene, Content());
    RegisterPlayerShip(program.scene);
    ship = SignIn(7);
    Run(20);  // the ship comes to its place
  }
  Object* SignIn(int32_t account) {
    Object& object = program.scene.Instantiate(kPlayerShipTemplate);
    object.Get<PlayerIdentityOnline>()->playerId = account;
    object.Get<PlayerShipProfileOnline>()->accountId = account;
    Network::Current().Spawn(object);
    for (const auto& part : object.components()) {
      if (auto* module = CastComponent<PlayerModule>(part.get())) module->ServerLoad(account);
    }
    return &object;
  }
  void SignInAgain() {
    ship->Destroy();
    Run(2);
    ship = SignIn(7);
    Run(2);
  }
  void Run(int frames) {
    for (; frames > 0; --frames) {
      program.clock.Advance(0.1);
      program.RunFrame();
    }
  }
};
