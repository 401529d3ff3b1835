#include "common/windows/RestsUntilAnswered.h"
#include "engine/Program.h"
#include "engine/Scene.h"
#include "game/Feature.h"
#include "game/server/ClockWatch.h"
#include "game/server/PlayerSessionSaveOnline.h"
#include "game/server/ServerRestartManager.h"
#include "game/server/view/RestartCountdownUI.h"
#include "game/server/view/RestartWarningUI.h"
#include "net/Network.h"
#include "net/NetworkIdentity.h"

namespace {

constexpr std::string_view kRestart = "ServerRestart";

void AddToProgram(Program& program) {
  RestsUntilAnswered::Listen(Network::Current());
  program.scene.RegisterTemplate(std::string(kRestart), [](Object& object) {
    object.Add<NetworkIdentity>();
    object.Add<ServerRestartManager>();
  });
}

void AddToShip(Object& ship) {
  ship.Add<PlayerSessionSaveOnline>();
}

void AddToSea(Scene& sea) {
  sea.Instantiate(kRestart);
  sea.Add("ClockWatch").Add<ClockWatch>();
}

void AddToScreen(Scene&, UiRect& hud) {
  RestartCountdownUI::AddTo(hud);
  RestartWarningUI::AddTo(hud);
}

}  // namespace

extern const Feature ServerFeature = {
    .addToProgram = AddToProgram, .addToShip = AddToShip, .addToSea = AddToSea, .addToScreen = AddToScreen};
