// The keys that the player chose for actions, kept in the preferences by their names.
#pragma once

#include "engine/Preferences.h"
#include "engine/Program.h"

struct SettingsControlsUI {
  static std::string GetSavedKey(std::string_view actionId, std::string_view defaultKey) {
    return Program::Current().preferences.GetText(fmt::format("KeyBind_{}", actionId), defaultKey);
  }
};
