#include "game/server/OnlineScene.h"

#include "common/content/Catalogues.h"
#include "common/localization/LocalizationManager.h"
#include "common/maps/MapInterestManagement.h"
#include "common/maps/SeaWorld.h"
#include "common/maps/navigation/NavGridPrewarmer.h"
#include "engine/Scene.h"
#include "game/Feature.h"
#include "game/accounts/PlayerShip.h"
#include "game/server/CorvaneNetworkManager.h"
#include "render/text/GlyphWarmer.h"
#include "ui/UiCanvas.h"

namespace {

void BuildSea(Scene& sea) {
  BuildSeaWorld(sea, Content());
  if (Program::Current().showsInterface) {
    UiRect& hud = UiCanvas::AddOverScreen(sea, "Hud").rect();
    for (const Feature* feature : AllFeatures()) {
      if (feature->addToScreen) feature->addToScreen(sea, hud);
    }
  }
  sea.Add("MapInterestManagement").Add<MapInterestManagement>();
  sea.Add("NavGridPrewarmer").Add<NavGridPrewarmer>();
  AddSharedThings(sea);
}

}  // namespace

void AddSharedThings(Scene& sea) {
  for (const Feature* feature : AllFeatures()) {
    if (feature->addToSea) feature->addToSea(sea);
  }
}

void PrepareOnlineGame(Program& program) {
  Content();  // a faulty table stops the start
  LocalizationManager::Start(program);
  GlyphWarmer::Start(program);
  for (const Feature* feature : AllFeatures()) {
    if (feature->addToProgram) feature->addToProgram(program);
  }
  RegisterPlayerShip(program.scene);
  program.scene.RegisterScene(std::string(kSeaScene), BuildSea);
  Object& network = program.scene.Add("Network");
  program.scene.KeepAcrossScenes(network);
  auto& manager = network.Add<CorvaneNetworkManager>();
  manager.onlineScene = kSeaScene;
  manager.playerTemplate = kPlayerShipTemplate;
}
