#include "Fight.h"
#include "common/saving/ServerAuditLog.h"
#include "game/combat/PvpFarmGuard.h"
#include "game/progression/PlayerRankingStatsOnline.h"
#include "game/social/PlayerGuildOnline.h"

namespace {

struct Kills : Fight {
  std::optional<bool> isCounted;  // of the latest

  Kills() {
    In(world.server(), [this] {
      PlayerCombatOnline::CaptainSunk().SubscribeForever(
          [this](const PlayerCombatOnline::Kill& kill) { isCounted = kill.isCounted; });
    });
  }

  // With a shot from its guns. Whether it was counted, or why not; battle points come with it, or none do.
  std::string Sink(int32_t killer, int32_t victim) {
    const auto points = [&] { return Of<PlayerRankingStatsOnline>(killer).battlePoint.Get(); };
    const int64_t before = points();
    isCounted.reset();
    In(world.server(), [&] { Stats(victim).currentHp = 1; });
    Attack(killer == kAli ? *ali : *veli, victim);
    if (!world.RunUntil([&] { return isCounted.has_value(); })) return "afloat";
    EXPECT_EQ(points() - before, *isCounted ? 20 : 0);
    return In(world.server(), [&]() -> std::string {
      Stats(victim).ServerRespawnRandom();
      Of<ShipMovement>(victim).ServerPlaceOnMap(3, 1, kMiddle + Vec2(victim == kAli ? 0 : 5, 0));
      const auto blocked = ServerAuditLog::Current().Latest(1, {.kind = "combat.bp_blocked"});
      if (*isCounted) return "counted";
      return blocked.empty() ? "" : ServerAuditLog::ExtractDataString(blocked[0].dataJson, "reason");
    });
  }
  int Alerts(std::string_view kind) {
    return In(world.server(), [&] {
      return static_cast<int>(ServerAuditLog::Current().Latest(100, {.kind = std::string(kind)}).size());
    });
  }
};

}  // namespace

TEST_F(Kills, AreNotRewardedAmongFriends) {
  const auto join = [&](int32_t guild) {
    In(world.server(), [&] {
      for (const int32_t account : {kAli, kVeli}) Ship(account).GetOrAdd<PlayerGuildOnline>().guildId = guild;
    });
  };
  join(3);
  EXPECT_EQ(Sink(kAli, kVeli), "same_guild");
  join(0);
  In(world.server(), [] { ConnectionIp::TestOverride.Get() = [](int) { return "10.0.0.1"; }; });
  EXPECT_EQ(Sink(kAli, kVeli), "same_ip");
}

TEST_F(Kills, AreRewardedTwiceADayForEachPair) {
  const auto both = [&] { return Sink(kAli, kVeli) + " " + Sink(kVeli, kAli); };
  EXPECT_EQ(both(), "counted counted");
  EXPECT_EQ(both(), "counted counted");
  EXPECT_EQ(both(), "daily_pair_limit daily_pair_limit");
  EXPECT_EQ(both(), "daily_pair_limit daily_pair_limit");
  EXPECT_EQ(Alerts("pvp.farmguard.blocked"), 2) << "one for each pair";
  In(world.server(), [] { PvpFarmGuard::Current().object().Destroy(); });  // as after a restart
  EXPECT_EQ(both(), "daily_pair_limit daily_pair_limit");
  In(world.server(), [] {
    Clock& clock = Program::Current().clock;
    clock.SetUtc(clock.UtcNow() + std::chrono::hours(24));
  });
  EXPECT_EQ(both(), "counted counted") << "the next day";
}

TEST_F(Kills, OfOneVictimAreRewardedFiveTimesADay) {
  In(world.server(), [] {
    PvpFarmGuard& guard = PvpFarmGuard::Current();
    for (int32_t killer = 101; killer <= 105; ++killer) EXPECT_TRUE(guard.CountSinking(kVeli, killer));
  });
  EXPECT_EQ(Sink(kAli, kVeli), "victim_daily_limit");
  EXPECT_EQ(Alerts("pvp.farmguard.victim_cap"), 1);
}

TEST_F(Kills, HitsTeachNothingMoreAfterFifteen) {
  const auto rewarded = [] {
    int32_t count = 0;
    for (int i = 0; i < 12; ++i)
      count += PvpFarmGuard::Current().CountHit(kAli, kVeli) + PvpFarmGuard::Current().CountHit(kVeli, kAli);
    return count;
  };
  EXPECT_EQ(In(world.server(), rewarded), 15) << "of both directions together";
  EXPECT_EQ(In(world.server(), rewarded), 0);
  EXPECT_EQ(Alerts("pvp.farmguard.blocked"), 1);
  world.frameStep = 0.3;
  world.Run(901s);
  EXPECT_EQ(In(world.server(), rewarded), 15);
}
