#include "engine/Program.h"
#include "engine/Scene.h"
#include "game/Feature.h"
#include "game/social/ChatNetworkManager.h"
#include "game/social/PlayerChatOnline.h"
#include "game/social/view/ChatPanelUI.h"
#include "net/NetworkIdentity.h"

namespace {

constexpr std::string_view kRelay = "ChatRelay";

void BuildRelay(Object& relay) {
  relay.Add<NetworkIdentity>();
  relay.Add<ChatNetworkManager>();
}

}  // namespace

extern const Feature ChatFeature = {
    .addToProgram = [](Program& program) { program.scene.RegisterTemplate(std::string(kRelay), BuildRelay); },
    .addToShip = [](Object& ship) { ship.Add<PlayerChatOnline>(); },
    .addToSea = [](Scene& sea) { sea.Instantiate(kRelay); },
    .addToScreen = [](Scene&, UiRect& hud) { ChatPanelUI::AddTo(hud); }};
