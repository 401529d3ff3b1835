// On a line of the chat: a click on a captain's name begins a whisper to him. The mouse's second button, or a
// finger that stays there, opens his profile.
#pragma once

#include <functional>
#include <string>

#include "ui/PointerEvent.h"

class ChatLinkHandler : public Component, public HandlesPress, public HandlesClick, public HandlesOtherClick {
 public:
  std::function<void(const std::string& name)> startWhisper;

  void OnPointerDown(const PointerEvent& event) override { pressedAt_ = event.position; }
  void OnPointerClick(const PointerEvent& event) override;
  void OnOtherClick() override;

 private:
  // Null beside all names.
  const std::string* NameAt(Vec2 pixel) const;

  Vec2 pressedAt_;
};
