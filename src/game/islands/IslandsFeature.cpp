#include "common/maps/MapLocationOnline.h"
#include "engine/Program.h"
#include "engine/Scene.h"
#include "game/Feature.h"
#include "game/islands/IslandManager.h"
#include "game/islands/IslandTowerIdentity.h"
#include "game/islands/view/IslandInfoPanelUI.h"
#include "game/islands/view/IslandOwnerWorldUI.h"
#include "game/islands/view/IslandTowerView.h"
#include "net/NetworkIdentity.h"

namespace {

void AddToProgram(Program& program) {
  program.scene.RegisterTemplate(std::string(IslandManager::Template), [](Object& islands) {
    islands.Add<NetworkIdentity>();
    islands.Add<IslandManager>();
  });
  program.scene.RegisterTemplate(std::string(IslandTowerIdentity::Template), [](Object& tower) {
    tower.Add<NetworkIdentity>();
    tower.Add<IslandTowerIdentity>();
    tower.Add<MapLocationOnline>();
    if (Program::Current().showsInterface) IslandTowerView::AddTo(tower);
  });
}

void AddToSea(Scene& sea) {
  sea.Instantiate(IslandManager::Template);
}

void AddToScreen(Scene& sea, UiRect&) {
  IslandOwnerWorldUI::AddAllTo(sea);
  sea.Add("IslandInfoPanelUI").Add<IslandInfoPanelUI>();
}

}  // namespace

extern const Feature IslandsFeature = {
    .addToProgram = AddToProgram, .addToSea = AddToSea, .addToScreen = AddToScreen};
