#include "game/economy/SeaLoot.h"

#include <algorithm>

#include "common/maps/MapContents.h"
#include "common/maps/MapLocationOnline.h"
#include "engine/Object.h"
#include "engine/Program.h"
#include "engine/Scene.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/economy/ChestOnline.h"
#include "game/economy/GlitterPickupOnline.h"
#include "game/sea/BattleFx.h"
#include "game/sea/FloatingPickupFx.h"
#include "game/sea/ShipDistanceFade.h"
#include "game/sea/StaticModelView.h"
#include "net/NetworkIdentity.h"
#include "render/FlipBook.h"

namespace {
constexpr int kOrder = 15;  // between islands and ships
}

void RegisterSeaLoot(Scene& scene) {
  const auto add = [&scene](std::string_view name, auto addLoot) {
    scene.RegisterTemplate(std::string(name), [addLoot](Object& loot) {
      loot.Add<NetworkIdentity>();
      addLoot(loot);
      loot.Add<MapLocationOnline>();
      if (!Program::Current().showsInterface) return;
      loot.Build("Picture", [](Object& picture) {
        picture.Add<SpriteRenderer>().sortingOrder = kOrder;
        picture.Add<FlipBook>();
        picture.Add<StaticModelView>();
        picture.Add<FloatingPickupFx>();
      });
      loot.Add<ShipDistanceFade>();
    });
  };
  add(ChestOnline::Template, [](Object& loot) { loot.Add<ChestOnline>(); });
  add(GlitterPickupOnline::Template, [](Object& loot) { loot.Add<GlitterPickupOnline>(); });
}

void SeaLoot::OnServerStart() {
  constexpr double kInterval = 0.1;
  Every(kInterval, kInterval, [this] { LookForCaptains(); });
}

void SeaLoot::LookForCaptains() {
  const auto* location = Sibling<MapLocationOnline>();
  if (isTaken || !location) return;
  std::vector<Object*> captains;
  for (const PlayerStatsOnline* captain : MapContents::Near<PlayerStatsOnline>(*location, Reach())) {
    if (!captain->isDead) captains.push_back(&captain->object());
  }
  if (captains.empty()) return;
  std::ranges::stable_sort(captains, {}, [this](const Object* captain) {
    return Distance(captain->position().Flat(), object().position().Flat());
  });
  OnCaptainsNear(captains);
}

void SeaLoot::Take(double secondsToGo) {
  isTaken = true;
  After(secondsToGo, [this] { object().Destroy(); });
}

void SeaLoot::OnTaken(bool, bool) {
  Show();
  auto* effect = isTaken ? object().GetBelow<FloatingPickupFx>() : nullptr;
  if (!effect) return;
  const Look look = LookOf(true);
  object().GetBelow<StaticModelView>()->PlayOpen(look.secondsToBurst);
  After(look.secondsToBurst, [this, effect, look] {
    effect->Burst(look.hasCoins);
    BattleFx::Play("SFX/glitter", object().position().Flat());
  });
}

void SeaLoot::Show() {
  auto* book = object().GetBelow<FlipBook>();
  if (!book) return;
  const Look look = LookOf(isTaken);
  book->frames.clear();
  for (const std::string& frame : look.frames) book->frames.push_back(Sprites::LoadOrStandIn(frame));
  book->framesPerSecond = look.framesPerSecond;
  book->repeats = !isTaken;
  book->Restart();
  object().GetBelow<StaticModelView>()->path = look.model;
}
