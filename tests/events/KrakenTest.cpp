#include "events/KrakenHunt.h"

#include "base/Log.h"
#include "common/maps/HarborZone.h"
#include "common/maps/OwnShip.h"
#include "common/saving/ServerAuditLog.h"
#include "game/accounts/PlayerAfkLogoutWatcher.h"
#include "game/combat/PlayerShipSkinOnline.h"
#include "game/staff/AdminSystem.h"

namespace {

std::string Text(const std::optional<KrakenSchedule::Surfacing>& next) {
  return next ? KrakenSchedule::Text(next->at, "dd HH:mm ") + KrakenSchedule::MapText(next->map) : "none";
}

}  // namespace

TEST(KrakenSchedule, IsWrittenByStaffAndRead) {
  const auto read = [](const std::string& text) { return KrakenSchedule::Write(KrakenSchedule::Read(text)); };
  const std::string whole =
      "active = off\nstart = 2026-12-01\nend = 2026-12-03\ntimes = 15:00,21:00\nmaps = 1/1,2/1,3/2\nhp = "
      "0.5\n"
      "respawn = 0\nalways = off\npending = 2026-12-02 00:10:05 2/1\n";
  EXPECT_EQ(read(whole), whole);
  EXPECT_EQ(read("ACTIVE=Off\r\nstart = 1.12.2026\nend=soon\nend = 03.12.2026\ntimes = 21 15.00\nmaps = 1/1 "
                 "2-1;3/2\n"
                 "hp = 0.5\nrespawn = 0\nrespawn = -5\nalways = off # at nine\nseas = 7\npending = "
                 "2026-12-02 00:10:05 2/1"),
            whole);
  EXPECT_EQ(KrakenSchedule::Read("hp = abc\n").hpMultiplier, 1);
  const LogRecorder log;
  read("# from = Friday\nactive = on\nend = 2026-11-31\nstrat = 2026-11-30\n");
  EXPECT_TRUE(log.Has("'end = 2026-11-31'") && log.Has("'strat = 2026-11-30'") && !log.Has("Friday"));
  for (const char* damaged : {"", "\n", "active = on\nstart = 2026-1"})
    EXPECT_ANY_THROW(KrakenSchedule::Read(damaged)) << damaged;
  for (const char* times : {"24:00", "15:60", "", "15:00 x"})
    EXPECT_FALSE(KrakenSchedule::TryParseTimes(times)) << times;
  for (const char* maps : {"0/1", "1/1/1", "", "7"}) EXPECT_FALSE(KrakenSchedule::TryParseMaps(maps)) << maps;
}

TEST(KrakenSchedule, TellsTheNextSurfacing) {
  KrakenSchedule schedule = {.startDay = *KrakenSchedule::TryParseDay("2026-12-01"),
                             .endDay = *KrakenSchedule::TryParseDay("2026-12-03"),
                             .alwaysOn = false};
  const auto next = [&](std::string_view now, bool isAtSea = false) {
    return Text(schedule.NextSpawn(Tr(now), isAtSea));
  };
  EXPECT_EQ(next("2026-11-20 12:00"), "01 15:00 1/1");
  EXPECT_EQ(next("2026-12-01 15:00"), "01 21:00 2/1");
  EXPECT_EQ(next("2026-12-01 23:59"), "02 15:00 3/1") << "the rotation runs on";
  EXPECT_EQ(next("2026-12-03 20:59"), "03 21:00 3/1");
  EXPECT_EQ(next("2026-12-03 21:00"), "none");
  schedule.pending = {Tr("2026-12-01 20:00"), {3, 1}};
  EXPECT_EQ(next("2026-12-01 19:00"), "01 20:00 3/1");
  schedule.pending->at = Tr("2026-12-04 00:05");
  EXPECT_EQ(next("2026-12-03 23:59"), "none") << "staff have shortened the event";
  schedule.pending.reset();
  schedule.alwaysOn = true;
  EXPECT_EQ(next("2026-11-20 12:00"), "01 00:00 1/1");
  EXPECT_EQ(next("2026-12-02 12:00"), "02 12:00 1/1");
  EXPECT_EQ(next("2026-12-02 12:00", true), "none");
  EXPECT_EQ(next("2026-12-04 00:00"), "none");
}

TEST_F(KrakenHunt, RewardsTheBestOnceWhenTheDaysAreOver) {
  ASSERT_TRUE(Kraken()) << "it is at sea all the time";
  world.Arrive(kAdmin, "Kaptan");
  world.Run(1s);
  In(world.server(), [] { StaffList::Enter(kAdmin, "Kaptan", StaffRole::Admin); });
  Hit(kAdmin, 100'000);
  Hit(kVeli, 60'000);
  Hit(kAli, 40'000);
  world.Run(1s);
  EXPECT_EQ(Board(kAli).myRank, 2) << "also what is done to the one that lives";
  EXPECT_EQ(Board(kAdmin).myRank, 0);
  world.Drop(*veli);
  In(*ali, [] { OfOwnShip<PlayerAfkLogoutWatcher>()->afkSeconds = 1e6f; });
  world.frameStep = 0.25;
  world.Run(700s);
  ASSERT_FALSE(world.ShipOf(kVeli)) << "ashore";
  Hit(kAli, 200'000);
  world.Run(3s);
  EXPECT_FALSE(Kraken());
  const KrakenBoard board = Board(kAli);
  ASSERT_EQ(board.rows.size(), 2u);
  EXPECT_EQ(board.rows[0].damage, 240'000);
  EXPECT_EQ(board.rows[1].name, "Veli");
  EXPECT_EQ(board.rows[1].damage, 60'000);
  EXPECT_EQ(board.nextSpawnMap, "2/1");

  const auto postpone = [&](int start, int end) {
    In(world.server(), [&] {
      KrakenEvent::Instance()->Change([&](KrakenSchedule& schedule) {
        schedule.startDay += std::chrono::days(start);
        schedule.endDay += std::chrono::days(end);
      });
    });
    OpenAnew();
  };
  postpone(0, 1);  // it goes on for another day
  EXPECT_EQ(Board(kAli).rows.size(), 2u);
  GoOnTo("2026-11-30 00:01");
  EXPECT_EQ(Pearls(kAli), 0) << "he first looks around";
  world.Run(20s);
  EXPECT_EQ(Pearls(kAli), 50'000);
  const auto paid = In(world.server(), [] {
    return ServerAuditLog::Current().Latest(1, {.accountId = kAli, .unit = "pearl"});
  });
  ASSERT_EQ(paid.size(), 1U);
  EXPECT_NE(paid[0].dataJson.find(R"("src":"kraken")"), std::string::npos) << paid[0].dataJson;
  EXPECT_TRUE(Of<PlayerShipSkinOnline>(kAli).HasSpecialSkin(KrakenReward::ShipSkinId));
  postpone(30, 30);  // the next event
  veli = &world.Arrive(kVeli, "Veli");
  world.Run(40s);
  EXPECT_EQ(Pearls(kAli), 50'000);
  EXPECT_EQ(Pearls(kVeli), 50'000);
  GoOnTo("2026-12-22 12:00");
  EXPECT_TRUE(Kraken());
  EXPECT_TRUE(Board(kAli).rows.empty()) << "all begin anew";
}

TEST_F(KrakenHunt, BringsTheNextOneInTimeThoughTheClockWasAheadWhenOneWasSunk) {
  world.frameStep = 0.25;
  GoOnTo("2026-11-25 12:00");
  Hit(kAli, 400'000);
  world.Run(1s);
  ASSERT_FALSE(Kraken());
  GoOnTo("2026-11-22 12:00");
  world.Run(10min);
  EXPECT_TRUE(Kraken());
}

// Somebody starts the server anew before or after he puts the clock right.
TEST_F(KrakenHunt, GoesOnWhenAClockThatWasAheadHasEndedIt) {
  world.frameStep = 0.25;
  const auto sink = [this](std::vector<std::pair<int32_t, int32_t>> hits) {
    In(world.server(), [] { KrakenEvent::Instance()->SpawnNow({1, 1}, true); });
    for (const auto& [account, damage] : hits) Hit(account, damage);
    world.Run(3s);
  };
  GoOnTo("2026-11-28 22:50");
  sink({{kAli, 60'000}, {kVeli, 340'000}});
  GoOnTo("2026-11-29 01:50");
  world.Run(20s);
  EXPECT_EQ(Pearls(kAli), 50'000);
  OpenAnew();
  GoOnTo("2026-11-28 22:51");
  constexpr int32_t kCan = 7;
  world.Arrive(kCan, "Can");
  sink({{kCan, 400'000}});
  GoOnTo("2026-11-28 23:59");
  world.Run(80s);
  for (const int32_t account : {kAli, kVeli, kCan}) EXPECT_EQ(Pearls(account), 50'000) << account;
  GoOnTo("2026-11-28 12:00");
  const std::string status = In(world.server(), [] { return KrakenEvent::Instance()->StatusText(); });
  EXPECT_NE(status.find("etkinlik bitti"), std::string::npos) << "the clock is behind: " << status;
}

// Whatever staff do to the days of a hunt, and whenever the server starts anew in between: what was done to
// the Krakens counts, and each captain has his prize once. Ali stays at sea, Veli comes when all is over.
TEST(KrakenDays, MayChangeAtAnyTime) {
  struct Step {
    std::string_view moment, order = "";
    int32_t alisPearls, captainsListed = 2;
  };
  constexpr int32_t kPrize = 50'000;
  const struct {
    std::string_view what;
    std::vector<Step> steps;
  } cases[] = {
      {"prolonged before the end",
       {{"2026-11-28 12:00", "21.11.2026 30.11.2026", 0},
        {"2026-11-30 12:00", "", 0},
        {"2026-12-01 00:01", "", kPrize}}},
      {"prolonged after the end",
       {{"2026-11-29 12:00", "", kPrize},
        {"2026-11-29 13:00", "28.11.2026 30.11.2026", kPrize},
        {"2026-12-01 12:00", "", kPrize}}},
      {"shortened by mistake",
       {{"2026-11-27 12:00", "21.11.2026 24.11.2026", kPrize},
        {"2026-11-27 13:00", "21.11.2026 28.11.2026", kPrize},
        {"2026-11-29 12:00", "", kPrize}}},
      {"moved away by mistake",
       {{"2026-11-27 12:00", "21.12.2026 28.12.2026", 0},
        {"2026-11-27 13:00", "21.11.2025 28.11.2025", 0},
        {"2026-11-27 14:00", "21.11.2026 28.11.2026", 0},
        {"2026-11-29 12:00", "", kPrize}}},
      {"corrected twice",
       {{"2026-11-23 12:00", "25.11.2026 30.11.2026", 0},
        {"2026-11-23 13:00", "21.11.2026 24.11.2026", 0},
        {"2026-11-25 12:00", "", kPrize}}},
      {"another one follows at once",
       {{"2026-11-28 12:00", "29.11.2026 30.11.2026", 0}, {"2026-11-29 12:00", "", kPrize, 0}}},
      {"another one follows later",
       {{"2026-11-27 12:00", "05.12.2026 06.12.2026", 0},
        {"2026-11-29 12:00", "", kPrize},
        {"2026-12-05 12:00", "", kPrize, 0}}},
  };
  for (const bool startsAnew : {false, true}) {
    for (const auto& [what, steps] : cases) {
      SCOPED_TRACE(std::string(what) + (startsAnew ? ", with restarts" : ""));
      const TemporaryFolder data;
      WriteFile(data.path() / "kraken_totals.txt",
                "event\t20261121-20261128\nended\t0\ntotal\t5\t70000\tAli\ntotal\t6\t60000\tVeli\n");
      struct : KrakenHunt {
        using KrakenHunt::KrakenHunt;
        void TestBody() override {}
      } hunt(steps.front().moment, data.path());
      hunt.world.frameStep = 0.25;
      hunt.world.Drop(*hunt.veli);
      for (const auto& [moment, order, pearls, listed] : steps) {
        hunt.GoOnTo(moment);
        if (!order.empty())
          In(hunt.world.server(), [&] { KrakenEvent::Instance()->Obey("tarih", order, {1, 1}); });
        if (startsAnew) hunt.OpenAnew();
        hunt.world.Run(20s);
        EXPECT_EQ(hunt.Pearls(Fight::kAli), pearls) << moment;
        EXPECT_EQ(hunt.Board(Fight::kAli).rows.size(), static_cast<size_t>(listed)) << moment;
      }
      hunt.world.Arrive(Fight::kVeli, "Veli");
      hunt.world.Run(40s);
      EXPECT_EQ(hunt.Pearls(Fight::kAli), kPrize);
      EXPECT_EQ(hunt.Pearls(Fight::kVeli), kPrize);
    }
  }
}

// A slip in the operator's file.
TEST(KrakenDays, ThatEndBeforeTheyBeginPayNobodyEarly) {
  const TemporaryFolder data;
  WriteFile(data.path() / "kraken_event.txt", "start = 2026-11-28\nend = 2026-11-21\n");
  WriteFile(data.path() / "kraken_totals.txt",
            "event\t20261121-20261128\nended\t0\ntotal\t5\t70000\tAli\ntotal\t6\t49999\tVeli\n");
  struct : KrakenHunt {
    using KrakenHunt::KrakenHunt;
    void TestBody() override {}
  } hunt("2026-11-25 12:00", data.path());
  hunt.world.frameStep = 0.25;
  hunt.world.Run(20s);
  EXPECT_EQ(hunt.Pearls(Fight::kAli), 0);
  hunt.GoOnTo("2026-11-29 12:00");
  hunt.world.Run(20s);
  EXPECT_EQ(hunt.Pearls(Fight::kAli), 50'000);
  EXPECT_EQ(hunt.Pearls(Fight::kVeli), 0) << "he has done too little";
}

// In the two ways that docs/operating/settings.md tells.
TEST(KrakenDays, CanHaveTheirEveningsOnly) {
  for (const bool isByChat : {true, false}) {
    const TemporaryFolder data;
    if (!isByChat) {
      WriteFile(data.path() / "kraken_event.txt",
                "start = 2027-03-20\nend = 2027-03-27\ntimes = 21:00\nalways = off\nrespawn = 0\n");
    }
    struct Hunt : KrakenHunt {
      using KrakenHunt::KrakenHunt;
      void TestBody() override {}
    } hunt("2027-03-20 12:00", data.path());
    if (isByChat) {
      In(hunt.world.server(), [] {
        KrakenEvent::Instance()->Obey("saatler", "21:00", {1, 1});
        KrakenEvent::Instance()->Obey("tarih", "20.03.2027 27.03.2027", {1, 1});
      });
    }
    hunt.GoOnTo("2027-03-20 20:58");
    EXPECT_FALSE(hunt.Kraken());
    hunt.GoOnTo("2027-03-20 21:00");
    EXPECT_TRUE(hunt.Kraken());
  }
}

TEST_F(KrakenHunt, IsSetByStaff) {
  const struct {
    std::string_view word, rest, answer;
  } orders[] = {
      {"durum", "", ""},
      {"SAATLER", "11:50 12:00", "Saatler: 11:50,12:00 (sürekli mod kapandı) (UYARI"},
      {"saat", "25", "Saat anlaşılmadı"},
      {"harita", "2/1 99/1", "Harita anlaşılmadı"},
      {"harita", "3/2,2/1", "Haritalar: 3/2,2/1"},
      {"tarih", "23.11.2026 20.11.2026", "Tarih anlaşılmadı"},
      {"tarih", "20.11.2026", "Tarih anlaşılmadı"},
      {"tarih", "20.11.2026 23.11.2026", "Tarih ayarlandı."},
      {"can", "0,05", "Can çarpanı anlaşılmadı"},
      {"can", "nan", "Can çarpanı anlaşılmadı"},
      {"can", "1,5", "Can çarpanı: x1.5"},
      {"aralık", "721", "Dakika anlaşılmadı"},
      {"aralık", "0", "Yeniden çıkış kapatıldı"},
      {"sürekli", "kapat", "Sürekli mod kapalı"},
      {"kapat", "", "Kapatıldı"},
      {"şimdi", "", "Kraken 4/2 haritasında çıktı (can 600.000). (Not: etkinlik şu an kapalı"},
  };
  In(world.server(), [&] {
    KrakenEvent& event = *KrakenEvent::Instance();
    for (const auto& [word, rest, answer] : orders) {
      const std::string said = event.Obey(word, rest, {4, 2});
      EXPECT_TRUE(answer.empty() ? said.empty() : said.starts_with(answer))
          << word << " " << rest << ": " << said;
    }
    EXPECT_EQ(
        KrakenSchedule::Write(event.Schedule()),
        "active = off\nstart = 2026-11-20\nend = 2026-11-23\ntimes = 11:50,12:00\nmaps = 3/2,2/1\nhp = 1.5\n"
        "respawn = 0\nalways = off\n");

    auto& captain = Of<AdminSystem>(kAli);
    captain.ServerAdminKrakenCommand("can 3");
    EXPECT_EQ(event.Schedule().hpMultiplier, 1.5f) << "he is no administrator";
    captain.role = StaffRole::Admin;
    captain.ServerAdminKrakenCommand("  can  3 ");
    EXPECT_EQ(event.Schedule().hpMultiplier, 3);
  });
}

TEST_F(KrakenHunt, LeavesNewcomersInPeace) {
  world.frameStep = 0.1;
  In(world.server(), [&] {
    const Vec2 harbor = *HarborZone::TryGetPoint();
    for (int minute = 0; minute < 30; ++minute) {
      world.Run(60s);
      EXPECT_GT(Distance(Kraken()->object().position().Flat(), harbor), 17 + HarborZone::Radius);
    }
  });
}

TEST_F(KrakenHunt, TakesInSafeWatersOnlyWhoHasHitIt) {
  const auto bringTo = [&](int32_t map) {
    Place(kAli, map, MapGridLayout::Instance()->GetMapBounds(map, 1).Center());
    In(world.server(), [&] {
      Kraken()->object().Destroy();
      Of<AdminSystem>(kAli).role = StaffRole::Admin;
      Of<AdminSystem>(kAli).ServerAdminBossCommand("Kraken");
    });
  };
  const auto isHurtBeside = [&](int32_t account, int32_t map) {
    for (int i = 0; i < 20; ++i) {
      for (const int32_t each : {kAli, kVeli})
        Place(each, map, Kraken()->object().position().Flat() + Vec2(each == kAli ? 4 : -4, 0));
      world.Run(1s);
    }
    return Stats(account).currentHp < Stats(account).maxHp;
  };
  for (const int32_t map : {1, 2}) {
    bringTo(map);
    EXPECT_FALSE(isHurtBeside(kVeli, map));
    Hit(kVeli, 1);
    EXPECT_TRUE(isHurtBeside(kVeli, map));
    EXPECT_FALSE(isHurtBeside(kAli, map)) << "its arms spare who only looks on";
    In(world.server(), [&] { Stats(kVeli).ServerAdminRestoreFull(); });
  }
  bringTo(3);
  EXPECT_TRUE(isHurtBeside(kAli, 3));
}
