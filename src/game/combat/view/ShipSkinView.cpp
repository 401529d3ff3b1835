#include "game/combat/view/ShipSkinView.h"

#include "engine/Object.h"
#include "game/combat/PlayerShipSkinOnline.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/sea/ships/ShipSpriteController.h"

void ShipSkinView::OnCreate() {
  Sibling<PlayerShipSkinOnline>()->skinChanged.Subscribe(*this, [this] { Refresh(); });
  Sibling<PlayerStatsOnline>()->stateChanged.Subscribe(*this, [this] { Refresh(); });
}

void ShipSkinView::Refresh() {
  constexpr float kTornShare = 0.4f;
  const auto& stats = *Sibling<PlayerStatsOnline>();
  const ShipSkinDefinition* skin = Sibling<PlayerShipSkinOnline>()->GetSelectedSkin();
  if (!skin) return;
  const bool isTorn =
      stats.maxHp > 0 && static_cast<float>(stats.currentHp) / static_cast<float>(stats.maxHp) <= kTornShare;
  const std::pair now(skin->skinId, isTorn);
  if (std::exchange(shown_, now) == now) return;
  auto& ship = *Sibling<ShipSpriteController>();
  ship.Show(skin->model3D, isTorn);
  ship.flyHeight = skin->visualOffset.y;
}
