#include "game/social/view/ChatLinkHandler.h"

#include "game/accounts/view/CaptainProfileWindow.h"
#include "ui/UiLabel.h"

const std::string* ChatLinkHandler::NameAt(Vec2 pixel) const {
  return Sibling<UiLabel>()->LinkAt(pixel);
}

void ChatLinkHandler::OnPointerClick(const PointerEvent& event) {
  const std::string* name = event.button == 0 ? NameAt(event.position) : nullptr;
  if (name) startWhisper(std::string(*name));
}

void ChatLinkHandler::OnOtherClick() {
  if (const std::string* name = NameAt(pressedAt_)) CaptainProfileWindow::OpenFor(*name);
}
