// Two captains and a Kraken, on one of the days on which it is hunted.
#pragma once

#include "combat/Fight.h"
#include "common/operators/StaffList.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/events/KrakenBoard.h"
#include "game/events/KrakenEvent.h"
#include "game/events/KrakenRewards.h"
#include "game/npc/NpcSpawner.h"

// By the players' clocks.
inline UtcTime Tr(std::string_view moment) {
  return *ParseTime(moment, "yyyy-MM-dd HH:mm", TimeZone::Fixed(KrakenSchedule::kAhead));
}

struct KrakenHunt : Fight {
  static constexpr int32_t kAdmin = 9;

  explicit KrakenHunt(std::string_view begin = "2026-11-28 12:00", Path serverData = {})
      : Fight(std::move(serverData), FillTables) {
    GoOnTo(begin);
  }
  static void FillTables(Catalogues& content) {
    content.npcs.Add({.templateName = "Kraken",
                      .npcType = 1,
                      .maxHp = 400'000,
                      .rewardPearl = 0,
                      .detectionRange = 17,
                      .hasKrakenAttack = true});
    content.skins.Add({.skinId = KrakenReward::ShipSkinId, .skinCategory = ShipSkinCategory::Special});
    content.ammunition.Add({.ammoId = std::string(KrakenReward::AmmoId)});
  }
  // As after a restart.
  void OpenAnew() {
    In(world.server(), [] { KrakenEvent::Instance()->object().Destroy(); });
    world.Run(1s);
    In(world.server(), [] { Scene::Current().Add("KrakenEvent").Add<KrakenEvent>(); });
    world.Run(2s);
  }
  NpcIdentityOnline* Kraken() { return world.server().scene.First<NpcIdentityOnline>(); }
  void Hit(int32_t account, int32_t damage) {
    In(world.server(), [&] { Kraken()->ServerTakeDamage(damage, Ship(account).Get<NetworkIdentity>()); });
  }
  KrakenBoard Board(int32_t account) {
    return In(world.server(), [&] { return KrakenEvent::BuildBoard(Ship(account)); });
  }
  int64_t Pearls(int32_t account) { return Of<PlayerWalletOnline>(account).pearl; }
  void GoOnTo(std::string_view moment) {
    In(world.server(), [&] { Clock::Current().SetUtc(Tr(moment)); });
    world.Run(3s);
  }
};
