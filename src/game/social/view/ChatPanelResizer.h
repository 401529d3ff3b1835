// The button by which the player draws the chat larger, out of the place that it was built in and away from
// the nearest corner of the screen. A click goes between that place and the last larger size, as far as this
// covers no other panel; who draws may cover what he likes.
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
  // Of the place, counted from the lower left: the one that stays where it is.
  Vec2 NearestCorner() const;
  Vec2 BesideOtherPanels(Vec2 size) const;
  void ApplySize(Vec2 size);
  void Save();

  Ref<UiRect> panel_;
  Ref<UiImage> icon_;
  Vec2 defaultSize_, largeSize_ = {760, 480}, dragStartSize_;
};
