// Where the player chooses the language: a list, or a button for each.
#pragma once

#include <vector>

#include "common/localization/FollowsLanguage.h"
#include "common/localization/GameLanguage.h"
#include "render/Sprite.h"
#include "ui/UiControl.h"

// Fills the UiDropdown of its object with the eight languages.
class LanguageDropdownUI : public Component {
 public:
  std::vector<SpritePtr> flags;  // in the order of GameLanguage; it can do without

  void OnStart() override;
};

class LanguageSelectionUI : public FollowsLanguage {
 public:
  struct Entry {
    GameLanguage language;
    Ref<UiButton> button;
    Ref<Object> highlight;  // active while the language is the current one
  };
  std::vector<Entry> entries;

  void OnStart() override;
  void ShowLanguage() override;
};
