// A component whose texts follow the player's language.
#pragma once

#include "engine/Component.h"

class FollowsLanguage : public Component {
 public:
  // Called when the component becomes active and, while it is, after each change of the language, before
  // LocalizationManager::onLanguageChanged.
  virtual void ShowLanguage() = 0;

  void OnEnable() override { ShowLanguage(); }
};
