/*
 * Hangs a text below the ship and fills it with the captain's name, again whenever the profile
 * reports a change. The profile must already be on the object when this is created.
 */
#include "game/sea/ShipNameplate.h"

#include "engine/Object.h"
#include "game/accounts/PlayerShipProfileOnline.h"
#include "render/WorldText.h"

void ShipNameplate::OnCreate() {
  constexpr int kNameplateOrder = 100;
  name_ = &object().AddChild("NameText").Add<WorldText>();
  name_->sortingOrder = kNameplateOrder;
  name_->style.size = 0.5f;
  name_->style.bold = true;
  name_->style.readsTags = false;  // players write their names
  name_->style.align.height = TextHeight::Top;
  name_->box = {0, 5.2f};
  name_->paint.outlineWidth = 0.05f;
  name_->paint.outline = Color::Hex(0x050A14, 0.9f);
  object().Get<PlayerShipProfileOnline>()->faceChanged.Subscribe(*this, [this] { Refresh(); });
  // The profile may have been filled before the subscription, and that change would go unheard.
  Refresh();
}

void ShipNameplate::Refresh() {
  const auto& profile = *object().Get<PlayerShipProfileOnline>();
  // Without a positive account id the plate stays empty.
  name_->text = profile.accountId > 0 ? profile.playerName.Get() : std::string();
}
