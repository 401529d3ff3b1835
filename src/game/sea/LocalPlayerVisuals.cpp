#include "game/sea/LocalPlayerVisuals.h"

#include "engine/Object.h"
#include "engine/Program.h"
#include "game/sea/SelectionRingFX.h"

void LocalPlayerVisuals::OnOwnerStart() {
  if (!Program::Current().showsInterface) return;
  object().Build("LocalSelectionRing", [](Object& ring) { ring.Add<SelectionRingFX>(); });
}
