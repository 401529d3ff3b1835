#include "game/sea/ships/SelectionRingFX.h"

#include "engine/Object.h"
#include "game/sea/IsoView.h"
#include "game/sea/ships/ShipFxSprites.h"
#include "game/sea/ships/ShipSpriteController.h"
#include "render/SpriteRenderer.h"

void SelectionRingFX::OnCreate() {
  ship_ = object().GetUpwards<ShipSpriteController>();
  shade_ = &object().Add<SpriteRenderer>(ShipFxSprites::RingOuter(), ShipSpriteController::kOrder - 1);
  ring_ = &object().Add<SpriteRenderer>(ShipFxSprites::RingOuter(), ShipSpriteController::kOrder - 1);
  IsoView::MarkGround(&object(), false);
  OnAfterFrame();
}

void SelectionRingFX::OnAfterFrame() {
  constexpr float kTower = 1.8f;  // what is no ship is a tower
  const float diameter = (ship_ ? ship_->HullLength() : kTower) * sizeFactor;
  ring_->size = Vec2{diameter, diameter};
  ring_->color = color;
  ring_->sprite = isTarget ? ShipFxSprites::Sight() : ShipFxSprites::RingOuter();
  shade_->SetEnabled(!isTarget);
  // On bright water only its dark edge lets a pale ring be seen.
  shade_->size = *ring_->size * 1.035f;
  shade_->color = {0.02f, 0.1f, 0.2f, color.a * 0.6f};
}
