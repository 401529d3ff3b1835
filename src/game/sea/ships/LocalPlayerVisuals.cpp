/*
 * Builds the selection ring, the range rings and the reload icon under the ship once its owner
 * starts, and nothing where the program shows no interface.
 */
#include "game/sea/ships/LocalPlayerVisuals.h"

#include "engine/Object.h"
#include "engine/Program.h"
#include "game/hud/CannonReloadIconUI.h"
#include "game/sea/ships/ScoutRangeRings.h"
#include "game/sea/ships/SelectionRingFX.h"

void LocalPlayerVisuals::OnOwnerStart() {
  if (!Program::Current().showsInterface) return;
  object().Build("LocalSelectionRing", [](Object& ring) { ring.Add<SelectionRingFX>(); });
  ScoutRangeRings::AddTo(object());
  object().Build("ReloadIcon", [](Object& icon) {
    icon.SetLocalPosition({-1.7f, 1});
    icon.Add<CannonReloadIconUI>();
  });
}
