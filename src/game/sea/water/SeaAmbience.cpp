#include "game/sea/water/SeaAmbience.h"

#include "common/windows/UIAudioManager.h"
#include "engine/Program.h"
#include "engine/Routine.h"
#include "engine/Scene.h"
#include "engine/Sounds.h"

void SeaAmbience::Start(Program& program) {
  if (!program.showsInterface) return;
  program.scene.AddLasting<SeaAmbience>("SeaAmbience");
}

Routine SeaAmbience::Play() {
  constexpr double kSecondsBetweenLooks = 0.25;  // at the settings, which may change at any time
  while (true) {
    const float volume = UIAudioManager::Ambience.Heard();
    Sounds::Current().SetAmbience(volume > 0 ? "SFX/sea_loop" : "", volume);
    co_await RealSeconds{kSecondsBetweenLooks};
  }
}
