// A choice out of a list that opens below the control, over everything else, and closes with a choice or a
// press beside it. While it is open the keys are its own: Escape closes the list and nothing else.
#pragma once

#include <string>
#include <vector>

#include "render/Sprite.h"
#include "ui/UiControl.h"
#include "ui/UiLabel.h"
#include "ui/UiScroll.h"

class UiDropdown : public UiControl, public HandlesClick {
 public:
  Ref<UiLabel> caption;
  // Inactive until it opens: an image with a scroll view.
  Ref<UiRect> list;
  float rowHeight = 30;
  int mostRows = 8;
  // Before the words of the options, for as many as there are. Set them before the options.
  std::vector<SpritePtr> pictures;
  Event<int> onChange;

  // "Caption", "Arrow" and the closed "List".
  static UiDropdown& Add(UiRect& parent, std::string name);

  const std::vector<std::string>& options() const { return options_; }
  // The value stays if it still names an option.
  void SetOptions(std::vector<std::string> options);
  int value() const { return value_; }
  void Set(int value);
  void SetSilently(int value);

  void Open();
  void Close();
  bool IsOpen() const { return isOpen_; }

  void OnDisable() override;
  void OnAfterFrame() override;
  void OnPointerClick(const PointerEvent& event) override;
  std::string Describe() const override;

 private:
  void AddRow(Object& content, int number);
  void Say(UiLabel& label, int number) const;

  std::vector<std::string> options_;
  int value_ = 0;
  bool isOpen_ = false;
  Ref<UiScroll> scroll_;
  Ref<Object> blocker_;
};
