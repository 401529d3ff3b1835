/*
 * Attaches the parts of the sea to the three things they live on: the program, a ship and the play
 * screen. Each function here does this for one of them, and the SeaFeature record at the end hands
 * all three out.
 */
#include "engine/Program.h"
#include "engine/Scene.h"
#include "game/Feature.h"
#include "game/sea/AmbientEagles.h"
#include "game/sea/ClickToMoveHandler.h"
#include "game/sea/CloudFog.h"
#include "game/sea/IsoViewDriver.h"
#include "game/sea/PhotoMode.h"
#include "game/sea/ScreenFrameManager.h"
#include "game/sea/SeaCameraController.h"
#include "game/sea/WinterSnow.h"
#include "game/sea/ZoomSliderStyle.h"
#include "game/sea/effects/BattleFx.h"
#include "game/sea/plates/NameCrowd.h"
#include "game/sea/plates/NameplateStyle.h"
#include "game/sea/ships/LocalPlayerVisuals.h"
#include "game/sea/ships/PlayerRepairVisual.h"
#include "game/sea/ships/ShipAura.h"
#include "game/sea/ships/ShipDistanceFade.h"
#include "game/sea/ships/ShipGlowTrailFx.h"
#include "game/sea/ships/ShipLocalPrediction.h"
#include "game/sea/ships/ShipRemoteFollower.h"
#include "game/sea/ships/ShipSpriteController.h"
#include "game/sea/ships/ShipWake.h"
#include "game/sea/ships/SpeedBoostFx.h"
#include "game/sea/water/MapEdgeWall.h"
#include "game/sea/water/SeaAmbience.h"
#include "game/sea/water/SeaFloorDecor.h"
#include "game/sea/water/SeaFloorMeshes.h"
#include "game/sea/water/SeaLife.h"
#include "game/sea/water/SeaMapColors.h"
#include "game/sea/water/SeaShoreField.h"
#include "game/sea/water/SeaSurface3D.h"
#include "game/sea/water/SeaVisualMode.h"
#include "game/sea/water/SeaWaterStyle.h"

namespace {

void AddToProgram(Program& program) {
  // The list needs one common type, so each Start must be a static function that takes a Program&
  // and returns nothing. They run in the order written.
  for (const auto start :
       {SeaAmbience::Start, SeaVisualMode::Start, SeaWaterStyle::Start, IsoViewDriver::Start,
        SeaSurface3D::Start, SeaShoreField::Start, SeaMapColors::Start, MapEdgeWall::Start,
        SeaFloorMeshes::Start, SeaFloorDecor::Start, CloudFog::Start, WinterSnow::Start, AmbientEagles::Start,
        SeaLife::Start, PhotoMode::Start})
    start(program);
}

void AddToShip(Object& ship) {
  ship.Add<ClickToMoveHandler>();
  ship.Add<LocalPlayerVisuals>();
  // Without an interface a ship gets just the two components above; what is added below is left
  // out.
  if (!Program::Current().showsInterface) return;
  ship.Add<ShipLocalPrediction>();
  ship.Add<ShipRemoteFollower>();
  ship.Add<ShipSpriteController>("Ships/skin_1").size = 1.15f;  // beside enemies of the same build
  ship.Add<ShipDistanceFade>();
  ship.Add<ShipAura>();
  ship.Add<SpeedBoostFx>();
  ship.Add<ShipGlowTrailFx>();
  ShipWake::AddTo(ship);
  NameplateStyle::Of(ship);
  PlayerRepairVisual::AddTo(ship);
}

void AddToScreen(Scene& sea, UiRect& hud) {
  sea.Build("Main Camera", [](Object& object) {
    // The camera comes before the controller, which reaches it as its sibling. This size is what a
    // zoom of 0.5 gives with the controller's usual limits; its OnStart replaces it with the saved
    // zoom.
    object.Add<Camera>().size = 15;
    object.Add<SeaCameraController>();
  });
  ZoomSliderStyle::AddTo(hud);
  sea.Add("BattleFx").Add<BattleFx>();
  sea.Add("NameCrowd").Add<NameCrowd>();
  // On its start the frame sets the view of the main camera, built above, and skips that if there
  // is none.
  ScreenFrameManager::AddTo(sea);
}

}  // namespace

// A const at this level is private to its file by default; extern lets the rest of the program
// link to it.
extern const Feature SeaFeature = {
    .addToProgram = AddToProgram, .addToShip = AddToShip, .addToScreen = AddToScreen};
