#pragma once

#include "engine/Clock.h"
#include "engine/Program.h"
#include "engine/Routine.h"
#include "engine/Scene.h"
#include "net/Network.h"

// All of it in one component: two synchronised fields, one with a hook, a command, a call to the owner, a
// call to all who see it, and a routine.
class Boat : public NetworkComponent {
 public:
  Synced<Vec2> place{this};
  Synced<int32_t> shots{this, &Boat::OnShotsChanged};
  std::string diary;

  void CmdSail(Vec2 to, float speed) {
    if (speed <= 0 || speed > 10) return ToOwner<&Boat::TargetNotice>(std::string("too fast"));
    StopAllRoutines();
    Sail(to, speed);
  }
  void CmdFire() {
    shots = shots + 1;
    ToObservers<&Boat::RpcBang>(shots);
  }
  void TargetNotice(std::string text) { diary += text + ';'; }
  void RpcBang(int32_t shot) { diary += "bang" + std::to_string(shot) + ';'; }

 private:
  Routine Sail(Vec2 to, float speed) {
    while (!(place == to)) {
      place = MoveTowards(place, to, speed * Clock::Current().FrameStep());
      co_await NextFrame{};
    }
  }
  void OnShotsChanged(int32_t before, int32_t now) {
    diary += std::to_string(before) + "->" + std::to_string(now) + ';';
  }
};

// Every client is signed in at once; a host has to open its own gate.
class BoatManager : public NetworkManager {
 public:
  void OnServerConnect(Connection& connection) override {
    if (!connection.IsHost()) connection.OpenLoginGate();
  }
};

inline void PrepareBoats(Program& program) {
  program.scene.RegisterTemplate("Boat", [](Object& object) {
    object.Add<NetworkIdentity>();
    object.Add<Boat>();
  });
  program.scene.RegisterScene("Sea", [](Scene&) {});
  Object& manager = program.scene.Add("Network");
  program.scene.KeepAcrossScenes(manager);
  auto& network = manager.Add<BoatManager>();
  network.onlineScene = "Sea";
  network.playerTemplate = "Boat";
}

// For tests with a manager of their own.
template <class Other>
Other& ReplaceManager(Program& program) {
  const Program::Use use(program);
  BoatManager& manager = *program.scene.First<BoatManager>();
  Object& object = manager.object();
  object.Remove(manager);
  return object.Add<Other>();
}
