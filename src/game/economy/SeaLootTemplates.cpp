/*
 * Teaches a scene to build chests and glitter: both get the same network parts around their own
 * component, and a view only where the program shows an interface.
 */
#include "common/maps/MapLocationOnline.h"
#include "engine/Program.h"
#include "engine/Scene.h"
#include "game/economy/ChestOnline.h"
#include "game/economy/GlitterPickupOnline.h"
#include "game/economy/view/SeaLootView.h"
#include "net/NetworkIdentity.h"

void RegisterSeaLoot(Scene& scene) {
  const auto add = [&scene](std::string_view name, auto addLoot) {
    // The template keeps its own copy of addLoot, as it may run after this function has returned.
    scene.RegisterTemplate(std::string(name), [addLoot](Object& loot) {
      loot.Add<NetworkIdentity>();
      addLoot(loot);
      loot.Add<MapLocationOnline>();
      if (Program::Current().showsInterface) SeaLootView::AddTo(loot);
    });
  };
  add(ChestOnline::Template, [](Object& loot) { loot.Add<ChestOnline>(); });
  add(GlitterPickupOnline::Template, [](Object& loot) { loot.Add<GlitterPickupOnline>(); });
}
