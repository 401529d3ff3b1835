#include "app/StartUp.h"

#include "common/content/Catalogues.h"
#include "common/localization/LocalizationManager.h"
#include "common/windows/MobileControls.h"
#include "engine/Scene.h"
#include "game/accounts/view/SceneLoader.h"
#include "game/hud/BootCover.h"
#include "game/loadtest/LoadTestMode.h"
#include "game/platform/DisplaySettings.h"
#include "game/platform/TouchKeyboard.h"
#include "game/sea/AmbientEagles.h"
#include "game/sea/CloudFog.h"
#include "game/sea/IsoViewDriver.h"
#include "game/sea/MapEdgeWall.h"
#include "game/sea/PhotoMode.h"
#include "game/sea/SeaAmbience.h"
#include "game/sea/SeaFloorDecor.h"
#include "game/sea/SeaFloorMeshes.h"
#include "game/sea/SeaLife.h"
#include "game/sea/SeaMapColors.h"
#include "game/sea/SeaShoreField.h"
#include "game/sea/SeaSurface3D.h"
#include "game/sea/SeaVisualMode.h"
#include "game/sea/SeaWaterStyle.h"
#include "game/sea/WinterSnow.h"
#include "game/server/OnlineScene.h"
#include "render/text/GlyphWarmer.h"

namespace {

using Step = void (*)(Program&);

// A faulty table stops the start.
void LoadContent(Program&) {
  Content();
}

// Three times at which parts of the game may want to begin. Plain lists: the order is the one that stands
// here.
constexpr std::initializer_list<Step> kEarliest = {LoadContent};
constexpr std::initializer_list<Step> kBeforeFirstScene = {
    LocalizationManager::Start, PrepareOnlineGame,    SceneLoader::Start, DisplaySettings::Start,
    MobileControls::Start,      TouchKeyboard::Start, SeaAmbience::Start, BootCover::Boot};
// The first scene's objects are there, and none of them has started.
constexpr std::initializer_list<Step> kAfterFirstScene = {
    SeaVisualMode::Start, SeaWaterStyle::Start, IsoViewDriver::Start, SeaSurface3D::Start,
    SeaShoreField::Start, SeaMapColors::Start,  MapEdgeWall::Start,   SeaFloorMeshes::Start,
    SeaFloorDecor::Start, CloudFog::Start,      WinterSnow::Start,    AmbientEagles::Start,
    SeaLife::Start,       PhotoMode::Start,     GlyphWarmer::Start,   LoadTestMode::Boot};

void RunAll(std::initializer_list<Step> steps, Program& program) {
  for (const Step step : steps) step(program);
}

}  // namespace

void PrepareGame(Program& program) {
  RunAll(kEarliest, program);
  RunAll(kBeforeFirstScene, program);
  program.scene.sceneLoaded.SubscribeForever([&program, done = false](const std::string&) mutable {
    if (!std::exchange(done, true)) RunAll(kAfterFirstScene, program);
  });
}
