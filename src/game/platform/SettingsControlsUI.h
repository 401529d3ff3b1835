// The keys that players may choose. Whoever acts on one asks by the action's name:
//
//   if (SettingsControlsUI::WentDown("Attack")) Attack();
#pragma once

#include <span>
#include <string>
#include <string_view>

struct SettingsControlsUI {
  struct Action {
    std::string_view id, defaultKey, turkish, english;
  };
  // In the order in which players see them.
  static std::span<const Action> Actions();

  // The player's key, or the default one where he has none, or one that no keyboard has. Throws for an action
  // that does not exist.
  static const std::string& GetSavedKey(std::string_view actionId);
  // Never while the player writes.
  static bool WentDown(std::string_view actionId);
  static bool IsHeld(std::string_view actionId);
  // Whether an action has this key.
  static bool IsTaken(std::string_view key);

  static void Bind(std::string_view actionId, std::string_view key);
  static void Reset();

  // Short enough for a key's corner of a slot: "Num 7", "Page Up", "R Shift".
  static std::string KeyToDisplay(std::string_view key);
};
