#include "common/windows/UIAudioManager.h"

#include <algorithm>

#include "engine/Preferences.h"
#include "engine/Program.h"
#include "engine/Sounds.h"

namespace {

Preferences& Saved() {
  return Program::Current().preferences;
}

}  // namespace

bool UIAudioManager::Channel::IsOn() const {
  return Saved().GetInt(onKey, 1) == 1;
}
float UIAudioManager::Channel::Volume() const {
  return std::clamp(Saved().GetFloat(volumeKey, 1), 0.0f, 1.0f);
}
void UIAudioManager::Channel::SetOn(bool on) const {
  Saved().SetInt(onKey, on);
}
void UIAudioManager::Channel::SetVolume(float volume) const {
  Saved().SetFloat(volumeKey, volume);
}
void UIAudioManager::Channel::Reset() const {
  Saved().Delete(onKey);
  Saved().Delete(volumeKey);
}

void UIAudioManager::Play(std::string clip) {
  const float volume = EffectsVolume();
  if (volume > 0) Sounds::Current().Play(std::move(clip), volume);
}
void UIAudioManager::PlayOpen() {
  Play("SFX/menu_open");
}
void UIAudioManager::PlayClose() {
  Play("SFX/menu_close");
}
