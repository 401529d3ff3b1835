#include "game/platform/DisplaySettings.h"

#include <algorithm>
#include <cmath>

#include "common/windows/MobileControls.h"
#include "engine/Preferences.h"
#include "game/sea/SeaCameraController.h"
#include "render/Picture.h"
#include "ui/Interface.h"

namespace {

constexpr const char *kFrameLimitKey = "Graphics_FrameLimit", *kSynchronisedKey = "Graphics_VSync",
                     *kFullScreenKey = "Graphics_FullScreen", *kScaleKey = "UI_Scale";
constexpr int kLeastScale = 50, kMostScale = 200, kScaleStep = 25;

Preferences& Saved() {
  return Program::Current().preferences;
}

int Snapped(int percent) {
  const float steps = std::nearbyint(static_cast<float>(percent) / kScaleStep);
  return std::clamp(static_cast<int>(steps) * kScaleStep, kLeastScale, kMostScale);
}

// Fingers begin with everything as large as it fits, which also a mouse then has, until the player chooses.
void ChooseScale() {
  if (MobileControls::Enabled() && !Saved().Has(kScaleKey)) Saved().SetInt(kScaleKey, kMostScale);
}

void Apply() {
  Program::Current().frameRateLimit = static_cast<float>(DisplaySettings::FrameLimit());
  Picture::Current().isSynchronised = DisplaySettings::IsSynchronised();
  Interface::Current().scale = static_cast<float>(DisplaySettings::ScalePercent()) / 100;
}

}  // namespace

void DisplaySettings::Start(Program& program) {
  if (!program.showsInterface) return;
  ChooseScale();
  Apply();
  // A key changes it too.
  program.beforeInterface.SubscribeForever([isFull = Picture::Current().isFullScreen]() mutable {
    const bool isNow = Picture::Current().isFullScreen;
    if (std::exchange(isFull, isNow) != isNow) Saved().SetInt(kFullScreenKey, isNow);
  });
}

int DisplaySettings::FrameLimit() {
  return std::clamp(Saved().GetInt(kFrameLimitKey, 60), 20, kNoLimit);
}
void DisplaySettings::SetFrameLimit(int framesPerSecond) {
  Saved().SetInt(kFrameLimitKey, framesPerSecond);
  Apply();
}

bool DisplaySettings::IsSynchronised() {
  return Saved().GetInt(kSynchronisedKey, 1) == 1;
}
void DisplaySettings::SetSynchronised(bool on) {
  Saved().SetInt(kSynchronisedKey, on);
  Apply();
}

bool DisplaySettings::IsFullScreen() {
  return Saved().GetInt(kFullScreenKey, 1) == 1;
}
void DisplaySettings::SetFullScreen(bool on) {
  Saved().SetInt(kFullScreenKey, on);
  Picture::Current().isFullScreen = on;
}

int DisplaySettings::ScalePercent() {
  return Snapped(Saved().GetInt(kScaleKey, 100));
}
void DisplaySettings::SetScalePercent(int percent) {
  Saved().SetInt(kScaleKey, Snapped(percent));
  Apply();
}

bool DisplaySettings::ShowsWaves() {
  return Saved().GetInt(kWavesKey, 1) == 1;
}
bool DisplaySettings::ShowsFog() {
  return Saved().GetInt(kFogKey, 1) == 1;
}
bool DisplaySettings::ShowsSnow() {
  return Saved().GetInt(kSnowKey, 1) == 1;
}

void DisplaySettings::Reset() {
  for (const std::string_view key :
       {std::string_view(kFrameLimitKey), std::string_view(kSynchronisedKey), std::string_view(kScaleKey),
        std::string_view(kWavesKey), std::string_view(kFogKey), std::string_view(kSnowKey),
        SeaCameraController::PanSpeedPrefKey})
    Saved().Delete(key);
  ChooseScale();
  SetFullScreen(true);
  Apply();
}
