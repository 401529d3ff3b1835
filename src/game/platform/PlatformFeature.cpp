#include "common/windows/MobileControls.h"
#include "engine/Program.h"
#include "game/Feature.h"
#include "game/platform/DisplaySettings.h"
#include "game/platform/FrameRateLabel.h"
#include "game/platform/SettingsMenuV2.h"
#include "game/platform/TouchControls.h"
#include "game/platform/TouchKeyboard.h"

namespace {

void AddToProgram(Program& program) {
  DisplaySettings::Start(program);
  MobileControls::Start(program);
  TouchKeyboard::Start(program);
}

void AddToScreen(Scene& sea, UiRect& hud) {
  SettingsMenuV2::AddTo(sea);
  TouchControls::AddTo(hud);
  FrameRateLabel::AddTo(hud);
}

}  // namespace

extern const Feature PlatformFeature = {.addToProgram = AddToProgram, .addToScreen = AddToScreen};
