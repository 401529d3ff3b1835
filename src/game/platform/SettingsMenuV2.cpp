#include "game/platform/SettingsMenuV2.h"

#include <cmath>

#include "common/localization/HudUi.h"
#include "common/localization/LanguagePickers.h"
#include "common/localization/LocalizationManager.h"
#include "common/windows/InputBlocker.h"
#include "common/windows/KitLayer.h"
#include "common/windows/MobileControls.h"
#include "common/windows/UIAudioManager.h"
#include "engine/Clock.h"
#include "engine/Input.h"
#include "engine/Preferences.h"
#include "engine/Scene.h"
#include "game/accounts/FlagDatabase.h"
#include "game/events/WinterEvent.h"
#include "game/hud/HudConfigManager.h"
#include "game/hud/MinimapController.h"
#include "game/hud/TopBarDrawers.h"
#include "game/platform/DisplaySettings.h"
#include "game/platform/FrameRateLabel.h"
#include "game/platform/SettingsControlsUI.h"
#include "game/platform/SettingsRows.h"
#include "game/sea/ScreenFrameManager.h"
#include "game/sea/SeaCameraController.h"

namespace {

constexpr float kMenuWidth = 190, kTab = 46, kFoot = 48;

using Page = SettingsMenuV2::Page;
struct PageName {
  Page page;
  std::string_view turkish, english;
};
constexpr PageName kPageNames[] = {{Page::Graphics, "Grafik", "Graphics"},
                                   {Page::Sound, "Ses", "Sound"},
                                   {Page::Keys, "Kontroller", "Controls"},
                                   {Page::Layout, "Görünüm", "View"}};

std::vector<std::string> PlayAreas() {
  std::vector<std::string> areas = {HudUi::L("Tam", "Full")};
  for (const auto& option : ScreenFrameManager::Options()) areas.push_back(option.Size());
  return areas;
}

int ToPercent(float share) {
  return static_cast<int>(std::lround(share * 100));
}

}  // namespace

SettingsMenuV2& SettingsMenuV2::AddTo(Scene& scene) {
  auto& menu = scene.Add("SettingsMenuV2").Add<SettingsMenuV2>();
  TopBarDrawers::Offer("SettingsButton", {menu, [&menu] { menu.Toggle(); }});
  MinimapController::AddCornerButton({1, 1}, "SettingsCornerButton", "Icons/icon_settings",
                                     HudUi::L("Ayarlar", "Settings"), {menu, [&menu] { menu.Toggle(); }});
  return menu;
}

void SettingsMenuV2::OnStart() {
  if (auto* manager = LocalizationManager::Instance())
    manager->onLanguageChanged.Subscribe(*this, [this] {
      if (IsOpen()) BuildPage();
    });
  MobileControls::ModeChanged().Subscribe(*this, [this] {
    if (IsOpen()) BuildPage();
  });
}

void SettingsMenuV2::BuildContent(UiRect& body) {
  tabs_.clear();
  for (const auto& [page, turkish, english] : kPageNames) {
    UiButton& tab = UiKit::Tab("Page" + std::to_string(tabs_.size()), body, HudUi::L(turkish, english),
                               {*this, [this, page = page] { Show(page); }});
    Box(tab.rect(), 0, kTab * static_cast<float>(tabs_.size()), kMenuWidth, kTab - 4);
    tabs_[page] = tab;
  }
  // Where it is also found by somebody who cannot read the rest.
  UiDropdown& languages = UiDropdown::Add(body, "Languages");
  UiKit::StyleDropdown(&languages);
  languages.rect().Put({0, 0}, {0, 0}, {0, kFoot + 4}, {kMenuWidth, 38});
  languages.object().Add<LanguageDropdownUI>().flags = FlagDatabase::OfLanguages();
  UiLabel& language = Section(body, "Dil", "Language", 2, 0, kMenuWidth);
  language.rect().Put({0, 0}, {0, 0}, {2, kFoot + 44}, {kMenuWidth, 20});

  UiImage& well = Panel("Well", body);
  Box(well.rect(), kMenuWidth + 10, 0, 0, -kFoot);
  area_ = well.rect();

  UiLabel& note =
      Label("Info", body,
            HudUi::L("Değişiklikler anında uygulanır ve kaydedilir.", "Changes apply at once and are saved."),
            14, UiKit::Sub);
  note.rect().Put({0, 0}, {0, 0}, {kMenuWidth + 14, 2}, {480, 36});
  UiKit::Btn("Reset", body, HudUi::L("Varsayılan", "Default"), UiKit::Variant::Danger,
             {*this, [this] { AskForReset(); }})
      .rect()
      .Put({1, 0}, {1, 0}, {0, 2}, {170, 36});
}

void SettingsMenuV2::Show(Page page) {
  page_ = page;
  if (IsOpen())
    BuildPage();
  else
    Open();
}

void SettingsMenuV2::BuildPage() {
  // The one page that waits for a key.
  const bool hasKeys = !MobileControls::Enabled();
  if (!hasKeys && page_ == Page::Keys) page_ = Page::Graphics;
  tabs_[Page::Keys]->object().SetActive(hasKeys);
  Box(tabs_[Page::Layout]->rect(), 0, kTab * (hasKeys ? 3 : 2), kMenuWidth, kTab - 4);
  for (const auto& [page, tab] : tabs_) UiKit::Choose(tab.Get(), page == page_);
  Clear(*area_);
  UiScroll& scroll = UiKit::Scroll("Rows", *area_);
  scroll.rect().Stretch(6, 6, 6, 6);
  Vertical(*scroll.content, 6);
  if (page_ == Page::Graphics) BuildGraphics(*scroll.content);
  if (page_ == Page::Sound) BuildSound(*scroll.content);
  if (page_ == Page::Keys) BuildKeys(*scroll.content);
  if (page_ == Page::Layout) BuildLayout(*scroll.content);
}

// ---- The pages

void SettingsMenuV2::BuildGraphics(UiRect& list) {
  using Rows = SettingsRows;
  Rows::Heading(list, "Ekran", "Display");
  Rows::Choice(list,
               {"Ekran modu", "Display mode", "Pencerede kenarlarından sürükleyip boyutlandırabilirsin.",
                "In a window you can drag the edges to resize it."},
               {HudUi::L("Tam ekran", "Full screen"), HudUi::L("Pencere", "Window")},
               DisplaySettings::IsFullScreen() ? 0 : 1,
               [](int option) { DisplaySettings::SetFullScreen(option == 0); });
  scale_ = Rows::Percent(list,
                         {"Arayüz boyutu", "Interface size", "Tüm arayüzü büyütür ya da küçültür.",
                          "Makes the whole interface larger or smaller."},
                         50, 200, 25, DisplaySettings::ScalePercent(), [](int) {});
  playAreas_ = Rows::List(list,
                          {"Oyun alanı", "Play area", "Tam ekran ya da çerçeveli sabit boyut.",
                           "Full screen or a fixed size with a frame."},
                          PlayAreas(), ScreenFrameManager::Chosen() + 1,
                          [](int option) { ScreenFrameManager::ApplyFrame(option - 1); });

  Rows::Heading(list, "Deniz", "Sea");
  const auto addSwitch = [&list](Rows::Words words, const char* key, bool isOn) {
    Rows::Switch(list, words, isOn, [key](bool on) { Program::Current().preferences.SetInt(key, on); });
  };
  addSwitch({"Dalga yüzeyi", "Wave surface", "Gemilerin çevresindeki hareketli 3D su yüzeyi.",
             "Moving 3D water around the ships."},
            DisplaySettings::kWavesKey, DisplaySettings::ShowsWaves());
  addSwitch({"Bulut sisi", "Cloud fog", "Görüş mesafesinin ötesini sisle örter; ilerledikçe açılır.",
             "Hides what lies beyond your view; clears as you sail."},
            DisplaySettings::kFogKey, DisplaySettings::ShowsFog());
  if (WinterEvent::IsActive())
    addSwitch({"Kar yağışı", "Snowfall"}, DisplaySettings::kSnowKey, DisplaySettings::ShowsSnow());

  Rows::Heading(list, "Performans", "Performance");
  constexpr int kLimits[] = {30, 60, 120, DisplaySettings::kNoLimit};
  const auto limit = std::ranges::lower_bound(kLimits, DisplaySettings::FrameLimit());
  Rows::Choice(list,
               {"FPS sınırı", "FPS limit", "Kare hızını sınırlar; dizüstünde pil ve ısıyı azaltır.",
                "Limits the frame rate; saves battery and heat on a laptop."},
               {"30", "60", "120", HudUi::L("Yok", "None")}, static_cast<int>(limit - kLimits),
               [kLimits](int option) { DisplaySettings::SetFrameLimit(kLimits[option]); });
  Rows::Switch(list,
               {"Dikey senkron", "Vertical sync", "Ekran yırtılmasını önler, biraz gecikme ekleyebilir.",
                "Prevents screen tearing, may add a little delay."},
               DisplaySettings::IsSynchronised(), DisplaySettings::SetSynchronised);
  Rows::Switch(list, {"FPS göstergesi", "FPS display"}, FrameRateLabel::IsWanted(),
               FrameRateLabel::SetWanted);

  Rows::Heading(list, "Kamera", "Camera");
  Rows::Percent(list,
                {"Kaydırma hızı", "Scroll speed", "WASD / ok tuşlarıyla kamera kaydırma hızı.",
                 "How fast the camera moves with WASD or the arrow keys."},
                25, 300, 25, ToPercent(SeaCameraController::GetSavedPanSpeedMultiplier()), [](int percent) {
                  Program::Current().preferences.SetFloat(SeaCameraController::PanSpeedPrefKey,
                                                          static_cast<float>(percent) / 100);
                });
}

void SettingsMenuV2::BuildSound(UiRect& list) {
  using Rows = SettingsRows;
  const auto add = [&](const UIAudioManager::Channel& channel, Rows::Words heading, Rows::Words on,
                       Rows::Words volume) {
    Rows::Heading(list, heading.turkish, heading.english);
    Rows::Switch(list, on, channel.IsOn(), [&channel](bool isOn) { channel.SetOn(isOn); });
    Rows::Percent(list, volume, 0, 100, 5, ToPercent(channel.Volume()), [this, &channel](int percent) {
      channel.SetVolume(static_cast<float>(percent) / 100);
      if (&channel == &UIAudioManager::Effects) sample_ = PlaySample();  // the sea is heard anyway
    });
  };
  add(UIAudioManager::Effects, {"Efektler", "Effects"},
      {"Efekt sesleri", "Sound effects", "Top atışı, isabet, arayüz sesleri.",
       "Cannon fire, hits and interface sounds."},
      {"Efekt seviyesi", "Effects volume"});
  Rows::Switch(list,
               {"Başkalarının atışları", "Others' shots", "Kapalıyken yalnız kendi toplarını duyarsın.",
                "When off, you hear only your own cannons."},
               UIAudioManager::OtherShots.IsOn(), [](bool isOn) { UIAudioManager::OtherShots.SetOn(isOn); });
  add(UIAudioManager::Ambience, {"Ortam", "Ambience"},
      {"Ortam sesi", "Ambient sound", "Dalga, rüzgâr ve liman sesleri.", "Waves, wind and harbor sounds."},
      {"Ortam seviyesi", "Ambience volume"});
}

void SettingsMenuV2::BuildLayout(UiRect& list) {
  using Rows = SettingsRows;
  Rows::Heading(list, "Arayüz düzeni", "Interface layout");
  const std::string left = HudUi::L("Sol", "Left"), right = HudUi::L("Sağ", "Right");
  Rows::Choice(list,
               {"Mini harita", "Minimap", "Sola alınca hedef kartları sağa geçer.",
                "On the left, it sends the target cards to the right."},
               {left, right}, HudLayout::MinimapSide() == HudLayout::Side::AsBuilt ? 1 : 0, [](int option) {
                 HudLayout::SetMinimapSide(option == 1 ? HudLayout::Side::AsBuilt : HudLayout::Side::Other);
               });
  Rows::Choice(
      list,
      {"Alt barlar", "Bottom bars", "Can barları ve slot satırları.", "The bars and the rows of slots."},
      {left, HudUi::L("Orta", "Center"), right}, static_cast<int>(HudLayout::BarsSide()),
      [](int option) { HudLayout::SetBarsSide(static_cast<HudLayout::Bars>(option)); });
  Rows::Words edit = {"Serbest düzenle", "Free edit", "Panelleri sürükle, Enter ile kaydet.",
                      "Drag panels, Enter saves."};
  if (MobileControls::Enabled()) {
    edit.turkishNote = "Panelleri sürükle, sonra kaydet.";
    edit.englishNote = "Drag panels, then save.";
  }
  Rows::Button(list, edit, HudUi::L("Düzenle", "Edit"), [this] {
    Close();
    HudConfigManager::Instance()->StartConfiguring();
  });
}

// ---- What takes a moment

void SettingsMenuV2::OnFrame() {
  const bool isFree = OpenCount() == 0 && LastEscFrame() != Clock::Current().FrameNumber() &&
                      !InputBlocker::IsTyping() && !scene().First<TakesEscape>();
  if (isFree && Input::Current().WentDown("Escape")) return Open();
  KitWindow::OnFrame();
}

void SettingsMenuV2::Tick() {
  if (playAreas_ && playAreas_->options() != PlayAreas()) playAreas_->SetOptions(PlayAreas());
  // Not while it is dragged: the slider would slip away below the pointer.
  const Input& input = Input::Current();
  if (!scale_ || input.IsButtonHeld(0) || !input.fingers.empty()) return;
  const int wanted = 50 + 25 * static_cast<int>(scale_->value());
  if (wanted != DisplaySettings::ScalePercent()) DisplaySettings::SetScalePercent(wanted);
}

Routine SettingsMenuV2::PlaySample() {
  sample_.Stop();
  co_await RealSeconds{0.15};
  UIAudioManager::PlayOpen();
}

void SettingsMenuV2::AskForReset() {
  KitLayer::Ask(*window(), HudUi::L("Varsayılan", "Default"),
                HudUi::L("Bu sayfadaki her şey ilk haline dönsün mü?",
                         "Reset everything on this page to its defaults?"),
                HudUi::L("Evet", "Yes"), UiKit::Variant::Danger, {*this, [this] { Reset(); }});
}

void SettingsMenuV2::Reset() {
  switch (page_) {
    case Page::Graphics:
      DisplaySettings::Reset();
      FrameRateLabel::SetWanted(false);
      ScreenFrameManager::ApplyFrame(ScreenFrameManager::kNone);
      break;
    case Page::Sound:
      UIAudioManager::Effects.Reset();
      UIAudioManager::OtherShots.Reset();
      UIAudioManager::Ambience.Reset();
      break;
    case Page::Keys:
      SettingsControlsUI::Reset();
      break;
    case Page::Layout:
      HudLayout::ResetToDefault();
      HudLayout::Instance()->ResetAll();
      break;
  }
  BuildPage();
}
