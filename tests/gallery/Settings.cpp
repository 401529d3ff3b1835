// The settings, and what the interface's scale does to a screen full of things.
#include "common/windows/MobileControls.h"
#include "engine/Scene.h"
#include "gallery/Pages.h"
#include "game/accounts/view/SimpleLoginUI.h"
#include "game/economy/view/MarketWindowV2.h"
#include "game/platform/DisplaySettings.h"
#include "game/platform/SettingsControlsUI.h"
#include "game/platform/SettingsMenuV2.h"
#include "game/platform/TouchKeyboard.h"
#include "support/AtSea.h"
#include "support/OnScreen.h"
#include "ui/UiTextField.h"

namespace {

void Open(SettingsMenuV2::Page page) {
  ComeToSea("Ali");
  Scene::Current().First<SettingsMenuV2>()->Show(page);
  Sail(0.5);
}

void ShowAt(int percent, bool hasWindow) {
  ComeToSea("Ali");
  DisplaySettings::SetScalePercent(percent);
  if (hasWindow) Scene::Current().First<MarketWindowV2>()->Open();
  Sail(0.5);
}

}  // namespace

void ShowGraphicsSettings(Scene&) {
  Open(SettingsMenuV2::Page::Graphics);
}
void ShowSoundSettings(Scene&) {
  Open(SettingsMenuV2::Page::Sound);
}
void ShowKeySettings(Scene&) {
  SettingsControlsUI::Bind("Repair", "F");
  SettingsControlsUI::Bind("Hotbar3", "RightControl");
  Open(SettingsMenuV2::Page::Keys);
}
void ShowLayoutSettings(Scene&) {
  Open(SettingsMenuV2::Page::Layout);
}
void ShowTouch(Scene&) {
  MobileControls::SetMode(MobileControls::ControlMode::Touch);
  ComeToSea("Ali");
  OnScreen<UiButton>("CannonballPanelButton").Press();
}
void ShowTouchKeyboard(Scene& scene) {
  MobileControls::SetMode(MobileControls::ControlMode::Touch);
  TouchKeyboard::Start(Program::Current());
  BuildLoginScene(scene);
  Sail(0.5);
  OnScreen<UiTextField>("UsernameInput").Activate();
  OnScreen<UiTextField>("UsernameInput").Set("Fırtına");
}
void ShowLargeLogin(Scene& scene) {
  DisplaySettings::SetScalePercent(200);
  BuildLoginScene(scene);
}
void ShowSmall(Scene&) {
  ShowAt(50, true);
}
void ShowLarge(Scene&) {
  ShowAt(200, false);
}
void ShowLargeWindow(Scene&) {
  ShowAt(200, true);
}
