#include "engine/Program.h"
#include "engine/Scene.h"
#include "game/Feature.h"
#include "game/accounts/FlagDatabase.h"
#include "game/accounts/PlayerAfkLogoutWatcher.h"
#include "game/accounts/PlayerIdentityOnline.h"
#include "game/accounts/PlayerOfflineKeeper.h"
#include "game/accounts/PlayerShipProfileOnline.h"
#include "game/accounts/PlayerSpyOnline.h"
#include "game/accounts/view/CaptainProfileWindow.h"
#include "game/accounts/view/RuntimePathInputUI.h"
#include "game/accounts/view/SceneLoader.h"
#include "game/accounts/view/SimpleLoginUI.h"
#include "game/accounts/view/SpyPanelUI.h"
#include "game/accounts/view/TitlesWindow.h"
#include "game/sea/plates/NameplateLayout.h"
#include "game/sea/plates/NameplateStyle.h"
#include "render/SpriteRenderer.h"

namespace {

void AddToProgram(Program& program) {
  program.scene.RegisterScene("Login", BuildLoginScene);
  SceneLoader::Start(program);
}

void ShowFlag(Object& ship, PlayerShipProfileOnline& captain) {
  NameplateLayout* plate = NameplateStyle::Of(ship);
  if (!plate) return;
  SpriteRenderer& flag = plate->AddBadge("FlagIcon", NameplateLayout::Side::BeforeId);
  captain.faceChanged.Subscribe(flag, [&captain, &flag] {
    flag.sprite = captain.accountId > 0 ? FlagDatabase::Get(captain.flagCode.Get()) : nullptr;
  });
}

void AddToShip(Object& ship) {
  ship.Add<PlayerIdentityOnline>();
  ShowFlag(ship, ship.Add<PlayerShipProfileOnline>());
  ship.Add<PlayerSpyOnline>();
  ship.Add<PlayerOfflineKeeper>();
  ship.Add<PlayerAfkLogoutWatcher>();
}

void AddToScreen(Scene& sea, UiRect&) {
  CaptainProfileWindow::AddTo(sea);
  TitlesWindow::AddTo(sea);
  SpyPanelUI::AddTo(sea);
  sea.Add("RuntimePathInput").Add<RuntimePathInputUI>();
}

}  // namespace

// All that others ask the ship begins with whose it is.
extern const Feature AccountsFeature = {
    .addToProgram = AddToProgram, .addToShip = AddToShip, .addToScreen = AddToScreen, .order = -1};
