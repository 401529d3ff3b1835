// One thing that works for or against the own ship: a framed picture with a glow, and a small plate below
// with a count or the time left. It pops up, grows under the pointer, and pulses faster when it is nearly
// over.
#pragma once

#include <string>

#include "ui/PointerEvent.h"
#include "ui/UiLabel.h"

class ItemTooltipTrigger;
class UiImage;

class BuffSlotFx : public Component, public HandlesHover {
 public:
  static constexpr float kSize = 46;

  static BuffSlotFx& AddTo(UiRect& strip, std::string name, Color accent);
  void Show(const std::string& icon, std::string text, std::string title, std::string body);

  void OnEnable() override;
  void OnFrame() override;
  void OnPointerEnter(const PointerEvent&) override { isHovered_ = true; }
  void OnPointerExit(const PointerEvent&) override { isHovered_ = false; }

 private:
  void Build();

  Color accent_;
  Ref<UiImage> icon_, glow_, frame_, pill_;
  Ref<UiLabel> text_;
  Ref<ItemTooltipTrigger> tooltip_;
  std::string shownIcon_;
  bool isUrgent_ = false, isHovered_ = false;
  float hover_ = 0;
  double shownAt_ = 0;
};
