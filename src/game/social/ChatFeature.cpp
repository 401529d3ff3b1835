#include "engine/Program.h"
#include "engine/Scene.h"
#include "game/Feature.h"
#include "game/social/ChatNetworkManager.h"
#include "game/social/PlayerChatOnline.h"
#include "game/social/view/ChatPanelUI.h"
#include "net/NetworkIdentity.h"

namespace {

constexpr std::string_view kRelay = "ChatRelay";

void AddToProgram(Program& program) {
  program.scene.RegisterTemplate(std::string(kRelay), [](Object& relay) {
    relay.Add<NetworkIdentity>();
    relay.Add<ChatNetworkManager>();
  });
}

void AddToShip(Object& ship) {
  ship.Add<PlayerChatOnline>();
}

void AddToSea(Scene& sea) {
  sea.Instantiate(kRelay);
}

void AddToScreen(Scene&, UiRect& hud) {
  ChatPanelUI::AddTo(hud);
}

}  // namespace

extern const Feature ChatFeature = {
    .addToProgram = AddToProgram, .addToShip = AddToShip, .addToSea = AddToSea, .addToScreen = AddToScreen};
