// Slots of goods and actions: how they look, and how they write counts.
#pragma once

#include <cstdint>
#include <string>

#include "ui/UiImage.h"
#include "ui/UiLabel.h"

struct SlotIcon {
  // In few characters: 9.999, 12,3K, 123K, 1,2M. The same on every machine.
  static std::string Compact(int64_t count);
  // The same, and "∞" for what counts as without end.
  static std::string Stock(int64_t count) { return count < 1'000'000 ? Compact(count) : "∞"; }

  // A framed slot of the play screen, 62 units wide, with room for an icon. Place counts from 0.
  static UiImage& Frame(std::string name, UiRect& row, int place);
  // A picture inside a slot.
  static UiImage& Icon(std::string name, UiRect& slot, std::string_view sprite = {});
  // A small text in a slot's lower part.
  static UiLabel& Count(UiRect& slot);
};
