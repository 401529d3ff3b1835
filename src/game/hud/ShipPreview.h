// A ship to look at from all sides: it turns by itself until the player drags it, and the wheel brings it
// closer.
#pragma once

#include <string>

#include "ui/PointerEvent.h"
#include "ui/UiImage.h"

class ShipPreview : public Component, public HandlesDrag, public HandlesWheel {
 public:
  // Fills its parent. `look` is a ship's sheet of headings, as a design names it.
  static ShipPreview& AddTo(UiRect& stage, std::string look);
  void Show(std::string look);

  void OnFrame() override;
  void OnDragBegin(const PointerEvent& event) override;
  void OnDrag(const PointerEvent& event) override;
  void OnWheel(const PointerEvent& event) override;
  std::string Describe() const override { return look_; }

 private:
  std::string look_;
  Ref<UiImage> picture_;
  float heading_ = 15, zoom_ = 1, lastX_ = 0;  // the heading is a place on the sheet
  bool turnsByItself_ = true;
};
