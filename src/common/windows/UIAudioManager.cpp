#include "common/windows/UIAudioManager.h"

#include "engine/Program.h"
#include "engine/Sounds.h"

namespace {

void Play(std::string clip) {
  const Preferences& preferences = Program::Current().preferences;
  if (preferences.GetInt("Sound_EffectsOn", 1) == 0) return;
  Sounds::Current().Play(std::move(clip), preferences.GetFloat("Sound_EffectsVolume", 1));
}

}  // namespace

void UIAudioManager::PlayOpen() {
  Play("SFX/menu_open");
}
void UIAudioManager::PlayClose() {
  Play("SFX/menu_close");
}
