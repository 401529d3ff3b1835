#include "common/windows/UIAudioManager.h"

#include "engine/Preferences.h"
#include "engine/Program.h"
#include "engine/Sounds.h"

namespace {

void Play(std::string clip) {
  const float volume = UIAudioManager::EffectsVolume();
  if (volume > 0) Sounds::Current().Play(std::move(clip), volume);
}

}  // namespace

float UIAudioManager::EffectsVolume() {
  const Preferences& preferences = Program::Current().preferences;
  return preferences.GetInt("Sound_EffectsOn", 1) == 0 ? 0 : preferences.GetFloat("Sound_EffectsVolume", 1);
}

void UIAudioManager::PlayOpen() {
  Play("SFX/menu_open");
}
void UIAudioManager::PlayClose() {
  Play("SFX/menu_close");
}
