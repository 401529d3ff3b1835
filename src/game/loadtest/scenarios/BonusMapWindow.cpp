#include "common/content/BonusMapDatabase.h"
#include "common/content/Catalogues.h"
#include "common/maps/MapLocationOnline.h"
#include "engine/CommandLine.h"
#include "engine/Program.h"
#include "engine/Scene.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/economy/PlayerItemInventoryOnline.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/loadtest/scenarios/Scenarios.h"
#include "game/npc/NpcIdentityOnline.h"
#include "game/npc/PlayerBonusMapOnline.h"

// The first wave goes by itself, so that a bot in the windows sees what follows.
Routine PlayBonusMapWindow(Scenario& scenario) {
  co_await scenario.BotsJoin(1, 4);
  scenario.Of<PlayerStatsOnline>(0).adminGodMode = true;
  scenario.Of<PlayerWalletOnline>(0).ServerAddMojo(300);
  auto& items = scenario.Of<PlayerItemInventoryOnline>(0);
  for (const auto& map : Content().bonusMaps->maps) items.ServerAddItem(map.pieceItemId, map.piecesRequired);
  scenario.Row("given", "mojo=300 green={}", items.GetItemAmount("bonus_map_green"));
  auto& maps = scenario.Of<PlayerBonusMapOnline>(0);
  for (int i = 0; i < 600 && maps.AliveCount() == 0; ++i) co_await RealSeconds{0.5};
  const bool isMeasured = Program::Current().commandLine.Has("-npcjump");
  co_await RealSeconds{isMeasured ? 90.0 : 25.0};
  const auto& here = scenario.Of<MapLocationOnline>(0);
  for (auto* npc : Scene::Current().All<NpcIdentityOnline>()) {
    if (here.IsSameMap(npc->Sibling<MapLocationOnline>())) npc->ServerTakeDamage(npc->currentHp, nullptr);
  }
  scenario.Row("wave_cleared", "alive={}", maps.AliveCount());
  scenario.Done();
}
