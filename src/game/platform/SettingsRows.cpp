#include "game/platform/SettingsRows.h"

#include <cmath>

#include "common/localization/HudUi.h"
#include "common/windows/KitWindow.h"

namespace {

constexpr float kControlWidth = 264, kMargin = 12;

// Returns the place for the control.
UiRect& AddRow(UiRect& list, const SettingsRows::Words& words) {
  const bool hasNote = !words.turkishNote.empty();
  UiRect& row = KitWindow::Row(list, hasNote ? 58 : 46);
  UiLabel& name = KitWindow::Label("Name", row, HudUi::L(words.turkish, words.english), 15, UiKit::Text);
  KitWindow::Box(name.rect(), kMargin, hasNote ? 7 : 0, -kControlWidth - kMargin, hasNote ? 22 : 0);
  name.style.minSize = 11;
  if (hasNote) {
    UiLabel& note =
        KitWindow::Label("Note", row, HudUi::L(words.turkishNote, words.englishNote), 12, UiKit::Sub);
    KitWindow::Box(note.rect(), kMargin, 30, -kControlWidth - kMargin, 18);
    note.style.minSize = 9;
  }
  return UiRect::Add(row, "Control").Put({1, 0.5f}, {1, 0.5f}, {-kMargin, 0}, {kControlWidth, 34});
}

}  // namespace

void SettingsRows::Heading(UiRect& list, std::string_view turkish, std::string_view english) {
  UiRect& row = UiRect::Add(list, "Heading");
  row.object().Add<UiLayoutItem>().preferred.y = 26;
  KitWindow::Section(row, turkish, english, 4, 6, 400);
}

UiToggle& SettingsRows::Switch(UiRect& list, Words words, bool isOn, std::function<void(bool)> set) {
  UiToggle& toggle = UiToggle::Add(AddRow(list, words), "Switch");
  UiKit::Set(dynamic_cast<UiImage*>(toggle.target.Get()), "toggle_box", false);
  UiKit::Set(dynamic_cast<UiImage*>(toggle.mark.Get()), "toggle_check", false);
  toggle.mark->rect().Stretch(-2, -2, -2, -2);
  toggle.target->pointerMargins = {-8, -8, -8, -8};
  toggle.rect().Put({1, 0.5f}, {1, 0.5f}, {-4, 0}, {28, 28});
  toggle.SetSilently(isOn);
  toggle.onChange.Subscribe(toggle, std::move(set));
  return toggle;
}

UiSlider& SettingsRows::Percent(UiRect& list, Words words, int least, int most, int step, int now,
                                std::function<void(int)> set) {
  UiRect& place = AddRow(list, words);
  UiSlider& slider = UiSlider::Add(place, "Slider");
  UiKit::StyleSlider(&slider);
  KitWindow::Box(slider.rect(), 0, 6, -62, 22);
  slider.isWhole = true;
  slider.most = static_cast<float>((most - least) / step);
  slider.SetSilently(std::round(static_cast<float>(now - least) / static_cast<float>(step)));
  UiLabel& value =
      KitWindow::Label("Value", place, "", 15, UiKit::Title, {TextSide::Right, TextHeight::Glyphs});
  value.rect().Put({1, 0.5f}, {1, 0.5f}, {-2, 0}, {56, 30});
  value.style.evenDigits = true;
  const auto show = [&value](int percent) { value.text = HudUi::Percent(std::to_string(percent)); };
  show(now);
  slider.onChange.Subscribe(slider, [=, set = std::move(set)](float position) {
    const int percent = least + step * static_cast<int>(position);
    show(percent);
    set(percent);
  });
  return slider;
}

void SettingsRows::Choice(UiRect& list, Words words, std::vector<std::string> options, int now,
                          std::function<void(int)> set) {
  UiRect& place = AddRow(list, words);
  const auto count = static_cast<float>(options.size());
  std::vector<UiButton*> tabs;
  for (size_t i = 0; i < options.size(); ++i) {
    UiButton& tab = UiKit::Tab("Option" + std::to_string(i), place, std::move(options[i]), {}, 14);
    const auto at = static_cast<float>(i);
    tab.rect().anchorMin = {at / count, 0};
    tab.rect().anchorMax = {(at + 1) / count, 1};
    tab.rect().SetOffsets({i > 0 ? 2.0f : 0, 0}, {i + 1 < options.size() ? -2.0f : 0, 0});
    UiKit::Choose(&tab, static_cast<int>(i) == now);
    tabs.push_back(&tab);
  }
  for (size_t i = 0; i < tabs.size(); ++i) {
    tabs[i]->onClick.Subscribe(*tabs[i], [tabs, i, set] {
      for (UiButton* tab : tabs) UiKit::Choose(tab, tab == tabs[i]);
      set(static_cast<int>(i));
    });
  }
}

UiDropdown& SettingsRows::List(UiRect& list, Words words, std::vector<std::string> options, int now,
                               std::function<void(int)> set) {
  UiDropdown& choice = UiDropdown::Add(AddRow(list, words), "Options");
  UiKit::StyleDropdown(&choice);
  choice.rect().Put({1, 0.5f}, {1, 0.5f}, {}, {180, 34});
  choice.SetOptions(std::move(options));
  choice.SetSilently(now);
  choice.onChange.Subscribe(choice, std::move(set));
  return choice;
}

void SettingsRows::Button(UiRect& list, Words words, std::string label, std::function<void()> press) {
  UiButton& button = UiKit::Btn("Press", AddRow(list, words), std::move(label));
  button.rect().Put({1, 0.5f}, {1, 0.5f}, {}, {150, 34});
  button.onClick.Subscribe(button, std::move(press));
}
