// The settings, on one page for each kind. Whatever one changes holds at once and is kept.
#pragma once

#include <map>
#include <string_view>
#include <vector>

#include "common/windows/KitWindow.h"
#include "engine/Routine.h"
#include "ui/UiSlider.h"

class SettingsMenuV2 : public KitWindow {
 public:
  enum class Page { Graphics, Sound, Keys, Layout };

  // With its entries in the menus and on the minimap.
  static SettingsMenuV2& AddTo(Scene& scene);
  void Show(Page page);

  void OnStart() override;
  // Escape opens it when there is nothing else to close.
  void OnFrame() override;

 protected:
  TitlePair Title() const override { return {"Ayarlar", "Settings"}; }
  Vec2 Size() const override { return {920, 664}; }
  void BuildContent(UiRect& body) override;
  void OnOpened() override { BuildPage(); }
  void Tick() override;

 private:
  void BuildPage();
  void BuildGraphics(UiRect& list);
  void BuildSound(UiRect& list);
  void BuildKeys(UiRect& list);
  void BuildLayout(UiRect& list);
  // Keys that several actions share are red.
  void ShowKeys();
  void AskForReset();
  void Reset();
  // Lets the player hear the new volume, once the slider rests.
  Routine PlaySample();

  Page page_ = Page::Graphics;
  std::map<Page, Ref<UiButton>> tabs_;
  Ref<UiRect> area_;
  Ref<UiDropdown> playAreas_;
  Ref<UiSlider> scale_;
  struct Key {
    Ref<UiButton> button;
    Ref<UiLabel> name;
  };
  std::vector<Key> keys_;  // in the order of the actions
  Ref<UiLabel> keyNote_;
  Routine sample_;
};
