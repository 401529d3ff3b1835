#include "game/hud/PlayerCoordinateUI.h"

#include "common/maps/OnlineMapBounds.h"
#include "common/windows/HudElements.h"
#include "net/Network.h"
#include "ui/UiImage.h"

void PlayerCoordinateUI::AddTo(UiRect& minimap) {
  UiRect& plate = HudUi::Img("CoordinatePlate", minimap, "chip", {}, true).rect();
  plate.Put({0.5f, 0}, {0.5f, 0.5f}, {0, 10}, {84, 24});
  UiLabel& text =
      HudUi::Txt("CoordinateText", plate, "", 14, HudUi::TextColor, {TextSide::Center, TextHeight::Middle});
  text.rect().Stretch(4, 0, 4, 0);
  plate.object().Add<PlayerCoordinateUI>().coordinateText_ = text;
}

void PlayerCoordinateUI::OnAfterFrame() {
  const NetworkIdentity* ship = Network::Current().localPlayer();
  coordinateText_->text =
      ship ? OnlineMapBounds::GetCoordinateText(ship->object().position().Flat()) : "--/--";
}
