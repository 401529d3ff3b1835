#include "common/saving/PlayerModule.h"
#include "game/combat/PlayerCombatOnline.h"
#include "game/combat/PlayerShipSkinOnline.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/combat/ShipSkinBonusManager.h"
#include "game/loadtest/scenarios/Scenarios.h"
#include "game/npc/NpcIdentityOnline.h"

namespace {

// What a volley of 10,000 does to the ship.
int32_t Hit(Scenario& scenario, NpcIdentityOnline& npc) {
  auto& guns = scenario.Of<PlayerCombatOnline>(0);
  const int32_t before = npc.currentHp;
  npc.ServerTakeDamage(guns.WithTargetBonuses(10'000, npc), &guns.identity());
  return before - npc.currentHp;
}

}  // namespace

Routine PlaySkins(Scenario& scenario) {
  co_await scenario.BotsJoin(1, 8);
  auto& stats = scenario.Of<PlayerStatsOnline>(0);
  auto& skins = scenario.Of<PlayerShipSkinOnline>(0);
  stats.adminGodMode = true;
  const int32_t own = skins.selectedSkinId;
  skins.ServerSelectSkin(1);
  co_await RealSeconds{0.5};
  const int32_t plain = stats.maxHp;
  skins.ServerUnlockSpecialSkin(109);
  skins.ServerSelectSkin(109);
  co_await RealSeconds{0.5};
  const int32_t strong = stats.maxHp;
  scenario.Row("1_hp_bonus", "skin1 maxHp={} -> Kraken(109) maxHp={} diff={} (expect +22500) selected={}",
               plain, strong, strong - plain, skins.selectedSkinId);
  skins.ServerLoad(scenario.Account(0));
  co_await RealSeconds{1};
  scenario.Row("2_reload", "after reload maxHp={} (expect {} — not added twice)", stats.maxHp, strong);
  skins.ServerSelectSkin(1);
  co_await RealSeconds{0.5};
  scenario.Row("3_back", "back to skin1 maxHp={} (expect {})", stats.maxHp, plain);

  NpcIdentityOnline& npc = scenario.FindNpc(0, "");
  for (Synced<int32_t>* hp : {&npc.maxHp, &npc.currentHp}) *hp = 50'000'000;
  const int32_t first = Hit(scenario, npc);
  skins.ServerUnlockSpecialSkin(126);
  skins.ServerSelectSkin(126);
  const int32_t second = Hit(scenario, npc);
  scenario.Row("4_npc_damage", "skin1 hit={} Compass(126) hit={} ratio={} (expect 1.030) mult={:.2f}", first,
               second, first > 0 ? fmt::format("{:.3f}", static_cast<double>(second) / first) : "?",
               scenario.Of<ShipSkinBonusManager>(0).GetNpcDamageMultiplier());
  skins.ServerSelectSkin(own);
  scenario.Done();
}
