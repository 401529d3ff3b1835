#include "game/islands/view/IslandTowerView.h"

#include <utility>

#include "base/Format.h"
#include "base/Text.h"
#include "common/content/IslandTowerDefinition.h"
#include "engine/Object.h"
#include "game/islands/IslandTowerIdentity.h"
#include "game/sea/plates/FighterPlate.h"
#include "game/sea/ships/ShipSpriteController.h"
#include "render/SpriteRenderer.h"
#include "render/WorldText.h"

void IslandTowerView::AddTo(Object& tower) {
  tower.Add<SpriteRenderer>(nullptr, ShipSpriteController::kOrder);
  FighterPlate::AddTo(tower, -0.3f, {1, 0.95f, 0.85f, 1});
  tower.Add<IslandTowerView>();
}

void IslandTowerView::OnCreate() {
  tower_ = Sibling<IslandTowerIdentity>();
  plate_ = object().GetBelow<FighterPlate>();
  plate_->name().style.readsTags = true;  // no player writes them
  picture_ = Sibling<SpriteRenderer>();
  tower_->stateChanged.Subscribe(*this, [this] { Refresh(); });
  Refresh();
}

void IslandTowerView::Refresh() {
  const std::string& tag = tower_->ownerGuildTag;
  plate_->name().text =
      (IsBlank(tag) ? "" : "<color=#FFE04A>[" + tag + "]</color> ") + tower_->towerName.Get();
  picture_->sprite = Sprites::Load(Format("Towers/tower_{0}#{1}", tower_->Definition().towerTier,
                                          tower_->LooksDamaged() ? "wreck" : "whole"));
  const bool stands = tower_->currentHp > 0;  // else only its explosion is still to be seen
  picture_->SetEnabled(stands);
  if (std::exchange(stands_, stands) != stands) plate_->object().SetActive(stands);
}
