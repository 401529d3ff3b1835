#include "game/hud/SlotIcon.h"

#include "base/Format.h"
#include "common/windows/HudElements.h"
#include "ui/UiLabel.h"

namespace {

constexpr float kSlotPitch = 72, kSize = 70, kFirst = -252;  // the frame is a little larger than its slot

// One decimal below 100, none above; halves go up.
std::string Short(int64_t count, int64_t unit, char letter) {
  if (count >= 100 * unit) return std::to_string((count + unit / 2) / unit) + letter;
  const int64_t tenths = (count * 10 + unit / 2) / unit;
  std::string text = std::to_string(tenths / 10);
  if (tenths % 10 != 0) text += "," + std::to_string(tenths % 10);
  return text + letter;
}

}  // namespace

std::string SlotIcon::Compact(int64_t count) {
  if (count < 10'000) return Grouped(count);
  return count < 1'000'000 ? Short(count, 1'000, 'K') : Short(count, 1'000'000, 'M');
}

UiImage& SlotIcon::Frame(std::string name, UiRect& row, int place) {
  UiImage& frame = HudUi::Img(std::move(name), row, "action_slot", {}, true, true);
  frame.rect().Put({0.5f, 0.5f}, {0.5f, 0.5f}, {kFirst + kSlotPitch * static_cast<float>(place), 0},
                   {kSize, kSize});
  return frame;
}

UiImage& SlotIcon::Icon(std::string name, UiRect& slot, std::string_view sprite) {
  UiImage& icon = HudUi::Img(std::move(name), slot, sprite, {});
  icon.keepsAspect = true;
  icon.rect().Stretch(9, 9, 9, 9);
  return icon;
}

UiLabel& SlotIcon::Count(UiRect& slot) {
  UiImage& plate = HudUi::Img("CountFrame", slot, "", {0.02f, 0.05f, 0.11f, 0.75f});
  plate.rect().Put({0.5f, 0}, {0.5f, 0}, {0, 8}, {52, 14});
  UiLabel& text =
      HudUi::Txt("CountText", plate.rect(), "", 12, HudUi::TextColor, {TextSide::Center, TextHeight::Glyphs});
  text.style.minSize = 7;
  text.style.evenDigits = true;
  text.rect().Stretch();
  return text;
}
