// The rows of the settings' pages: what it is on the left, what one changes on the right.
//
//   SettingsRows::Switch(list, {"Dikey senkron", "Vertical sync"}, isOn, [](bool on) { … });
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "ui/UiDropdown.h"
#include "ui/UiSlider.h"

struct SettingsRows {
  struct Words {
    std::string_view turkish, english;
    // What it does, in small letters below.
    std::string_view turkishNote = {}, englishNote = {};
  };
  static void Heading(UiRect& list, std::string_view turkish, std::string_view english);
  static UiToggle& Switch(UiRect& list, Words words, bool isOn, std::function<void(bool)> set);
  // Whole percents in such steps.
  static UiSlider& Percent(UiRect& list, Words words, int least, int most, int step, int now,
                           std::function<void(int)> set);
  // One of a few, side by side.
  static void Choice(UiRect& list, Words words, std::vector<std::string> options, int now,
                     std::function<void(int)> set);
  // One of many.
  static UiDropdown& List(UiRect& list, Words words, std::vector<std::string> options, int now,
                          std::function<void(int)> set);
  static void Button(UiRect& list, Words words, std::string label, std::function<void()> press);
};
