#include "game/platform/SettingsControlsUI.h"

#include <algorithm>
#include <array>
#include <stdexcept>
#include <vector>

#include "base/Text.h"
#include "common/windows/InputBlocker.h"
#include "engine/Input.h"
#include "engine/Preferences.h"
#include "engine/Program.h"
#include "engine/ProgramLocal.h"

namespace {

constexpr auto kActions = std::to_array<SettingsControlsUI::Action>(
    {{"Attack", "F", "Saldır (seçili hedefe)", "Attack (selected target)"},
     {"CancelAttack", "PageUp", "Saldırıyı durdur", "Stop attacking"},
     {"NextTarget", "Tab", "Sonraki hedef", "Next target"},
     {"Repair", "Q", "Tamir et", "Repair"},
     {"Boarding", "R", "Gemiyi ele geçir", "Board the ship"},
     {"MapChange", "G", "Haritayı değiştir", "Change map"},
     {"AmmoPanel", "B", "Mühimmat", "Ammunition"},
     {"QuestTracker", "T", "Görevler", "Quests"},
     {"CenterShip", "Space", "Kamerayı gemiye ortala", "Center camera on ship"},
     {"MoveUp", "W", "Kamerayı yukarı kaydır", "Move camera up"},
     {"MoveDown", "S", "Kamerayı aşağı kaydır", "Move camera down"},
     {"MoveLeft", "A", "Kamerayı sola kaydır", "Move camera left"},
     {"MoveRight", "D", "Kamerayı sağa kaydır", "Move camera right"},
     {"Hotbar1", "1", "Hızlı yuva {0}", "Quick slot {0}"},
     {"Hotbar2", "2", "Hızlı yuva {0}", "Quick slot {0}"},
     {"Hotbar3", "3", "Hızlı yuva {0}", "Quick slot {0}"},
     {"Hotbar4", "4", "Hızlı yuva {0}", "Quick slot {0}"},
     {"Hotbar5", "5", "Hızlı yuva {0}", "Quick slot {0}"},
     {"Hotbar6", "6", "Hızlı yuva {0}", "Quick slot {0}"},
     {"Hotbar7", "7", "Hızlı yuva {0}", "Quick slot {0}"},
     {"Hotbar8", "8", "Hızlı yuva {0}", "Quick slot {0}"}});

std::string PrefKey(const SettingsControlsUI::Action& action) {
  return fmt::format("KeyBind_{}", action.id);
}

// Letters and signs of any language are keys.
bool IsKey(const std::string& name) {
  const auto& named = Input::Current().namedKeys;
  return Utf16Length(name) == 1 || (!name.empty() && named.empty()) || named.contains(name);
}

// Read once: keys are asked for many times a frame.
struct Keys {
  std::array<std::string, kActions.size()> of;
  Keys() {
    const Preferences& preferences = Program::Current().preferences;
    for (size_t i = 0; i < of.size(); ++i) {
      of[i] = preferences.GetText(PrefKey(kActions[i]));
      if (!IsKey(of[i])) of[i] = kActions[i].defaultKey;
    }
  }
};
const ProgramLocal<Keys> keys;

size_t IndexOf(std::string_view actionId) {
  const auto found = std::ranges::find(kActions, actionId, &SettingsControlsUI::Action::id);
  if (found == kActions.end()) throw std::logic_error(fmt::format("no action is named {}", actionId));
  return static_cast<size_t>(found - kActions.begin());
}

}  // namespace

std::span<const SettingsControlsUI::Action> SettingsControlsUI::Actions() {
  return kActions;
}

const std::string& SettingsControlsUI::GetSavedKey(std::string_view actionId) {
  return keys->of[IndexOf(actionId)];
}

bool SettingsControlsUI::WentDown(std::string_view actionId) {
  return !InputBlocker::IsTyping() && Input::Current().WentDown(GetSavedKey(actionId));
}

bool SettingsControlsUI::IsHeld(std::string_view actionId) {
  return !InputBlocker::IsTyping() && Input::Current().IsHeld(GetSavedKey(actionId));
}

bool SettingsControlsUI::IsTaken(std::string_view key) {
  return std::ranges::find(keys->of, key) != keys->of.end();
}

void SettingsControlsUI::Bind(std::string_view actionId, std::string_view key) {
  const size_t index = IndexOf(actionId);
  keys->of[index] = key;
  Program::Current().preferences.SetText(PrefKey(kActions[index]), key);
}

void SettingsControlsUI::Reset() {
  for (const Action& action : kActions) Program::Current().preferences.Delete(PrefKey(action));
  keys.Reset();
}

std::string SettingsControlsUI::KeyToDisplay(std::string_view key) {
  constexpr std::pair<std::string_view, std::string_view> kShort[] = {
      {"Escape", "Esc"},          {"KeypadEnter", "Num Enter"}, {"PageUp", "Page Up"},
      {"PageDown", "Page Down"},  {"RightShift", "R Shift"},    {"LeftShift", "L Shift"},
      {"RightControl", "R Ctrl"}, {"LeftControl", "L Ctrl"},    {"RightAlt", "R Alt"},
      {"LeftAlt", "L Alt"}};
  for (const auto& [name, shown] : kShort) {
    if (key == name) return std::string(shown);
  }
  constexpr std::string_view kKeypad = "Keypad";
  if (key.starts_with(kKeypad)) return fmt::format("Num {}", key.substr(kKeypad.size()));
  return std::string(key);
}
