#include "game/sea/water/SeaVisualMode.h"

#include "engine/ProgramLocal.h"
#include "game/sea/water/SeaWaterStyle.h"

namespace {

struct Mode {
  bool isWanted = false, isActive = false;
};
const ProgramLocal<Mode> mode;

// The style has just given every sea its own material.
void Apply() {
  mode->isActive = false;
  const MaterialPtr waves = mode->isWanted ? Materials::Load("SeaWater/Sea3D") : nullptr;
  if (!waves) return;
  for (SpriteRenderer* sea : SeaWaterStyle::FindSeaRenderers()) {
    sea->material = waves;
    mode->isActive = true;
  }
}

}  // namespace

void SeaVisualMode::Start(Program& program) {
  if (!program.showsInterface) return;
  SeaWaterStyle::Applied().SubscribeForever(Apply);
}

void SeaVisualMode::UseLegacySea3D(bool on) {
  mode->isWanted = on;
  SeaWaterStyle::Apply(SeaWaterStyle::Current(), true);
}

bool SeaVisualMode::Active() {
  return mode->isActive;
}
