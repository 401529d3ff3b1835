#include "game/economy/view/SeaLootView.h"

#include "engine/Object.h"
#include "game/economy/SeaLoot.h"
#include "game/sea/effects/BattleFx.h"
#include "game/sea/effects/FloatingPickupFx.h"
#include "game/sea/ships/ShipDistanceFade.h"
#include "game/sea/ships/StaticModelView.h"
#include "render/FlipBook.h"

void SeaLootView::AddTo(Object& loot) {
  constexpr int kOrder = 15;  // between islands and ships
  loot.Build("Picture", [](Object& picture) {
    picture.Add<SpriteRenderer>().sortingOrder = kOrder;
    picture.Add<FlipBook>();
    picture.Add<StaticModelView>();
    picture.Add<FloatingPickupFx>();
  });
  loot.Add<ShipDistanceFade>().ShowFromAfar();
  loot.Add<SeaLootView>();
}

void SeaLootView::OnCreate() {
  Sibling<SeaLoot>()->lookChanged.Subscribe(*this, [this] { Refresh(); });
}

void SeaLootView::Refresh() {
  const SeaLoot& loot = *Sibling<SeaLoot>();
  const SeaLoot::Look look = loot.LookOf(loot.isTaken);
  // Also on a map that the captain has just left, where nothing is active.
  auto& book = *object().GetBelow<FlipBook>(Object::Which::All);
  book.frames.clear();
  for (const std::string& frame : look.frames) book.frames.push_back(Sprites::LoadOrStandIn(frame));
  book.framesPerSecond = look.framesPerSecond;
  book.repeats = !loot.isTaken;
  book.Restart();
  auto& model = *object().GetBelow<StaticModelView>(Object::Which::All);
  model.path = look.model;
  if (!loot.isTaken || std::exchange(isOpen_, true)) return;
  model.PlayOpen(look.secondsToBurst);
  After(look.secondsToBurst, [this, hasCoins = look.hasCoins] {
    if (!object().IsActive()) return;
    object().GetBelow<FloatingPickupFx>()->Burst(hasCoins);
    BattleFx::Play("SFX/glitter", object().position().Flat());
  });
}
