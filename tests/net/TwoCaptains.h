#pragma once

#include <gtest/gtest.h>

#include "support/World.h"

inline NetworkIdentity* Player(Program& client) {
  return In(client, [] { return Network::Current().localPlayer(); });
}

// Two clients who see each other's ships.
struct TwoCaptains {
  World world;
  Program& ali = world.AddClient("ali");
  Program& veli = world.AddClient("veli");
  explicit TwoCaptains(std::function<void(Program&)> prepare) : world(std::move(prepare)) {
    EXPECT_TRUE(world.RunUntil([this] { return Player(ali) && Player(veli); }));
  }

  template <class T>
  T& OnServer(Program& client) {
    return *In(world.server(),
               [&] { return Network::Current().Find(Player(client)->netId())->object().Get<T>(); });
  }
  template <class T>
  T* SeenBy(Program& viewer, Program& client) {
    return In(viewer, [&] {
      NetworkIdentity* identity = Network::Current().Find(Player(client)->netId());
      return identity ? identity->object().Get<T>() : nullptr;
    });
  }
  bool IsConnected(Program& client) {
    return In(client, [] { return Network::Current().IsConnected(); });
  }
};
