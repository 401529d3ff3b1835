// The button by which the player draws the chat larger. A click goes between the size that it was built with
// and the last larger one.
#pragma once

#include "ui/PointerEvent.h"
#include "ui/UiImage.h"

class ChatPanelResizer : public Component, public HandlesDrag {
 public:
  static constexpr Vec2 MaxSize = {1200, 800};

  static ChatPanelResizer& AddTo(UiRect& header, UiRect& panel);

  void OnStart() override;
  void OnFrame() override;
  void OnDragBegin(const PointerEvent&) override;
  void OnDrag(const PointerEvent& event) override;
  void OnDragEnd(const PointerEvent&) override;

 private:
  bool IsLarge() const;
  void Click();
  void ApplySize(Vec2 size);
  void Save();

  Ref<UiRect> panel_;
  Ref<UiImage> icon_;
  Vec2 defaultSize_, largeSize_ = {760, 480}, dragStartSize_;
};
